"""Creates icons for the game's values: money, runes, effects, ranks and cards. The background of each icon shows its
type."""
import re
from pathlib import Path

from interface.enums import enum_values, snake_case
from interface.icons import ICONS, icon
from interface.progress_masks import radial_progress_mask
from interface.svg import INK, cut_box, inked, ngon, polygon, render_all, save
from interface.widgets import QUALITIES, button, slot

SIZE, SCALE = 96, 2
MIDDLE = SIZE / 2


# ---- Backgrounds

def plain(name, grey=False):
    return icon(name, MIDDLE, MIDDLE, 82, 6, grey)


def tile(name, quality="grey", grey=False):
    return slot("grey" if grey else quality).content + icon(name, MIDDLE, MIDDLE - 1, 58, 6, grey)


MEDALS = dict(QUALITIES, bronze=("#DDA070", "#7C4A2A"))


def medal(name, colour, grey=False):
    """A round background for characters' abilities."""
    rim, face = MEDALS["grey" if grey else colour]
    return inked(ngon(12, 42, MIDDLE, MIDDLE, .5), 3) + polygon(ngon(12, 42, MIDDLE, MIDDLE, .5), rim) + \
        polygon(ngon(12, 36, MIDDLE, MIDDLE, .5), face) + icon(name, MIDDLE, MIDDLE, 54, 6, grey)


def rune_stone(name, colour, grey=False):
    """A standing stone with a glowing sign. Without a sign, it has a place for a glyph."""
    outline = [(30, 4), (64, 6), (84, 30), (80, 78), (58, 92), (24, 88), (12, 56), (16, 22)]
    light = [(30, 4), (64, 6), (56, 44), (16, 22)]
    rim, face = QUALITIES["grey" if grey else colour]
    return inked(outline, 3) + polygon(outline, "#3C4C5C") + polygon(light, "#5A6C7E") + \
        polygon(ngon(5, 31, MIDDLE, MIDDLE + 1, -.25), face, stroke=rim, stroke_width=3) + \
        (icon(name, MIDDLE, MIDDLE + 2, 38, 6, grey) if name else "")


PENTAGON = ngon(5, 46, MIDDLE, MIDDLE + 3, -.25)


def glyph(name, colour, grey=False):
    rim, face = QUALITIES["grey" if grey else colour]
    return polygon(PENTAGON, face, stroke=rim, stroke_width=5) + icon(name, MIDDLE, MIDDLE + 4, 58, 6, grey)


def card(name, colour):
    rim, face = QUALITIES[colour]
    return polygon(cut_box(14, 3, 68, 90, 9), INK) + polygon(cut_box(17, 6, 62, 84, 8), rim) + \
        polygon(cut_box(22, 11, 52, 74, 5), face) + polygon([(22, 11), (74, 11), (22, 60)], "#fff", opacity=".12") + \
        (icon(name, MIDDLE, MIDDLE, 46, 6) if name else "")


def banner(name, cloth, fold):
    """A cloth that hangs from a rod."""
    outline = [(20, 12), (76, 12), (76, 80), (48, 92), (20, 80)]
    return inked(outline, 3) + polygon(outline, cloth) + polygon([(48, 12), (76, 12), (76, 80), (48, 92)], fold) + \
        polygon([(14, 6), (82, 6), (82, 14), (14, 14)], "#A8713F", stroke=INK, stroke_width=3) + \
        icon(name, MIDDLE, 50, 46, 6)


def _small_icon(name):
    """An additional icon in the lower right corner."""
    return icon(name, 70, 70, 42, 8)


PIPS = "#FFE59A", "#8FD14F", "#6FB7F5", "#FF8A3C"


def pips(count):
    """A row of small diamonds for a level or rank. From the sixth level on, they change their colour one by one."""
    full_rows, index = divmod(max(count, 1) - 1, 5)
    pip_count = 5 if full_rows else count
    return "".join(polygon(ngon(4, 7, MIDDLE + (i - (pip_count - 1) / 2) * 14, 86), PIPS[full_rows - (i > index)],
                           stroke=INK, stroke_width=3) for i in range(pip_count))


# ---- The icons for each value

# The icon of an effect, an additional icon for its means or target, and the colour. An effect that isn't listed looks
# like the one with the longest name that is part of its own: StunParry looks like Parry.
EFFECTS = {
    "": ("rune", None, "grey"), "OneTimeDamage": ("sword", None, "grey"),
    # Abilities
    "CrownHit": ("hammer", "crown", "gold"), "Counterblow": ("sword", "swap", "gold"),
    "Stunning": ("hammer", "star", "gold"), "Penetrating": ("spear", "shield", "grey"),
    "Dodging": ("boot", "shield", "green"), "Ram": ("helmet", "next", "gold"),
    "TrippleHit": ("axe", "crossed", "gold"), "Eagerness": ("drum", "wing", "green"),
    "MasterHit": ("sword", "snow", "blue"), "Parry": ("sword", "shield", "blue"),
    "Stealthiness": ("raven", None, "violet"), "Backstab": ("sword", "potion", "green"),
    "FearWave": ("skull", "sound", "violet"), "Rush": ("flame", "axe", "gold"),
    "Whirligig": ("axe", "refresh", "gold"), "Jerk": ("boot", "up", "gold"), "GuardSpirit": ("wolf", "shield", "blue"),
    "ValiantSpirit": ("wolf", "people", "gold"), "Hawkeye": ("eye", "wing", "blue"),
    "Provocation": ("speech", "fist", "gold"), "Spear": ("throw", None, "grey"), "Lightning": ("bolt", None, "blue"),
    "Blink": ("boot", "bolt", "violet"), "Lunge": ("sword", "next", "blue"), "BladeMaster": ("crossed", "up", "blue"),
    "Corruption": ("potion", "skull", "violet"), "Reap": ("attack", None, "gold"),
    "ShoulderSmash": ("armour", "next", "gold"), "Kick": ("boot", "star", "gold"),
    "ShieldBash": ("shield", "hammer", "blue"), "LivingFortress": ("house", "shield", "blue"),
    "WarCry": ("horn", "up", "gold"), "Inspire": ("horn", "star", "violet"),
    "HealingSpirit": ("wolf", "heart", "green"), "EvilSpirit": ("wolf", "skull", "violet"),
    # Glyphs for battle
    "Life": ("heart", None, "green"), "Life01": ("heart", "clock", "green"), "Life02": ("heart", "plus", "green"),
    "Life03": ("heart", "people", "green"), "Attack": ("axe", "up", "gold"), "Defence01": ("shield", "up", "blue"),
    "Stun": ("hammer", "star", "gold"), "Ability01": ("fist", "up", "violet"), "Ability02": ("star", "up", "violet"),
    "Radar": ("eye", None, "blue"), "Wind": ("wing", None, "green"), "Irrepressible": ("heart", "shield", "gold"),
    "Shell": ("armour", None, "blue"), "Purify": ("flower", None, "green"), "Viscosity": ("boot", "minus", "violet"),
    "Greed": ("sack", "up", "gold"), "Doctor": ("potion", "heart", "green"), "Valhalla": ("skull", "axe", "violet"),
    "Dew": ("flame", "cross", "blue"), "Invisibility": ("eye", "cross", "violet"),
    "Silence": ("speech", "cross", "violet"),
    # Glyphs for items
    "Lion": ("lion", None, "gold"), "Bull": ("horn", "heart", "gold"), "Elephant": ("armour", "up", "gold"),
    "BoostAbility01": ("fist", "hourglass", "violet"), "BoostAbility02": ("star", "hourglass", "violet"),
    "Coyote": ("house", "hourglass", "gold"), "Regeneration": ("leaf", "heart", "green"),
    "Puma": ("lion", "fist", "violet"), "Jaguar": ("lion", "star", "violet"), "Stone": ("fist", "star", "grey"),
    "Reflection": ("shield", "swap", "gold"), "Athleticism": ("boot", "wing", "green"),
    "Vampirism": ("skull", "heart", "violet"), "Detector": ("silver", "magnifier", "blue"),
    "Shield": ("shield", None, "blue"),
    # Cards, and Thor's hammer
    "MoreRobResources": ("sack", "cards", "gold"), "MoreExperience": ("flame", "cards", "gold"),
    "ThorHammerAura": ("hammer", "bolt", "blue"), "ThorHammerExperience": ("hammer", "flame", "blue"),
    # Figureheads
    **{name: (sign, "drakkar", "blue") for name, sign in dict(
        Health="heart", Damage="axe", Experience="flame", Perceptive="eye", Speed="wing", Defence="shield",
        Might="fist", Concentration="hourglass", Adrenalin="star").items()},
    # Finishing moves
    **{"Fatality" + hero: (sign, "skull", "grey") for hero, sign in dict(
        Swordsman="sword", Spearman="spear", Axefighter="axe", Berserk="crossed", Strider="raven", Brynhild="wing",
        Stirfus="potion", Gunnar="fist", Ingvarr="bolt", Rurik="crown", Svanhvit="staff", Eogan="pitchfork",
        Murdoch="hammer", Weylin="wolf", Galvin="boot", Fergus="flag").items()}}
BUILDINGS = dict(GreatHall="crown", Smithy="anvil", Arsenal="crossed", Shrine="rune", Drakkar="drakkar", Knorr="sack",
                 Shipyard="logs", Ting="people", Videzevud="totem", ClanHall="shield", Undefined="question")
CARDS = dict(none="question", silver="silver", some_equipment="armour", rethrow_dice="star", fast_expirience="flame",
             add_valor="star", blessing="horn", runes_sacks="rune", materials_sacks="sack")
MODS = dict(character_count="helmet", player_count="people", respawn_time="hourglass", no_glyphs="rune", no_loot="sack")
RUNE_QUALITIES = dict(ordinary="grey", special="blue", legendary="gold")
MATERIAL_QUALITIES = ("trash", "ordinary", "brilliant", "any")
AVATARS = ("helmet", "axe", "wolf", "shield", "raven", "horn", "skull", "drakkar", "hammer", "flame", "rune", "totem",
           "crown", "sword", "spear", "bolt", "anvil", "tree", "snow", "drum", "boot", "eye", "potion", "star", "fist")
RINGS = ("grey", "green", "blue", "violet", "gold")


def _find_effect(name):
    """Returns the row of EFFECTS with the longest matching name."""
    return EFFECTS[max((effect for effect in EFFECTS if effect in name), key=len)]


def _effect_icon(background, name, grey=False):
    """The additional icon is on the left, since levels and counts are on the right."""
    sign, addition, quality = _find_effect(name)
    return background(sign, quality, grey) + (icon(addition, 26, 70, 42, 8, grey) if addition else "")


def _effects():
    for name in enum_values("CharacterEffectType"):
        yield f"hud/character_effects/{snake_case(name)}", _effect_icon(medal, name)
        yield f"hud/character_effects/time_finished/{snake_case(name)}", _effect_icon(medal, name, grey=True)
    yield "hud/character_effects/stealth_icon", medal("raven", "violet")
    yield "hud/character_effects/cooldown_mask", polygon(ngon(12, 44, MIDDLE, MIDDLE, .5), "#fff")


def _resources():
    for name in ("silver", "premium", "gold"):
        sign = "silver" if name == "silver" else "gold"
        yield f"village/money/money_{name}", plain(sign)
        yield f"village/money/returned_money_{name}", plain(sign)
    for name, sign in dict(metal="metal", wood="logs", leather="leather").items():
        yield f"village/materials/required/{name}", plain(sign)
        for quality in MATERIAL_QUALITIES:  # the frame around the icon shows the quality
            yield f"village/materials/{name}_{quality}", plain(sign)
    for quality in MATERIAL_QUALITIES:
        yield f"village/resources/materials_{quality}", plain("sack")
    for quality, colour in RUNE_QUALITIES.items():
        yield f"village/rune_stones/rune_stone_{quality}", rune_stone("rune", colour)
        yield f"village/rune_stones/required/frame_object_small_{quality}", tile("rune", colour)
        yield f"village/resources/runes_{quality}", rune_stone("rune", colour)
        yield f"village/artifacts/backs/card_{quality}", card(None, colour)
        yield f"village/artifacts/card_{quality}_reward", card("gift", colour)
    for name, sign in CARDS.items():
        yield f"village/artifacts/card_{name}", plain(sign)
    for time, more in dict(week="star", month="crown").items():
        yield f"village/artifacts/card_blessing_{time}", plain("horn") + _small_icon(more)
    for name, content in dict(bags="gift", materials_bags="logs", runes_bags="rune").items():
        yield f"village/sacks_bags/{name}", icon("sack", 40, 46, 74, 6) + _small_icon(content)
    for level in range(1, 11):
        yield f"village/chests/Chest{level}_1", plain("coffer") + pips(level)


def _glyphs():
    for name in enum_values("GlyphActivity"):
        yield f"village/glyph_activity/glyph_{name.lower()}", rune_stone(None, "blue" if name == "Active" else "grey")
    yield "village/glyph_activity/glyphe_pentagonal_mask", polygon(PENTAGON, "#fff")
    yield "village/glyph_types/glyph_type_pentagonal", inked(PENTAGON, 2) + polygon(PENTAGON, "#3C4C5C")
    for name, number in enum_values("CharacterEffectType").items():
        if 100 < number < 300:  # glyphs, and their effects on others
            yield f"village/glyph_icons/glyph_icon_{number}", _effect_icon(glyph, name)


def _village(rendered_buildings):
    """`rendered_buildings` are the buildings that have a picture of their model, as pairs of a name and a level."""
    for name in enum_values("VillageBuildingType"):
        for level in range(0, 11):
            if (snake_case(name), level) not in rendered_buildings:
                yield (f"village/building_upgrade_images/{snake_case(name)}_image_gen_{level:02}",
                       tile(BUILDINGS[name], "green") + pips(level))
    for rank in range(0, 21):
        yield f"village/rank_icons/icon_rank_{rank:02}", banner("helmet", "#7440A4", "#4E2A74") + pips(rank)
    for name, sign in MODS.items():
        yield f"village/battle_mods/{name}", medal(sign, "gold")


def _people():
    for name, colour in dict(user="slate", moderator="green", premium="gold").items():
        yield f"village/chat_icons/name_plates/btn_{name}", button(colour, "normal").content
    for name, sign in dict(Undefined="question", Region="globe", BattleGroup="crossed", ChatRules="scroll",
                           BlackList="cross", Clan="shield", FriendList="people").items():
        yield f"village/chat_icons/chat_icon_{name}", plain(sign)
    avatars = {snake_case(name): AVATARS[(number - 1) % len(AVATARS)]
               for number, name in enumerate(enum_values("AvatarType")) if name.startswith("Default")}
    avatars |= dict(question="question", default_facebook="people", default_vk="people", default_social="people")
    for number, (name, sign) in enumerate(avatars.items()):
        drawing = medal(sign, RINGS[number % 5])
        yield f"village/default_avatars/avatar_{name}", drawing
        yield f"hud/battle_icons/log_default_avatars/log_avatar_{name}", drawing


BATTLE_BUTTONS = Path(__file__).resolve().parents[2] / "content/resources/templates/scripts/ui/panels/UIFrontend"
LAYOUTS = tuple(BATTLE_BUTTONS / f"JoystickPanel{name}.json" for name in ("Classic", "Modern"))
FLAGS = dict(english=[("#F2F2EE", 6, 20, 84, 56), ("#C8372D", 42, 20, 12, 56), ("#C8372D", 6, 42, 84, 12)],
             russian=[("#F2F2EE", 6, 20, 84, 19), ("#2F62B0", 6, 39, 84, 18), ("#C8372D", 6, 57, 84, 19)])


def _option_tile(sign, quality, addition):
    """An icon with a second, smaller one, for options."""
    return tile(sign, quality) + _small_icon(addition)


def _stick():
    return inked(ngon(12, 30, MIDDLE, MIDDLE, .5), 3) + polygon(ngon(12, 30, MIDDLE, MIDDLE, .5), "#33475A") + \
        polygon(ngon(12, 17, MIDDLE - 5, MIDDLE - 5, .5), "#EFE7D3", stroke=INK, stroke_width=3)


def _key_caps():
    return "".join(polygon(cut_box(x, y, 21, 21, 4), INK) + polygon(cut_box(x + 2, y + 2, 17, 13, 3), "#EFE7D3")
                   for x, y in ((37, 25), (15, 47), (37, 47), (59, 47)))


def _layout(files):
    """A small plan of the battle buttons on the right half of the screen. Later files move the buttons of the first
    one."""
    positions = {}
    for file in files:
        for name, x, y, size in re.findall(
                r'"name": "(\w+)",[^{}]*"components": \[\{ "type": "Rectangle", "AnchoredPosition": '
                r'\[(-\d+), (\d+)\], "SizeDelta": \[(\d+)', file.read_text()):
            positions[name] = float(x), float(y), float(size)
    scale = 76 / 580
    return slot("blue").content + "".join(
        polygon(ngon(12, size / 2 * scale, 87 + x * scale, 87 - y * scale, .5),
                "#E5533D" if name == "attack" else "#EFE7D3",
                stroke=INK, stroke_width=2) for name, (x, y, size) in positions.items())


def _flag(bands):
    return polygon(cut_box(3, 17, 90, 62, 3), INK) + "".join(
        polygon(cut_box(x, y, width, height, 0), colour) for colour, x, y, width, height in bands)


def _options():
    yield "village/options/joystick_panel_variant_classic", _layout(LAYOUTS[:1])
    yield "village/options/joystick_panel_variant_modern", _layout(LAYOUTS)
    for number, sign in enumerate(("swap", "magnifier", "up"), 1):
        yield f"village/options/camera_type_{number}", _option_tile("camera", "blue", sign)
    background = slot("blue").content
    controls = (tile("fist", "blue"), background + _stick(), background + _stick() + _small_icon("fist"),
                background + _key_caps())
    for number, drawing in enumerate(controls, 1):
        yield f"village/options/control_type_{number}", drawing
    for language, bands in FLAGS.items():
        yield f"village/language_icons/language_{language}", _flag(bands)
    for place, colour in enumerate(("gold", "grey", "bronze"), 1):
        yield f"village/leaderboard_icons/cup_{place}_place", medal("cup", colour)
    for league in range(0, 11):
        rank = (12 - league) // 2 if league else 0  # league 1 is the best, and league 0 is for new players
        cup = medal("cup", RINGS[max(0, rank - 1)]) + pips(rank)
        yield f"village/leaderboard_icons/league/ligue_icon_{league:02}", cup
    for name, sign in dict(up="up", down="down", none="minus").items():
        yield f"village/leaderboard_icons/arrow_{name}", plain(sign)
    yield "village/trophies/icon_trophies", plain("cup")


def _battle():
    for name, sign in dict(glory="star", money="silver", gold="gold", material="logs", rune="rune").items():
        yield f"hud/battle_icons/log_robbing/log_ind_{name}", plain(sign)
    for name, cloth, fold in (("blue_team", "#3A8BE0", "#2463AE"), ("red_team", "#DC4A34", "#A83026")):
        yield f"hud/battle_icons/{name}", banner("shield", cloth, fold)
    for name, sign in dict(log_key="key", log_gate="house", log_hammer="hammer", log_grail="cup", nemesis="crown",
                           victim="skull").items():
        yield f"hud/battle_icons/{name}", plain(sign)


SECTIONS = dict(effects=_effects, resources=_resources, glyphs=_glyphs, village=_village, people=_people,
                options=_options, battle=_battle)


def make(folder, section, **options):
    drawings = dict(SECTIONS[section](**options))
    contents = list(dict.fromkeys(drawings.values()))  # many are identical
    pictures = dict(zip(contents, _render(contents)))
    return [save(radial_progress_mask(pictures[content]) if name.endswith("_mask") else pictures[content],
                 folder / f"resources/gui/{name}.png", pixels_per_unit=100 * SCALE)
            for name, content in drawings.items()]


def make_icons(folder):
    drawings = {name + ("_grey" if grey else ""): icon(name, MIDDLE, MIDDLE, 82, 6, grey) for name in ICONS
                for grey in (False, True)}
    return [save(picture, folder / f"resources/gui/icons/{name}.png", pixels_per_unit=100 * SCALE)
            for name, picture in zip(drawings, _render(drawings.values()))]


def _render(contents):
    return render_all([(content, SIZE, SIZE) for content in contents], SCALE)
