"""What players say to each other in battles without words: faces of a fighter, and things that he speaks of."""
from interface.emblems import MIDDLE, SCALE, SIZE
from interface.icons import icon
from interface.kinds import values_of
from interface.svg import INK, draw_all, inked, line, polygon, rounds, save

SKINS = dict(fair=("#FFD9A0", "#F2B56B"), red=("#F78A6E", "#DC4A34"), green=("#CBE58A", "#8DB84C"))

# Each in the middle of the face, which is 64 wide and lies around 48, 56.
EYES = dict(
    open=polygon(rounds(8, 5.5, 37, 52), INK) + polygon(rounds(8, 5.5, 59, 52), INK),
    glad=line("M30 55 L37 47 L44 55 M52 55 L59 47 L66 55", INK, 5, stroke_linejoin="round"),
    shut=line("M30 52 L44 52 M52 52 L66 52", INK, 5),
    angry=polygon([(28, 43), (45, 51), (42, 58), (31, 55)], INK) +
    polygon([(68, 43), (51, 51), (54, 58), (65, 55)], INK),
    sick=line("M31 47 L43 57 M43 47 L31 57 M53 47 L65 57 M65 47 L53 57", INK, 4.5),
    mad=polygon(rounds(10, 10, 36, 51), "#fff", stroke=INK, stroke_width=3) + polygon(rounds(6, 3, 38, 53), INK) +
    polygon(rounds(10, 6, 61, 52), "#fff", stroke=INK, stroke_width=3) + polygon(rounds(6, 2.5, 60, 50), INK),
    dark=polygon([(24, 44), (72, 44), (69, 57), (53, 57), (48, 49), (43, 57), (27, 57)], INK) +
    polygon([(30, 46), (38, 46), (33, 54)], "#7990A5"),
    crying=line("M30 54 L44 49 M66 54 L52 49", INK, 5) + polygon([(31, 57), (41, 57), (42, 78), (36, 84), (30, 78)],
                                                                "#86C4F7", stroke=INK, stroke_width=2) +
    polygon([(65, 57), (55, 57), (54, 78), (60, 84), (66, 78)], "#86C4F7", stroke=INK, stroke_width=2),
)
MOUTHS = dict(
    laugh=polygon([(30, 63), (66, 63), (60, 78), (48, 83), (36, 78)], "#741E1C", stroke=INK, stroke_width=3) +
    polygon([(33, 64), (63, 64), (61, 69), (35, 69)], "#fff"),
    sad=line("M38 78 L43 72 L53 72 L58 78", INK, 5, stroke_linejoin="round"),
    grin=polygon([(31, 65), (65, 65), (57, 77), (39, 77)], "#fff", stroke=INK, stroke_width=3) +
    line("M40 65 L41 77 M48 65 V77 M56 65 L55 77", INK, 2.5),
    smirk=line("M38 72 L52 73 L61 66", INK, 5, stroke_linejoin="round"),
    sick=line("M33 73 L39 68 L45 74 L51 68 L57 74 L63 69", INK, 4.5, stroke_linejoin="round"),
    tongue=line("M33 67 L40 72 L56 72 L63 67", INK, 5) + polygon([(45, 72), (57, 72), (56, 85), (46, 85)], "#DC4A34",
                                                                 stroke=INK, stroke_width=3),
    roar=polygon([(36, 62), (60, 62), (65, 74), (58, 84), (38, 84), (31, 74)], "#741E1C", stroke=INK, stroke_width=3) +
    polygon([(38, 63), (45, 63), (41, 71)], "#fff") + polygon([(58, 63), (51, 63), (55, 71)], "#fff"),
    none="",
)
HELMET = [(15, 42), (20, 26), (34, 15), (62, 15), (76, 26), (81, 42)]
HORNS = [[(17, 36), (6, 28), (4, 8), (14, 20), (25, 25)], [(79, 36), (90, 28), (92, 8), (82, 20), (71, 25)]]


def face(skin, eyes, mouth, thing="", x=74, y=74, size=40):
    light, shade = SKINS[skin]
    head = rounds(14, 34, MIDDLE, 56, .5)
    parts = [inked(part, 3) for part in (head, HELMET, *HORNS)]
    parts += [polygon(horn, "#EFE2BE") for horn in HORNS]
    parts += [polygon(head, light), polygon([corner for corner in head if corner[0] > 46], shade, opacity=".7"),
              polygon(HELMET, "#7A8B98"), polygon([(15, 42), (20, 26), (34, 15), (48, 15), (48, 42)], "#B4C2CA"),
              polygon([(14, 36), (82, 36), (82, 44), (14, 44)], "#C4862E", stroke=INK, stroke_width=2)]
    return "".join(parts) + EYES[eyes] + MOUTHS[mouth] + (icon(thing, x, y, size, 6) if thing else "")


def bubble(thing):
    """He speaks of it."""
    outline = [(14, 6), (82, 6), (92, 16), (92, 64), (82, 74), (46, 74), (26, 92), (28, 74), (14, 74), (4, 64), (4, 16)]
    shade = [(92, 40), (92, 64), (82, 74), (46, 74)]
    return inked(outline, 2) + polygon(outline, "#FFFAE6") + polygon(shade, "#EFE2BE") + \
        icon(thing, MIDDLE, 40, 60, 5)


FACES = dict(
    Laugh=face("fair", "glad", "laugh"), Cry=face("fair", "crying", "sad"), Evil=face("red", "angry", "grin"),
    Cool=face("fair", "dark", "smirk"), Bad=face("green", "sick", "sick"),
    Beer=face("fair", "glad", "smirk", "cup", 74, 72, 42), Crazy=face("fair", "mad", "tongue"),
    Facepalm=face("fair", "shut", "sad", "fist", 50, 54, 42), Berserk=face("red", "angry", "roar"))
THINGS = dict(
    Raven="raven", Hel="skull", Ragnarok="flame", Jotunheim="snow", Strider="boot", BerserkerRest="potion",
    ThorFishing="hammer", TrollSecret="totem", DwarfDungeon="lock", Jormungand="drakkar", AxemanStrength="axe",
    YmirStomp="fist", LongHike="map", SurtForge="anvil", ValkyriesFly="wing", YggdrasilRoots="tree",
    WhirlOfBlades="crossed", FeastOfAces="cards", RatatoskMessage="scroll", FenrirsHunger="wolf",
    DruidsGrove="rune", EvilAmongShadows="eye", FafnirsRebirth="torch", UtgardExpedition="stairs",
    BaldursMessage="letter", DwarvenTreasure="coffer")


def make(folder):
    drawings = {name: FACES.get(name) or bubble(THINGS[name]) for name in values_of("SmileyType")}
    pictures = draw_all([(content, SIZE, SIZE) for content in drawings.values()], SCALE)
    return [save(picture, folder / f"resources/gui/village/emotes/{name.lower()}.png", 100 * SCALE)
            for name, picture in zip(drawings, pictures)]
