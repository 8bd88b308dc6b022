"""Creates the emotes of battles: northern faces and creatures, each with something that moves next to it."""
import dataclasses

from interface.icons import MATERIALS, icon
from interface.svg import INK, polygon, render_all, save
from kit.json_files import write_json
from sounds.names import sound

SIZE, SCALE = 128, 1.5

COLOURS = MATERIALS | dict(
    skin=("FFE3C4", "F2C096", "D0966A", "A66E4A"), pale=("F4F6FA", "D4DCE8", "A9B4C8", "7C879E"),
    rosy=("FFC9AE", "F09A7E", "C96E56", "96493C"), ginger=("F7AE58", "DD7C30", "AB5520", "7B3A17"),
    brown=("A8784E", "805632", "5B3B22", "3E2817"), blond=("FFEFAE", "F3CE68", "CB9A40", "97702A"))

# Parts of faces on a square of 100. Each row is a polygon: its material, its tone from 0 (light) to 3, and its corners.
# With +, there is also a mirrored copy. "flesh", "hair" and "crown" are replaced by the colours of the face.
PARTS = dict(
    head="""
        +flesh-0 50,16 50,93 33,87 20,68 16,44 26,24
        +flesh-1 17,46 20,62 11,59 8,48""",
    nose="""
        flesh-1 45,49 50,47 50,64 42,61
        flesh-2 50,47 55,49 58,61 50,64""",
    # Hair and hats
    hair="""
        +hair-0 50,8 50,29 37,25 25,34 17,50 11,38 17,19 33,8""",
    wild="""
        +hair-0 50,6 50,28 38,25 25,34 17,52 4,50 12,38 0,30 13,24 8,8 24,12 32,0 40,9""",
    braids="""
        +hair-0 50,8 50,26 32,28 20,44 11,40 17,19 33,8
        +hair-1 11,40 21,42 22,70 17,80 22,98 8,98 5,78""",
    beard="""
        +hair-0 14,54 24,61 36,63 50,61 50,100 37,97 23,86 15,71
        +hair-1 50,61 50,69 38,73 24,67 35,61""",
    long_beard="""
        +hair-0 14,54 24,61 36,63 50,61 50,112 38,104 22,92 14,72
        +hair-1 50,61 50,69 38,73 22,68 35,60
        +gold-1 50,98 50,104 40,101 41,95""",
    moustache="""
        +hair-0 50,62 50,70 36,76 20,70 16,60 30,66 40,61""",
    helmet="""
        +steel-0 50,3 50,35 14,37 17,20 32,7
        +gold-1 11,33 50,30 50,40 11,43
        gold-0 45,2 55,2 55,39 45,39
        bone-0 16,28 2,18 2,0 12,9 23,17
        bone-2 84,28 98,18 98,0 88,9 77,17""",
    winged="""
        +steel-0 50,3 50,35 14,37 17,20 32,7
        +gold-1 11,33 50,30 50,40 11,43
        +bone-0 14,36 0,22 -6,-4 8,4 20,20
        +bone-1 12,34 -4,30 -12,10 -2,16""",
    pelt="""
        +brown-1 50,4 50,30 33,27 20,40 14,62 5,60 8,30 20,10
        +brown-0 12,24 12,0 28,10
        +dark-2 15,17 15,6 23,11
        dark-3 44,12 56,12 50,20
        bone-0 30,27 36,27 34,35
        bone-0 64,27 70,27 66,35""",
    hood="""
        +hair-0 50,0 50,22 33,25 20,42 20,70 28,90 10,92 4,60 10,26 28,6
        +hair-2 50,22 50,27 35,30 25,45 24,68 28,86 20,70 20,42 33,25""",
    fur_hood="""
        +blue-1 50,0 50,20 30,22 16,42 16,70 24,92 6,92 0,58 8,24 26,5
        +bone-0 50,12 50,27 35,29 25,42 24,68 30,90 18,92 12,70 13,42 28,19""",
    dwarf_hat="""
        +red-1 50,-8 50,32 12,36 20,16
        +leather-1 9,32 50,28 50,38 9,42
        gold-0 44,28 56,28 56,39 44,39""",
    crown="""
        +crown-0 50,-8 50,32 39,30 40,6
        +crown-1 39,30 40,6 30,14 27,32
        +crown-2 27,32 30,14 12,8 13,38""",
    antlers="""
        +wood-0 34,22 28,22 18,8 2,10 2,4 14,2 12,-10 18,-10 22,2 30,10
        +green-1 50,8 50,26 36,24 24,34 13,42 14,24 30,10
        +green-0 40,8 28,20 20,12
        +green-0 22,22 20,36 10,28""",
    leaves="""
        +green-1 14,54 24,61 36,63 50,61 50,102 40,92 36,100 30,88 22,92 22,80 12,78
        +green-0 50,61 50,69 38,73 24,67 35,61""",
    # Eyes
    dots="""
        +dark-3 30,44 39,44 39,55 30,55
        bone-0 31,45 35,45 35,49 31,49
        bone-0 62,45 66,45 66,49 62,49""",
    happy="""
        +dark-3 24,54 34,42 44,54 39,55 34,49 29,55""",
    shut="""
        +dark-3 25,46 34,51 43,46 43,51 34,56 25,51""",
    angry="""
        +bone-0 25,43 43,51 40,58 28,56
        +dark-3 33,47 40,50 38,58 33,57
        +hair-2 22,35 44,45 44,51 22,43""",
    wide="""
        +bone-0 34,38 42,41 45,49 42,57 34,60 26,57 23,49 26,41
        +dark-3 31,45 37,45 37,53 31,53""",
    uneven="""
        bone-0 33,34 44,38 48,49 44,60 33,63 22,60 19,49 22,38
        dark-3 36,44 42,44 42,51 36,51
        bone-1 67,43 73,46 75,51 73,56 67,59 61,56 59,51 61,46
        dark-3 62,49 67,49 67,54 62,54""",
    tired="""
        +bone-0 25,48 43,48 40,57 28,57
        +dark-3 32,48 38,48 38,57 32,57
        +flesh-2 24,41 44,41 44,49 24,49""",
    dizzy="""
        +dark-3 26,42 34,47 42,42 45,46 39,51 45,56 42,60 34,55 26,60 23,56 29,51 23,46""",
    coins="""
        +gold-0 34,37 43,41 46,50 43,59 34,63 25,59 22,50 25,41
        +gold-2 31,43 37,43 37,57 31,57""",
    glasses="""
        dark-3 14,40 86,40 84,50 76,59 60,59 53,49 47,49 40,59 24,59 16,50
        ice-1 24,43 33,43 26,54 21,49
        ice-1 60,43 69,43 62,54 57,49""",
    burning="""
        +fire-2 22,42 45,52 41,60 26,57
        +fire-0 29,48 41,53 38,57 30,55""",
    wink="""
        dark-3 30,44 39,44 39,55 30,55
        bone-0 31,45 35,45 35,49 31,49
        dark-3 57,46 66,51 75,46 75,51 66,56 57,51""",
    # Mouths
    laugh="""
        dark-3 29,67 71,67 67,81 58,91 42,91 33,81
        bone-0 33,67 67,67 64,74 36,74
        red-1 41,83 59,83 56,91 44,91""",
    smile="""
        dark-3 32,69 42,76 58,76 68,69 62,82 50,86 38,82
        bone-0 38,74 43,77 57,77 62,74 58,80 42,80""",
    grin="""
        dark-3 27,66 50,72 73,66 66,84 50,90 34,84
        bone-0 32,70 50,76 68,70 63,80 50,85 37,80
        dark-3 49,75 51,75 51,86 49,86
        dark-3 39,73 41,73 42,83 40,82
        dark-3 59,73 61,73 60,82 58,83""",
    sad="""
        dark-3 33,86 39,75 50,71 61,75 67,86 59,82 50,79 41,82""",
    flat="""
        dark-3 37,75 63,75 63,81 37,81""",
    amazed="""
        dark-3 50,68 59,72 62,81 59,90 50,94 41,90 38,81 41,72""",
    roar="""
        dark-3 30,64 70,64 73,84 50,95 27,84
        bone-0 34,64 44,64 39,74
        bone-0 56,64 66,64 61,74
        bone-0 36,88 46,92 41,79
        bone-0 54,92 64,88 59,79
        red-1 44,82 56,82 54,89 46,89""",
    tongue="""
        dark-3 32,68 68,68 61,82 39,82
        red-0 46,75 62,75 62,96 54,101 46,96
        red-2 53,75 55,75 55,94 53,94""",
    teeth="""
        dark-3 31,68 69,68 69,83 31,83
        bone-0 34,71 66,71 66,80 34,80
        dark-3 41,71 43,71 43,80 41,80
        dark-3 49,71 51,71 51,80 49,80
        dark-3 57,71 59,71 59,80 57,80""",
    # Half a skull, for one side of a face
    dead_half="""
        bone-0 50,16 74,24 84,44 80,68 68,80 50,82
        dark-3 56,44 74,42 74,56 60,58
        dark-3 50,60 56,68 50,70
        bone-1 50,80 66,80 62,95 50,95
        dark-3 54,82 56,82 56,93 54,93
        dark-3 60,82 62,82 61,92 59,92""",
    # Drawn instead of a face
    snake="""
        green-2 8,78 34,66 70,70 92,82 84,100 50,104 14,98
        green-1 20,82 44,76 76,80 70,92 46,94 24,92
        green-1 38,84 30,60 34,42 52,42 50,58 58,82
        green-0 24,34 38,10 66,6 88,22 90,38 66,50 36,50
        green-2 66,50 90,38 92,46 70,58 42,56 36,50
        gold-0 58,20 72,18 68,30 58,30
        dark-3 64,19 67,19 66,30 63,30
        bone-0 80,43 86,40 84,52
        green-3 38,10 30,2 50,8""",
    dragon="""
        red-2 10,92 16,50 40,38 58,58 50,100
        red-1 22,34 44,12 68,18 96,40 94,54 60,60 30,62
        red-3 60,60 94,54 88,68 58,72 40,66
        gold-1 28,34 10,22 4,0 22,10 40,18
        gold-2 44,14 38,-6 54,6 60,17
        fire-0 50,30 66,34 60,43 50,40
        dark-3 57,32 60,33 58,42 55,41
        dark-3 86,40 92,42 89,47
        bone-0 70,58 78,57 74,68
        bone-0 82,56 90,54 87,65""",
    squirrel="""
        +ginger-1 14,30 12,-4 34,14
        +ginger-0 50,10 50,92 30,84 10,64 14,32 30,14
        +bone-0 50,58 50,90 34,82 30,66
        +dark-3 26,38 38,38 40,52 26,52
        bone-0 28,40 33,40 33,45 28,45
        bone-0 63,40 68,40 68,45 63,45
        dark-3 43,56 57,56 50,65
        bone-0 44,70 56,70 56,82 44,82
        dark-3 49,70 51,70 51,82 49,82""",
    oak="""
        +wood-0 50,40 50,96 38,92 20,104 26,86 34,76 32,48
        +green-1 50,-4 50,46 30,50 10,44 -2,28 10,10 28,0
        +green-0 44,2 28,24 12,18
        +dark-3 38,56 46,56 46,66 38,66
        dark-3 42,74 58,74 55,84 45,84""",
    giant_foot="""
        ice-0 30,-6 50,-8 52,48 24,52
        ice-2 50,-8 72,-4 76,48 52,48
        ice-1 24,52 76,48 98,66 100,86 12,86 12,66
        ice-0 72,62 82,64 84,78 70,78
        ice-0 86,66 95,70 97,80 87,80
        brown-1 26,10 74,8 76,22 25,24""",
    # Things that move next to the faces
    tears="""
        +ice-1 20,58 28,58 30,86 24,96 17,86
        +ice-0 21,62 25,62 25,82 21,82""",
    drops="""
        +ice-1 8,40 16,58 8,66 0,58
        +ice-0 -4,66 2,78 -4,84 -10,78""",
    palm="""
        flesh-1 30,110 26,72 14,50 20,42 34,58 30,28 38,24 46,54 46,20 55,19 57,54 64,24 72,27 68,58 78,40 85,45 76,74 66,110
        flesh-0 34,70 66,68 62,104 36,104""",
    finger="""
        flesh-0 44,58 54,56 56,86 44,88
        flesh-1 30,88 70,84 74,108 30,112
        flesh-2 30,96 60,93 60,97 30,100""",
    sleep="""
        ice-0 60,24 80,22 80,28 70,40 82,39 82,46 60,48 60,42 70,29 60,30
        ice-0 84,2 98,0 98,5 91,13 99,12 99,18 84,20 84,15 91,6 84,7""",
    mug="""
        gold-2 26,34 10,34 8,72 26,74 26,64 17,62 18,44 26,44
        wood-0 26,24 52,24 52,94 28,92
        wood-2 52,24 78,24 76,92 52,94
        steel-1 25,40 79,40 78,48 26,48
        steel-1 27,74 77,74 77,82 27,82
        bone-0 20,26 24,10 38,4 52,8 66,2 80,10 84,26 74,34 66,28 56,36 44,28 34,38 28,30""",
    meat="""
        bone-0 56,60 66,52 92,78 98,80 98,90 90,92 88,98 78,98 78,90
        leather-0 12,18 38,4 62,14 72,38 64,60 44,66 20,54 8,36
        leather-2 62,14 72,38 64,60 44,66 54,44
        rosy-0 22,22 36,14 46,20 32,30""",
    fish="""
        steel-2 50,-4 53,-4 53,22 50,22
        ice-1 50,18 68,34 70,62 52,84 34,62 34,34
        ice-3 52,20 68,34 70,62 52,84
        ice-1 52,80 70,100 34,100
        dark-3 42,36 49,36 49,43 42,43""",
    cracks="""
        +bone-0 22,88 4,76 -8,80 2,92
        +bone-1 30,92 10,98 -4,108 18,104""",
    sparkle="""
        bone-0 50,0 60,40 100,50 60,60 50,100 40,60 0,50 40,40""",
    leaf="""
        green-0 10,60 30,20 80,10 70,50
        green-2 10,60 70,50 50,80 20,84""",
    bubble="""
        green-0 50,10 80,20 92,50 80,80 50,92 20,80 8,50 20,20
        bone-0 30,28 44,22 40,36 28,42""",
    fork="""
        red-0 84,44 100,46 110,40 106,48 112,54 100,51 84,50""",  # the tongue of the snake
    ray="""
        gold-0 46,-2 54,-2 52,-18 48,-18
        +gold-0 18,8 24,2 12,-12 8,-8
        +gold-1 0,34 2,27 -16,20 -18,26
        +gold-1 0,62 -1,69 -18,74 -18,67""")


def _polygons(text):
    """Returns the polygons of a part as (material, tone, corners). Mirrored ones are darker, and behind the others."""
    polygons, mirrored = [], []
    for material_and_tone, *corners in (row.split() for row in text.split("\n") if row.strip()):
        material, tone = material_and_tone.lstrip("+").split("-")
        corners = [tuple(map(float, corner.split(","))) for corner in corners]
        polygons.append((material, int(tone), corners))
        if material_and_tone[0] == "+":
            mirrored.append((material, min(3, int(tone) + 1), [(100 - x, y) for x, y in corners]))
    return mirrored + polygons


def draw(parts, flesh="skin", hair="ginger", crown="ice", x=64, y=68, size=92, rotation=0, ink=5):
    """`parts` are names. The last part is in front."""
    polygons = [each for part in parts.split() for each in _polygons(PARTS[part])]
    colours = COLOURS | dict(flesh=COLOURS[flesh], hair=COLOURS[hair], crown=COLOURS[crown])
    edge = "".join(polygon(corners, INK, stroke=INK, stroke_width=2 * ink, stroke_linejoin="round")
                   for _, _, corners in polygons)
    content = "".join(polygon(corners, "#" + colours[material][tone], stroke="#" + colours[material][tone],
                              stroke_width=.7, stroke_linejoin="round") for material, tone, corners in polygons)
    return (f'<g transform="translate({x} {y}) rotate({rotation}) scale({size / 100}) translate(-50 -50)">'
            f'{edge}{content}</g>')


def face(parts, **options):
    return draw("head nose " + parts, **options)


def scatter(part, *positions, **colours):
    """Draws a small copy of the part at each position, which is (x, y, size)."""
    return "".join(draw(part, x=x, y=y, size=size, ink=9, **colours) for x, y, size in positions)


def icons(name, *positions):
    return "".join(icon(name, x, y, size, ink=7) for x, y, size in positions)


@dataclasses.dataclass
class Emote:
    body: str
    body_clip: str  # clips in content/resources/animation/emotes
    decoration: str
    decoration_clip: str


SNOW = icons("snow", (20, 28, 26), (106, 40, 22), (30, 96, 18), (100, 98, 24))

EMOTES = dict(
    Laugh=Emote(face("beard happy laugh helmet"), "hop", draw("drops"), "beat"),
    Cry=Emote(face("hair beard shut sad", hair="blond"), "tremble", draw("tears"), "fall"),
    Evil=Emote(face("hair beard angry grin", flesh="rosy", hair="dark"), "sway",
               icons("flame", (20, 26, 44), (108, 26, 44)), "beat"),
    Cool=Emote(face("hair beard glasses smile", hair="brown"), "nod", scatter("sparkle", (100, 34, 34)), "flash"),
    Bad=Emote(face("hair tired tongue", flesh="green", hair="brown"), "sway",
              scatter("bubble", (24, 26, 22), (104, 36, 28), (92, 12, 16)), "rise"),
    Beer=Emote(face("beard happy smile helmet", hair="blond", x=56, size=86), "nod",
               draw("mug", x=98, y=88, size=56, rotation=-12), "swing"),
    Crazy=Emote(face("wild uneven tongue"), "shake", icons("star", (18, 24, 28), (110, 20, 24)), "spin"),
    Facepalm=Emote(face("hair beard shut flat", hair="brown"), "nod", draw("palm", x=62, y=78, size=74), "slap"),
    Berserk=Emote(face("pelt beard angry roar", flesh="rosy"), "shake",
                  icons("axe", (20, 94, 42), (106, 94, 42)), "swing"),
    Raven=Emote(icon("raven", 62, 66, 104, ink=5), "nod", icons("rune", (104, 30, 36)), "beat"),
    Hel=Emote(draw("head braids nose dots flat dead_half", flesh="pale", hair="dark"), "sway",
              icons("flame", (18, 30, 32), (110, 30, 32)), "rise"),
    Ragnarok=Emote(face("hair beard wide amazed", hair="brown"), "tremble",
                   icons("flame", (20, 98, 46), (48, 106, 34), (80, 106, 36), (107, 97, 46)), "beat"),
    Jotunheim=Emote(face("long_beard angry flat crown", flesh="ice", hair="bone", size=84), "nod", SNOW, "fall"),
    Strider=Emote(face("hood wink smile", hair="green"), "sway", icons("throw", (102, 96, 46)), "swing"),
    BerserkerRest=Emote(face("pelt beard shut amazed", x=58), "breathe", draw("sleep", x=70, y=50, size=92), "rise"),
    ThorFishing=Emote(face("beard dots laugh winged", x=54, size=80), "hop",
                      draw("fish", x=104, y=66, size=58), "swing"),
    TrollSecret=Emote(face("antlers wide flat", flesh="green", hair="green"), "sway",
                      draw("finger", flesh="green", x=64, y=70, size=84), "beat"),
    DwarfDungeon=Emote(face("long_beard dots smile dwarf_hat", hair="bone", x=56, size=82), "nod",
                       icons("torch", (108, 74, 66)), "swing"),
    Jormungand=Emote(draw("snake", x=58, size=96), "sway", draw("fork", x=58, size=96), "flash"),
    AxemanStrength=Emote(face("moustache angry teeth", hair="brown"), "beat",
                         icons("fist", (20, 98, 46), (108, 98, 46)), "hop"),
    YmirStomp=Emote(draw("giant_foot", x=62, y=60, size=92), "stomp", draw("cracks", y=62), "beat"),
    LongHike=Emote(face("hood tired tongue", flesh="rosy", hair="leather", x=56), "sway",
                   icons("boot", (102, 98, 46)), "stomp"),
    SurtForge=Emote(face("beard burning roar crown", flesh="fire", hair="dark", crown="fire", size=86), "shake",
                    icons("hammer", (98, 88, 54)), "swing"),
    ValkyriesFly=Emote(face("braids dots smile winged", hair="blond", size=82), "hop",
                       icons("spear", (98, 84, 64)), "nod"),
    YggdrasilRoots=Emote(draw("oak", y=64, size=100), "sway",
                         scatter("leaf", (20, 70, 22), (108, 64, 26), (96, 96, 20)), "fall"),
    WhirlOfBlades=Emote(face("hair beard dizzy amazed", size=72, y=66), "shake",
                        icons("sword", (64, 16, 40), (20, 92, 40), (108, 92, 40)), "spin"),
    FeastOfAces=Emote(face("hair beard happy laugh", hair="brown", x=54, size=84), "hop",
                      draw("meat", x=96, y=86, size=54), "swing"),
    RatatoskMessage=Emote(draw("squirrel", x=58, size=88), "nod", icons("letter", (98, 94, 54)), "beat"),
    FenrirsHunger=Emote(icon("wolf", 62, 64, 104, ink=5), "hop", draw("meat", x=98, y=100, size=46), "tremble"),
    DruidsGrove=Emote(face("leaves shut smile antlers", size=86, y=72), "breathe",
                      scatter("leaf", (14, 84, 22), (112, 78, 26), (104, 106, 20)), "rise"),
    EvilAmongShadows=Emote(draw("head hood grin", flesh="dark", hair="violet"), "sway", draw("burning"), "flash"),
    FafnirsRebirth=Emote(draw("dragon", x=54, y=66, size=90), "nod",
                         icons("flame", (112, 92, 34), (92, 106, 40)), "beat"),
    UtgardExpedition=Emote(face("fur_hood wide teeth", flesh="rosy"), "tremble", SNOW, "fall"),
    BaldursMessage=Emote(face("hair shut smile", flesh="gold", hair="blond", size=78), "breathe",
                         draw("ray", size=78), "beat"),
    DwarvenTreasure=Emote(face("long_beard coins laugh dwarf_hat", size=82), "hop",
                          icons("gold", (16, 96, 34), (110, 92, 38), (98, 26, 28)), "rise"))


FILLING = dict(type="Rectangle", AnchorMin=[0, 0], AnchorMax=[1, 1], SizeDelta=[0, 0])  # fills its parent


def _layer(name, path, clip):
    return dict(name=name, components=[
        FILLING,
        dict(type="Image", Sprite=f"res:gui/emotes/{path}", IsTarget=False),
        dict(type="Animation", Clip=f"res:animation/emotes/{clip}")])


def make(folder):
    """Writes the pictures, and the templates with their movements and sounds. Despite the names, battles load the
    templates from emoticons_deprecated, and all other screens load battle_emoticons_... from emoticons."""
    layers = {name.lower() + suffix: content for name, emote in EMOTES.items()
              for suffix, content in (("", emote.body), ("_beside", emote.decoration))}
    pictures = render_all([(content, SIZE, SIZE) for content in layers.values()], SCALE)
    paths = [save(picture, folder / f"resources/gui/emotes/{name}.png", pixels_per_unit=100 * SCALE)
             for name, picture in zip(layers, pictures)]
    templates = folder / "resources/templates/ui"
    for name, emote in EMOTES.items():
        key = name.lower()
        paths += [
            write_json(templates / f"emoticons/battle_emoticons_{key}.json", dict(
                name=key, components=[FILLING, dict(type="BattleSmiley", m_type=name,
                                                    m_sound=sound(f"emote_{key}", "BattleIndication"))],
                children=[_layer("body", key, emote.body_clip),
                          _layer("beside", f"{key}_beside", emote.decoration_clip)])),
            write_json(templates / f"emoticons_deprecated/emoticons_{key}.json", dict(
                name=key, template=f"templates/ui/emoticons/battle_emoticons_{key}"))]
    return paths
