"""Creates weapons and tools. The grip is at the origin, the blade points to +y, and the edge and the knuckles point to
+z."""
import numpy as np

from figures.body import BONE, BRONZE, GOLD, IRON, LEATHER, STEEL, WOOD
from figures.skeleton import X, Y, Z
from kit.colours import mix
from kit.mesh import METAL, cross, join, rotation
from kit.shapes import board, loft, ring, tube, tuft
from places.props import flame

EDGEWISE = np.array([[0, 0, -1], [0, 1, 0], [1, 0, 0]], float)  # turns an outline in x and y into one in z and y


def block(centre, size, paint, rotation=np.eye(3), cut=.3, **options):
    """A box with bevelled edges around `centre`."""
    x, y, z = np.asarray(size) / 2.
    edge, rim = cut * min(x, z), cut * min(x, y, z)

    def outline(height, scale):
        a, b = x * scale, z * scale
        return np.array([[a - edge, height, -b], [-a + edge, height, -b], [-a, height, -b + edge],
                         [-a, height, b - edge],
                         [-a + edge, height, b], [a - edge, height, b], [a, height, b - edge], [a, height, -b + edge]])
    inner = 1 - rim / max(x, z)
    return loft([line @ np.asarray(rotation).T + centre for line in
                 (outline(-y, inner), outline(-y + rim, 1), outline(y - rim, 1), outline(y, inner))], paint,
                **{"smooth": 12, **options})


def shaft(low, high, radius=.020, paint=WOOD, grip=.09):
    """With leather at the grip."""
    return join(tube([(0, low, 0), (0, high, 0)], [radius, radius * .92], 6, paint, smooth=30),
                tube([(0, -grip, 0), (0, grip, 0)], [radius * 1.2] * 2, 6, LEATHER, smooth=20))


def sword(length=.74, width=.054, blade=STEEL, grip=LEATHER, guard=GOLD, curve=0., hilt=.075, cross_guard=.19):
    def section(y, scale):
        half_thickness = .021 * scale ** .5
        flat = np.array([[0, y, width * scale], [half_thickness, y, width * scale * .25],
                         [half_thickness, y, -width * scale * .25],
                         [0, y, -width * scale], [-half_thickness, y, -width * scale * .25],
                         [-half_thickness, y, width * scale * .25]])
        return flat + Z * curve * ((y - .1) / length) ** 2
    rows = ((.095, 1.12), (.15, 1.), (.1 + length * .6, .92), (length - .03, .82), (.1 + length, .04))
    return join(tube([(0, -hilt, 0), (0, .075, 0)], [.019] * 2, 6, grip, smooth=30),
                block((0, -hilt - .02, 0), (.045, .05, .062), guard, surface=.8),
                block((0, .085, 0), (.045, .034, cross_guard), guard, surface=.8),
                loft([section(y, scale) for y, scale in rows], blade, surface=.75, smooth=10, vary=.025))


AXE_HEADS = dict(
    bearded=np.array([[.015, -.045], [.07, -.040], [.115, -.125], [.165, -.19], [.215, -.10], [.232, 0], [.205, .085],
                      [.16, .13], [.10, .055], [.015, .05]]),
    hooked=np.array([[.015, -.05], [.10, -.035], [.19, -.07], [.27, -.15], [.325, -.30], [.365, -.15], [.33, -.01],
                     [.24, .085], [.12, .10], [.015, .06]]))


def axe(length=.62, size=1.12, haft=WOOD, is_double=False, trim=GOLD, low=-.24, head="bearded", blade=STEEL):
    y, outline = length - .045, AXE_HEADS[head] * size
    heads = [board(outline, .042 * size, mix(blade, "2A3038", .38), .022 * size, blade, surface=.7, smooth=12)
             .transform(EDGEWISE @ rotation("y", side), (0, y, 0)) for side in ((0, 180) if is_double else (0,))]
    return join(tube([(0, low, 0), (0, low + .04, 0), (0, length - .03, .004), (0, length + .045, 0)],
                     [.024, .020, .021, .024], 6, haft, smooth=30), heads,
                [tube([(0, start, 0), (0, end, 0)], [.026] * 2, 6, LEATHER, smooth=15)
                 for start, end in ((low, low + .05), (-.07, .07))],
                block((0, y, 0 if is_double else -.012), np.array([.062, .10, .088]) * size, trim, surface=.6))


def spear(length=.92, low=-.72, head=STEEL, trim=GOLD, has_cloth=True, size=1.):
    def section(y, scale):
        half_thickness = .020 * scale ** .4
        return [[0, y, .072 * size * scale], [half_thickness, y, 0], [0, y, -.072 * size * scale],
                [-half_thickness, y, 0]]
    point = loft([section(length + y * size, scale)
                  for y, scale in ((-.02, .3), (.05, .35), (.10, 1.), (.17, .85), (.36, .03))],
                 head, surface=.75, smooth=8)
    ribbons = [tuft((np.sin(angle) * .015, length - .07, np.cos(angle) * .015),
                    (np.sin(angle) * .5, -1, np.cos(angle) * .5),
                    .17, .034, "team", (np.cos(angle), 0, -np.sin(angle)), .35) for angle in np.arange(4) * np.pi / 2]
    return join(shaft(low, length), tube([(0, low - .05, 0), (0, low + .04, 0)], [.006, .025], 6, trim, surface=.7),
                point, tube([(0, length - .07, 0), (0, length + .05, 0)], [.026, .021], 6, trim, surface=.7),
                ribbons if has_cloth else None)


def javelin():
    return spear(.62, -.55, IRON, IRON, has_cloth=False).scale(.9, 1, .9)


# The patterns of shields: true for sectors in the shield's own colour, false for those in the team's. `i` is the number
# of the sector, and `row` that of its ring, counted from the edge.
PATTERNS = dict(cross=lambda i, row: i % 8 in (3, 4), half=lambda i, row: i < 8, quarter=lambda i, row: i // 4 % 2 == 0,
                sun=lambda i, row: i % 2 == 0, ring=lambda i, row: row == 2, plain=lambda i, row: False)


def shield(radius=.345, face=BONE, rim=LEATHER, boss=STEEL, pattern="cross", tall=1.):
    """A round shield in the team's colour and its own. The back is coloured as well, since the camera sees it."""
    count, away = 16, .075

    def line(scale, z):
        return ring(count, radius * scale, radius * scale * tall, (0, 0, away + z), X, Y, phase=.5)
    front = [line(.98, -.022), line(.98, 0), line(.95, .004), line(.62, .026), line(.28, .034)]
    bands = [[face if row and PATTERNS[pattern](i, row) else WOOD if row == 0 else "team" for i in range(count)]
             for row in range(4)]
    back = [line(.58, -.026), line(.98, -.022)]
    studs = [block((np.cos(angle) * radius, np.sin(angle) * radius * tall, away + .012), (.036, .036, .026), boss,
                   surface=.8)
             for angle in np.arange(8) * np.pi / 4]
    knob = [ring(10, knob_radius, knob_radius, (0, 0, away + z), X, Y) for z, knob_radius in
            ((.02, .115), (.042, .112), (.046, .085), (.082, .066), (.10, .03))]
    border = [line(.955, -.034), line(1.05, -.030), line(1.06, .012), line(.96, .02), line(.955, -.034)]
    return join(loft(front, "team", (False, True), bands, smooth=16, vary=.025),
                loft(back, "team", (True, False), smooth=16), loft(border, rim, (False, False), smooth=30, surface=.1),
                loft(knob, boss, surface=METAL * .8, smooth=28), studs,
                tube([(0, -.12, 0), (0, .12, 0)], [.018] * 2, 5, WOOD))


def staff(length=.85, low=-.62, gem="7FF0C0", wood=WOOD, size=1.):
    claws = []
    for angle in np.arange(3) * 2.09:
        outwards, top = np.array([np.sin(angle), 0, np.cos(angle)]), np.array([0, length - .02, 0])
        claws.append(tube([top, top + outwards * .075 + Y * .07, top + outwards * .085 + Y * .16,
                           top + outwards * .03 + Y * .24],
                          [.022, .019, .015, .004], 5, wood, cross(outwards, Y), smooth=15))
    stone = loft([ring(6, radius * size, radius * size, (0, length + y, 0))
                  for y, radius in ((.03, .005), (.10, .047), (.17, .004))], gem, vary=.07)
    return join(tube([(0, low, 0), (0, 0, .008), (0, .4, -.006), (0, length, 0)], [.018, .023, .021, .026], 6, wood,
                     smooth=15),
                tube([(0, -.08, 0), (0, .08, 0)], [.026] * 2, 6, LEATHER), claws, stone.glowing())


def pitchfork(length=.95, low=-.7):
    tines = [tube([(x, length, 0), (x * 1.1, length + .24, 0), (x * 1.1, length + .30, .015)], [.014, .011, .003], 5,
                  IRON, (1, 0, 0), surface=.5) for x in (-.09, 0, .09)]
    return join(shaft(low, length, .018), tines,
                tube([(-.10, length, 0), (.10, length, 0)], [.016] * 2, 5, IRON, surface=.5))


def torch():
    return join(tube([(0, -.22, 0), (0, .38, 0)], [.022, .03], 6, WOOD),
                tube([(0, .30, 0), (0, .42, 0)], [.040, .055], 6, IRON),
                flame(.34, .10).move(y=.40))


# ---- Tools of villagers

def hammer():
    return join(shaft(-.16, .34, .018), block((0, .36, 0), (.09, .09, .17), IRON, surface=METAL),
                block((0, .36, .09), (.10, .10, .03), STEEL, surface=METAL))


def mug():
    return join(loft([ring(8, radius, radius, (0, y, .05))
                      for y, radius in ((-.08, .055), (-.07, .062), (.07, .066), (.08, .056),
                                        (.05, .05))], WOOD, smooth=30),
                tube([(0, .05, 0), (0, .05, -.05), (0, -.05, -.05), (0, -.05, 0)], [.012] * 4, 5, WOOD, (1, 0, 0)),
                loft([ring(8, radius, radius, (0, y, .05)) for y, radius in ((.06, .05), (.10, .045), (.11, .01))],
                     "FFF6E0"))


def lyre():
    """A lyre that leans on the arm."""
    frame = [tube([(side * .05, -.12, .05), (side * .11, .10, .05), (side * .09, .30, .05)], [.030, .022, .018], 6,
                  WOOD)
             for side in (-1, 1)]
    strings = [tube([(x, -.08, .07), (x * 1.2, .31, .07)], [.004] * 2, 4, BONE) for x in (-.05, -.025, 0, .025, .05)]
    return join(frame, strings, block((0, -.14, .05), (.20, .14, .07), WOOD),
                tube([(-.13, .31, .05), (.13, .31, .05)], [.018] * 2, 6, GOLD, Y))


MAKERS = dict(sword=sword, axe=axe, spear=spear, shield=shield, staff=staff, pitchfork=pitchfork, torch=torch,
              javelin=javelin, hammer=hammer, mug=mug, lyre=lyre)


def make_weapon(kind, **options):
    return MAKERS[kind](**options)


# ---- Forged weapons

# The colours of blade, trim and stones for each look, from the default equipment to the best. The game's recipes
# determine the look.
LOOKS = (("7D7468", "6B4A30", None), (STEEL, BRONZE, None), ("C3CED6", "4A5A6B", None), ("B9C9D6", GOLD, "C8402E"),
         ("7F9CC4", BONE, "4FA8D8"), ("D9A45A", "8E3B2C", "F2C14E"), ("E4ECF2", "4F6E8C", "56D0E0"),
         ("E3B94A", STEEL, "C8402E"), ("59657F", "E06A3A", "FF8A3C"), ("F0DFA0", "7A4A86", "C884F0"),
         ("BFE8EE", GOLD, "7CF0FF"))
STONES, RUNES = 4, 7  # the first looks with them


def _blade(options, grown):
    width = options.get("width", .054)
    return dict(width=width * (.82 + .66 * grown ** .8), cross_guard=.17 + .13 * grown)


# What a look changes for each type of weapon. `grown` goes from 0 for the first look to 1 for the last.
LOOK_OPTIONS = dict(
    sword=lambda blade, trim, stone, grown, options: dict(blade=blade, guard=trim, **_blade(options, grown)),
    axe=lambda blade, trim, stone, grown, options: dict(blade=blade, trim=trim,
                                                        size=options.get("size", 1.12) * (.88 + .34 * grown)),
    spear=lambda blade, trim, stone, grown, options: dict(head=blade, trim=trim, size=.85 + .75 * grown),
    shield=lambda blade, trim, stone, grown, options: dict(boss=blade, rim=trim),
    staff=lambda blade, trim, stone, grown, options: dict(gem=stone or "7FA08C", wood=mix(WOOD, trim, grown),
                                                          size=.8 + .7 * grown))


def forged_weapon(kind, look, **options):
    """Returns a weapon with one of the LOOKS."""
    blade, trim, stone = LOOKS[look - 1]
    grown = (look - 1) / (len(LOOKS) - 1)
    options = options | LOOK_OPTIONS[kind](blade, trim, stone, grown, options)
    return join(make_weapon(kind, **options), _jewels(kind, look, stone, trim, options))


def _jewels(kind, look, stone, trim, options):
    """A stone from the fourth look on, and glowing runes from the seventh."""
    if look < STONES or kind == "staff":
        return None
    if kind == "shield":
        radius, tall = options.get("radius", .345), options.get("tall", 1.)
        spike = loft([ring(6, spike_radius, spike_radius, (0, 0, .16 + z), X, Y)
                      for z, spike_radius in ((0, .04), (.05, .036), (.11, .004))],
                     stone, smooth=10)
        runes = [block((np.cos(angle) * radius * .72, np.sin(angle) * radius * tall * .72, .10), (.05, .05, .02),
                       stone).glowing() for angle in np.arange(6) * np.pi / 3 + .5]
        return join(spike.glowing() if look >= RUNES else spike, runes if look >= RUNES else None)
    # The height of the lowest rune above the hand, the distance between runes, and their thickness.
    lowest, step, thickness = dict(sword=(.2, .115, .05), axe=(options.get("length", .62) - .30, .07, .058),
                                   spear=(options.get("length", .92) - .42, .085, .056))[kind]
    stone_height = dict(sword=.085, axe=options.get("length", .62) - .045, spear=options.get("length", .92) + .01)[kind]
    stones = block((0, stone_height, 0), (.075 if kind == "sword" else .115, .05, .05), stone)
    bend = options.get("curve", 0) / options.get("length", .74) ** 2  # of the blade
    runes = [block((0, y, bend * (y - .1) ** 2), (thickness, step * .55, .018), stone).glowing()
             for y in lowest + step * np.arange(3 + (look > 9))]
    return join(stones.glowing() if look >= RUNES else stones, runes if look >= RUNES else None)
