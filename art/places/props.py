"""Creates small things: decorations, objects that characters use, and lights. They stand on y = 0, except for parts of
other things, such as wheel()."""
from math import cos, pi, radians, sin

import numpy as np

from kit.colours import colour, mix, toned
from kit.mesh import METAL, Mesh, join
from kit.rng import uniform
from kit.shapes import beam, board, box, lathe, loft, quads, ring, rock, tube

SIDES = (-1, 1)


def worn(paint, low=.86, high=1.12):
    """Returns a random tone of the colour, for one board or stone."""
    return toned(paint, uniform(low, high))


def on_circle(radius, degrees, y=0.):
    return radius * cos(radians(degrees)), y, radius * sin(radians(degrees))


# ---- Wood and cloth

def shield(first="team", second="white", radius=.42, count=10):
    """A round board with quarters in two colours, which lies on its back."""
    face = lathe([(radius, -.04), (radius * .98, .03), (radius * .3, .09)], count, first)
    x, _, z = face.centres().T
    face = face.paint(np.floor(np.arctan2(z, x) / (pi / 2)) % 2 == 0, second)
    rim = lathe([(radius * 1.06, -.05), (radius * 1.08, .05), (radius * .95, .05)], count, "wood_dark")
    boss = lathe([(radius * .34, .05), (radius * .26, .16), (.02, .2)], 6, "iron", surface=METAL)
    return join(rim, face.move(y=.02), boss)


def barrel(height=1., radius=.36):
    staves = 10
    profile = [(.84, 0), (1.02, .3), (1.05, .55), (.98, .78), (.86, 1), (.76, 1), (.74, .93)]
    body = lathe([(radius * wide, height * high) for wide, high in profile], staves, "wood")
    x, y, z = body.centres().T
    stave = np.floor((np.arctan2(z, x) / (2 * pi) + .5) * staves)
    body = body.tint((1 + .1 * np.sin(stave * 2.4))[:, None, None]).paint(y > height * .95, "wood_light")
    hoops = [lathe([(radius * wide, height * high), (radius * wide * 1.01, height * (high + .08))], staves, "iron",
                   surface=METAL) for wide, high in ((1.02, .17), (1.03, .74))]
    return join(body, hoops)


def broken_barrel(stage):
    """Stage 1: one side is missing. Stage 2: staves on the ground."""
    if stage == 0:
        return barrel()
    if stage == 1:
        intact = barrel()
        x, y, z = intact.centres().T
        return join(intact.select(~((y > .62) & (np.arctan2(z, x) > .2))),
                    lathe([(.3, .3), (.29, .34)], 10, "wood_dark"))
    staves = [box(.2, .95, .06, worn("wood"), taper=.85).rotate("x", 90).rotate("y", uniform(0, 360))
              .move(uniform(-.6, .6), .05 + .05 * i, uniform(-.6, .6)) for i in range(8)]
    return join(staves, lathe([(.38, .02), (.38, .1)], 10, "iron").rotate("z", 9).move(.2, .02))


def crate(size=.8):
    half = size / 2
    edges = [beam((x * half, y, -half), (x * half, y, half), .1, paint="wood_dark") for x in SIDES for y in (.05, size)]
    edges += [beam((-half, y, z * half), (half, y, z * half), .1, paint="wood_dark") for z in SIDES
              for y in (.05, size)]
    posts = [beam((x * half, 0, z * half), (x * half, size, z * half), .1, paint="wood") for x in SIDES for z in SIDES]
    planks = [box(size * wide, size * .22, size * wide, worn("wood_light", .84, 1.04), low=.03 + row * size * .235)
              for row, wide in enumerate((.93, .91, .94, .92))]
    braces = [beam((-half * .9, size * .1, half * .94), (half * .9, size * .9, half * .94), .1, .06, "wood")
              .rotate("y", yaw) for yaw in (0, 90, 180, 270)]
    return join(planks, braces, edges, posts)


def jar():
    """A clay jar with a painted band."""
    return lathe([(.15, 0), (.29, .2), (.31, .36), (.2, .58), (.12, .66), (.17, .74), (.12, .73), (.08, .62)], 9,
                 bands=["B5653A", "B5653A", "E2C08C", "B5653A", "B5653A", "8A4526", "5A2E1B"]).vary(.05).shade(0, .7)


def jar_shards():
    """The shards of a jar. Its foot is intact."""
    foot = lathe([(.15, 0), (.27, .17), (.23, .16), (.1, .03)], 9, "B5653A", caps=(True, False)).vary(.08)
    return join(foot, [box(uniform(.1, .2), .03, uniform(.1, .18), paint, taper=.5).rotate("x", uniform(-14, 14))
                       .rotate("y", uniform(0, 360)).move(uniform(-.5, .5), .02, uniform(-.5, .5))
                       for paint in ["B5653A"] * 6 + ["E2C08C"] * 3 + ["8A4526"] * 2])


def sack():
    return join(lathe([(.28, 0), (.38, .14), (.36, .3), (.26, .48), (.1, .58), (.18, .72)], 9, "wall_dark").vary(.05),
                lathe([(.09, .55), (.13, .57), (.13, .61), (.09, .63)], 7, "wood_dark"),
                [beam((.05, .59, .12), (x, .44, .31), .03, paint="wood_dark") for x in (.04, .15)])


def logs(rows=3):
    return join([[beam((-.9, .2 + row * .33, z), (.9, .2 + row * .33, z), .38, paint=worn("wood"), count=7)
                  for z in ((i + row / 2 - rows / 2) * .4 for i in range(rows - row))] for row in range(rows)])


def wheel(radius=.55):
    rim = [(0, radius * .9 * sin(angle), radius * .9 * cos(angle)) for angle in np.arange(13) * pi / 6]
    return join(tube(rim, radius * .13, 4, "wood_dark", up=(1, 0, 0), phase=.5, caps=(False, False)),
                lathe([(radius * .2, -.1), (radius * .2, .1)], 7, "iron").rotate("z", 90),
                [beam((0, 0, 0), (0, radius * .86 * sin(angle), radius * .86 * cos(angle)), .075, paint="wood_light")
                 for angle in np.arange(7) * 2 * pi / 7])


def cart():
    wheels = [wheel().move(side * .88, .55) for side in SIDES]
    hay = [lump(.5, "straw", 12).move(uniform(-.2, .2), .9, z) for z in (-.5, 0, .5)]
    return join(box(1.5, .1, 2.2, "wood_light").move(y=.7), wheels, hay,
                [box(.08, .45, 2.2, "wood").move(side * .72, .75) for side in SIDES],
                [box(1.5, .45, .08, "wood").move(0, .75, side * 1.08) for side in SIDES],
                [beam((side * .5, .7, 1.1), (side * .4, .3, 2.8), .09, paint="wood") for side in SIDES])


def fish_rack():
    fish = [(0, 0), (-.1, -.12), (-.04, -.5), (-.12, -.66), (.14, -.66), (.06, -.5), (.1, -.12)]
    hanging = [board(fish, .05, ("B9C3C4", "D9A184")[i % 2]).rotate("y", 90 + uniform(-20, 20))
               .move(-1.1 + i * .31, 1.8) for i in range(8)]
    legs = [beam((side * 1.3, 0, z), (side * 1.3, 1.9, 0), .1, paint="wood", count=5) for side in SIDES
            for z in (-.5, .5)]
    return join(legs, beam((-1.5, 1.85, 0), (1.5, 1.85, 0), .09, paint="wood_light", count=5), hanging)


def banner(cloth="team", height=4.2):
    """Hangs from a rod and moves in the wind."""
    width, length, steps = .95, 2.3, 6
    heights = [height - .2 - length * i / steps for i in range(steps + 1)]

    def wave(y):  # lower parts hang further forward, so that the wind doesn't blow them into the pole
        return .1 * (sin((height - y) * 2.6) + heights[0] - y)
    rows = [[(-width / 2, low, wave(low)), (width / 2, low, wave(low)), (width / 2, high, wave(high)),
             (-width / 2, high, wave(high))] for high, low in zip(heights, heights[1:])]
    sheet = quads(rows, cloth)
    sheet = sheet.paint([1, 1 + steps], "white")  # a stripe: both triangles of the second row
    end, fold = heights[-1], wave(heights[-1])
    tails = Mesh.of([[(-width / 2, end, fold), (-width / 2, end - .5, fold - .05), (0, end + .02, fold)],
                     [(0, end + .02, fold), (width / 2, end - .5, fold - .05), (width / 2, end, fold)]], cloth)
    sign = board([(0, -.3), (.3, 0), (0, .3), (-.3, 0)], .02, "gold").move(0, height - 1.35, wave(height - 1.35) + .05)
    hanging = join(join(sheet, tails).with_back(), sign)
    return join(beam((-.75, height - .15, 0), (.75, height - .15, 0), .09, paint="wood", count=5),
                beam((0, 0, -.2), (0, height + .35, -.2), .15, paint="wood_dark", count=6),
                lathe([(.12, height + .3), (.03, height + .65)], 4, "gold").move(z=-.2),
                hanging.swaying(.6 * (heights[0] - hanging.points[..., 1])))


def post(height=2.6, paint="wood", top="gold"):
    return join(box(.4, height, .4, paint, taper=.85, cut=.05),
                lathe([(.26, height), (.3, height + .14), (.06, height + .5)], 6, top))


# A dragon's head from the side, facing +x.
DRAGON = [(-.34, -.55), (.04, -.6), (.1, -.2), (.3, -.1), (.62, -.22), (.66, -.08), (.4, .04), (.44, .1), (.74, .06),
          (.86, .14), (.8, .3), (.5, .36), (.28, .5), (.02, .52), (-.2, .82), (-.22, .5), (-.5, .58), (-.4, .3),
          (-.66, .2), (-.44, 0), (-.62, -.2), (-.4, -.26)]


def dragon(paint="wood_light", size=1.):
    """A carved head that faces the front."""
    def narrow_snout(points):
        return points * np.where(points[:, :1] > .3, (1, 1, .8), 1)
    head = board(DRAGON, .32, paint, bevel=.07).deform(narrow_snout)
    eyes = [lathe([(.085, 0), (.05, .05)], 6, "rowan" if paint == "gold" else "gold").rotate("x", side * 90)
            .move(.26, .27, side * .16) for side in SIDES]
    brows = [beam((.06, .42, side * .16), (.44, .28, side * .15), .07, .08, toned(paint, .72)) for side in SIDES]
    nostrils = [box(.07, .05, .03, toned(paint, .5)).move(.7, .17, side * .13) for side in SIDES]
    grooves = [beam((-.36 + .05 * i, -.30 + .17 * i, side * .165), (-.02, -.34 + .15 * i, side * .165), .02, .035,
                    toned(paint, .72)) for i in range(3) for side in SIDES]
    teeth = [board([(0, 0), (.04, -.13), (.08, 0)], .05, "white").move(x, .09, side * .07)
             for x in (.52, .66) for side in SIDES]
    collar = board([(-.42, -.5), (.07, -.52), (.07, -.42), (-.42, -.4)], .4, "gold")
    return join(head, eyes, brows, nostrils, grooves, teeth, collar).rotate("y", -90).scale(size)


# ---- Stone and iron

def rune_stone(height=2.4):
    slab = board([(-.55, 0), (.55, 0), (.62, height * .6), (.3, height), (-.2, height * 1.05), (-.6, height * .7)], .38,
                 "rock", bevel=.05).vary(.05)
    signs = [[beam((x, y, .2), (x, y + .32, .2), .05, .04, "rune"),
              beam((x, y + .3, .2), (x + .13, y + .16, .2), .05, .04, "rune")]
             for x, y in ((x, y * height / 2.4) for x, y in
                          ((-.2, .5), (.15, .5), (-.05, .95), (.2, 1.35), (-.2, 1.4), (0, 1.8)))]
    return join(slab.shade(0, height, .75, 1.1), join(signs).glowing(), rock(1.6, .3, 1., 10, top="moss"))


def high_cross(height=2.7):
    """A cross with a ring, as monks carve them."""
    middle = height * .74
    ring_path = [(.46 * cos(angle), middle + .46 * sin(angle), 0) for angle in np.arange(13) * pi / 6]
    knots = [box(.16, .10, .06, "stone_dark").move(0, height * fraction, .17) for fraction in (.22, .34, .46, .58)]
    return join(box(1., .32, .8, "stone_dark", taper=.84, cut=.06), box(.44, height, .30, "stone", taper=.78, cut=.05),
                beam((-.72, middle, 0), (.72, middle, 0), .34, .28, "stone"), knots,
                tube(ring_path, .085, 4, "stone", up=(0, 0, 1), phase=.5), lathe([(.13, 0), (.05, .10)], 6, "gold")
                .rotate("x", 90).move(0, middle, .15)).shade(0, height, .75, 1.1)


def menhir(height=3.2):
    return join(rock(1.25, height, .85, 13, "stone_dark", "moss"), rock(1.5, .4, 1.2, 9, "stone_dark", "moss")) \
        .rotate("z", uniform(-5, 5))


def dolmen():
    """A gate of stones that leads nowhere."""
    return join([box(1.25, 4., 1.05, "stone_dark", taper=.78, cut=.16).rotate("z", side * 2).vary(.05)
                 .move(side * 1.5, -.3).shade(0, 4, .74, 1.1) for side in SIDES],
                rock(1.8, .5, 1.4, 9, "stone_dark", "moss").move(1.7),
                box(4.9, .85, 1.35, "stone_dark", taper=.9, cut=.14).rotate("z", uniform(-2, 2)).move(0, 3.6)
                .shade(3.4, 4.6, .85, 1.15))


def ribs(length=6., height=2.6):
    """The ribs of a monster."""
    parts = [tube([(0, .4, -length / 2), (0, .75, 0), (0, .5, length / 2)], [.10, .24, .12], 6, "bone", up=(1, 0, 0))]
    for i, z in enumerate(np.linspace(-length / 2 + .6, length / 2 - .5, 6)):
        tall = height * (.62 + .38 * sin(pi * (i + .8) / 6.6))
        parts += [tube([(0, .6, z), (side * tall * .55, tall * .42, z + .1), (side * tall * .62, tall * .82, z + .25),
                        (side * tall * .30, tall * 1.08, z + .4)], [.15, .14, .11, .02], 5, "bone") for side in SIDES]
    return join(parts).shade(0, height, .72, 1.1)


def beast_skull(size=1.):
    horns = [tube([(side * .42, .72, -.2), (side * 1.0, .95, -.25), (side * 1.25, 1.45, .05), (side * 1.05, 1.85, .35)],
                  [.19, .16, .10, .01], 6, "wall_dark") for side in SIDES]
    holes = [lathe([(.17, 0), (.12, .05)], 7, "tar").rotate("x", 78).rotate("y", side * 32).move(side * .33, .58, .34)
             for side in SIDES]
    teeth = [beam((x, .16, .98), (x * .9, -.12, 1.), .10, paint="white", taper=.4) for x in (-.26, -.1, .1, .26)]
    return join(box(1.05, .82, 1., "bone", taper=.72, cut=.14).move(0, .12), horns, holes, teeth,
                box(.66, .46, .95, "bone", taper=.78, cut=.08).move(0, .08, .62)).scale(size).shade(0, size, .8, 1.1)


def ice(height=1.5):
    """Splinters of ice that stick out of the ground."""
    parts = [lathe([(height * size * .17, -.2), (height * size * .15, height * size * .55), (.01, height * size)], 5,
                   toned("ice", uniform(.9, 1.08))).rotate("x", lean).rotate("y", yaw).move(x, 0, z)
             for size, lean, yaw, x, z in ((1, 6, 20, 0, 0), (.72, 22, 100, .2, .1), (.6, 26, 220, -.2, .12),
                                           (.5, 30, 330, 0, -.22))]
    return join(parts).vary(.06)


def well():
    """A well without a roof, which would cover characters behind it."""
    blocks = [box(.46, .30, .26, worn("stone")).move(0, row * .31, .66).rotate("y", i * 36 + row * 18)
              for row in range(3) for i in range(10)]
    posts = [beam((side * .74, .6, 0), (side * .74, 2.1, 0), .13, paint="wood") for side in SIDES]
    return join(blocks, lathe([(.52, .7), (.5, .72)], 10, "2F6A78"), posts,
                beam((-.9, 1.75, 0), (.9, 1.75, 0), .12, paint="wood_dark", count=6),
                barrel(.34, .15).move(.1, .95, 0))


def stall():
    """A market stall that its merchant has left in a hurry."""
    posts = [beam((x, 0, z), (x, 2.1 if z < 0 else 1.75, z), .09, paint="wood") for x in (-.85, .85) for z in (-.6, .6)]
    cloth = [quads([[(x, 1.78, .78), (x + .34, 1.78, .78), (x + .34, 2.2, -.75), (x, 2.2, -.75)]],
                   ("linen", "clan")[i % 2]).with_back(.03) for i, x in enumerate(np.arange(6) * .34 - 1.02)]
    fruit = [lump(.12, paint, 8).move(x, .96, z) for x, z, paint in
             ((-.6, .1, "rowan"), (-.4, .25, "rowan"), (-.5, -.1, "rowan"), (.1, .1, "birch"), (.3, .2, "birch"),
              (.6, .05, "oak"))]
    return join(box(1.7, .10, .95, "wood_light").move(y=.8), posts, cloth, fruit,
                [box(1.6, .5, .06, "wood").move(0, .3, z) for z in (-.4, .4)])


def cut_stones():
    """Cut stones for an unfinished wall."""
    return join([box(.85, .42, .6, worn("stone"), cut=.04).rotate("y", yaw).move(x, y, z) for x, y, z, yaw in
                 ((-.5, 0, 0, 4), (.45, 0, .1, -6), (-.05, .43, .05, 12), (.1, 0, .75, 80), (-.7, 0, .7, 30))])


def forge():
    embers = join([rock(.3, .2, .3, 7, "fire", "fire_foot").move(uniform(-.4, .4), 1., uniform(-.25, .25))
                   for _ in range(9)]).glowing()
    return join(box(1.7, .95, 1.3, "rock", taper=.94, cut=.08), box(1.2, .1, .85, "tar").move(y=.95), embers)


IRON = "59636E"  # dark from the fire


def anvil():
    horn = beam((0, .92, .30), (0, .95, .74), .24, .16, IRON, 7, .05, surface=METAL)
    return join(lathe([(.40, 0), (.35, .50)], 9, "wood"), lathe([(.39, .34), (.38, .42)], 9, "tar"),
                box(.44, .10, .36, IRON, low=.50, cut=.03, surface=METAL),
                box(.20, .18, .22, IRON, low=.60, taper=1.3, surface=METAL),
                box(.28, .20, .66, IRON, low=.78, cut=.03, surface=METAL), horn)


def chimney(height, width=1.5):
    return join([box(width * (1 - .07 * i) * uniform(.94, 1.04), height / 6 * 1.02,
                     width * (1 - .07 * i) * uniform(.94, 1.04),
                     worn("rock", .9), taper=.96, cut=.06).rotate("y", uniform(-4, 4)).move(y=i * height / 6)
                 for i in range(6)])


def steps(width=3., count=6, run=.5, rise=.36):
    """Steps that lead down to the front."""
    return join([box(width, rise * (count - i), run * 1.05, worn("rock_light", .9, 1.05),
                     taper=.99).move(0, -.1, i * run)
                 for i in range(count)])


def idol(height=4.2, paint="wood", carved="wood_light"):
    size = height / 4.2
    body = lathe([(.62 * size, 0), (.56 * size, height * .3), (.6 * size, height * .62), (.5 * size, height * .9),
                  (.2 * size, height)], 8, paint)
    bands = [board([(-.5, 0), (.5, 0), (.66, .22), (-.66, .22)], 1.24, carved).scale(size).move(y=height * y)
             for y in (.16, .60)]
    brow = box(1.02, .2, .3, carved, taper=.8).scale(size).move(0, height * .845, .47 * size)
    eyes = [lathe([(.13 * size, 0), (.08 * size, .07)], 6, "fire_foot").glowing().rotate("x", 90)
            .move(side * .24 * size, height * .81, .55 * size) for side in SIDES]
    nose = board([(-.07, 0), (.07, 0), (.17, -.42), (-.17, -.42)], .34, carved).scale(size) \
        .move(0, height * .845, .60 * size)
    moustache = [board([(0, 0), (.5, -.16), (.62, -.4), (.3, -.3), (0, -.2)], .2, paint).scale(side, 1, 1).scale(size)
                 .move(0, height * .742, .62 * size) for side in SIDES]
    beard = board([(.42, 0), (-.42, 0), (-.3, -.8), (0, -1.15), (.3, -.8)], .26, carved).scale(size) \
        .move(0, height * .725, .54 * size)
    arms = [tube([(side * .52 * size, height * .58, .1 * size), (side * .68 * size, height * .44, .3 * size),
                  (side * .12 * size, height * .36, .62 * size)], [.15 * size, .14 * size, .12 * size], 5, carved)
            for side in SIDES]
    horns = [tube([(side * .4 * size, height * .93, 0), (side * .95 * size, height * .97, 0),
                   (side * 1.05 * size, height * 1.14, 0)], [.14 * size, .11 * size, .01], 5, "bone") for side in SIDES]
    return join(join(body, bands, brow, nose, moustache, beard, arms).shade(0, height, .75, 1.1), eyes, horns)


# ---- Fire and smoke

def flame(height=1., radius=.35):
    """Flames side by side, so that none covers another: yellow at the bottom, red at the top."""
    tongues = []
    for i, (distance, angle, relative_height, relative_width) in enumerate((
            (0, 0, 1, .62), (.55, .3, .62, .42), (.55, 1.6, .74, .44), (.55, 2.9, .55, .4), (.55, 4.1, .7, .42),
            (.55, 5.3, .5, .38))):
        high, width = height * relative_height, radius * relative_width

        def sway(points, i=i, high=high):
            t = points[:, 1] / high
            return points + np.c_[np.sin(t * 2.6 + i), t * 0,
                                  np.cos(t * 2.2 + i * 2)] * .16 * radius * t[:, None]
        tongue = lathe([(width * .7, 0), (width, high * .2), (width * .72, high * .5), (width * .3, high * .78),
                        (.004, high)], 5, "fire", phase=i * .3)
        t = np.clip(tongue.points[..., 1:2] / high, 0, 1)
        tongue.colours = np.where(t < .4, colour("fire_foot") * (1 - t / .4) + colour("fire") * t / .4,
                                  colour("fire") * (1 - (t - .4) / .6) + colour("fire_tip") * (t - .4) / .6)
        tongues.append(tongue.deform(sway).move(radius * distance * cos(angle), 0, radius * distance * sin(angle)))
    return join(tongues).glowing()


def hearth(kettle=True):
    """A fireplace without its flame, which can be put out."""
    stones = [rock(.42, .3, .34, 10).rotate("y", -i * 36).move(*on_circle(.82, i * 36)) for i in range(10)]
    wood = [beam((.5 * cos(angle), .08, .5 * sin(angle)), (-.12 * cos(angle), .42, -.12 * sin(angle)), .17,
                 paint="wood_dark", count=6) for angle in (0, 1.3, 2.6, 3.9, 5.1)]
    ashes = lathe([(.75, 0), (.6, .05)], 10, "tar")
    if not kettle:
        return join(stones, wood, ashes)
    tripod = [beam((1.05 * cos(angle), 0, 1.05 * sin(angle)), (-.08 * cos(angle), 2.1, -.08 * sin(angle)), .09,
                   paint="wood", count=5) for angle in (.5, 2.6, 4.7)]
    pot = lathe([(.12, .92), (.3, 1.), (.34, 1.2), (.27, 1.33), (.31, 1.38)], 8, "tar")
    return join(stones, wood, ashes, tripod, pot, beam((0, 1.95, 0), (0, 1.35, 0), .03, paint="tar"))


def hearth_fire():
    return flame(1., .4).move(y=.12)


def torch_stand(height=1.9):
    return join(beam((0, 0, 0), (0, height, 0), .12, paint="wood_dark", count=5),
                lathe([(.08, height - .2), (.16, height), (.18, height + .08)], 6, "iron"),
                flame(.55, .17).move(y=height))


def lantern():
    """A lamp behind glass, so that players don't mistake it for a fire that they can use."""
    corners = [(x * .13, z * .13) for x in SIDES for z in SIDES]
    lamp = join(box(.22, .3, .22, mix("fire_foot", "fire", .5), taper=1.15).glowing(),
                box(.32, .05, .32, "tar", low=-.05),
                [beam((x, 0, z), (x * 1.15, .3, z * 1.15), .045, paint="tar") for x, z in corners],
                lathe([(.27, .3), (.08, .46), (.05, .52)], 4, "tar"))
    return join(beam((0, 0, 0), (0, 2.3, 0), .13, paint="wood_dark", count=5),
                beam((-.12, 2.16, 0), (.62, 2.16, 0), .09, paint="wood_dark"),
                beam((0, 1.75, 0), (.36, 2.12, 0), .07, paint="wood_dark"), lamp.move(.5, 1.6))


def lump(radius, paint, corners=20, squash=.85):
    """A lump of hay, foliage or smoke."""
    return rock(radius * 2, radius * squash, radius * 2, corners, paint, mix(paint, "fire_foot", .22), flat=.75) \
        .shade(-radius * .6, radius * squash, .74, 1.08)


def smoke(puffs=6):
    return join([lump(.22 + .13 * i, mix("C9CFD4", "white", .4), 16, .9).move(.16 * i * i * .35, .62 * i, .05 * i)
                 for i in range(puffs)]).with_spherical_normals(0, 1, 0, .5)


# ---- Objects that characters pick up and fight for

def key():
    bow = [beam((.2 * cos(angle), 1.2 + .2 * sin(angle), 0), (.2 * cos(angle + .9), 1.2 + .2 * sin(angle + .9), 0), .09,
                paint="gold") for angle in np.arange(7) * .9]
    bits = [beam((0, y, 0), (length, y, 0), .09, paint="gold") for y, length in ((.34, .2), (.52, .16))]
    return join(bow, bits, beam((0, 1, 0), (0, .3, 0), .1, paint="gold"))


def treasure():
    """A treasure chest with coins in front of it."""
    lid = loft([[(x, .5 + .3 * sin(angle), .36 * cos(angle)) for angle in np.linspace(0, pi, 7)] for x in (-.56, .56)],
               "wood_light")
    coins = [lathe([(.09, 0), (.09, .04)], 7,
                   "gold").rotate("x", uniform(0, 60)).move(uniform(-.7, .7), .03, uniform(.5, .8))
             for _ in range(7)]
    return join(box(1.1, .5, .7, "wood", cut=.04), lid, coins, box(.2, .26, .1, "gold").move(0, .36, .38),
                [box(.1, .86, .78, "iron").move(side * .4) for side in SIDES])


def grail():
    cup = lathe([(.34, 0), (.3, .07), (.08, .16), (.08, .34), (.16, .42), (.36, .62), (.4, .95), (.33, .95), (.28, .7)],
                10, "gold", surface=METAL)
    gems = [lathe([(.06, 0), (.02, .05)], 5, "rowan").rotate("x", 90).rotate("y", angle)
            .move(.38 * sin(radians(angle)), .78, .38 * cos(radians(angle))) for angle in range(0, 360, 60)]
    return join(cup, gems)


def thunder_hammer():
    """A hammer that stands with its head on a stone."""
    signs = join([beam((x, .39, .36), (x, .61, .36), .05, .03, "rune") for x in (-.28, 0, .28)]).glowing()
    return join(lathe([(.8, 0), (.7, .22)], 9, "rock").vary(.05), signs,
                box(1.15, .6, .7, "iron", low=.22, cut=.1, surface=METAL),
                [box(.14, .66, .76, "gold", low=.19).move(side * .46) for side in SIDES],
                beam((0, .77, 0), (0, 1.62, 0), .16, paint="leather", count=6),
                lathe([(.12, 1.59), (.14, 1.71), (.05, 1.79)], 6, "gold"))


def foot_ring():
    """The ring below the player's hero."""
    return loft([ring(28, .66, .66), ring(28, .74, .74, (0, .01, 0))], "B9F07A", caps=(False, False)).glowing()
