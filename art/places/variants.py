"""Creates the replacements for barrels, crates, jars, kettles and racks in other regions, with the same sizes."""
from math import cos, sin

from kit.mesh import METAL, join
from kit.rng import uniform
from kit.shapes import beam, box, lathe, rock, tube
from places.props import SIDES, jar, lump, on_circle, worn


# ---- Instead of a barrel

def skep():
    """A straw beehive on a stump."""
    straw = lathe([(.34, .3), (.39, .42), (.37, .56), (.32, .7), (.24, .84), (.12, .95), (.03, 1.)], 9,
                  bands=["straw", "straw_dark", "straw", "straw_dark", "straw", "straw_dark"])
    return join(lathe([(.38, 0), (.35, .3)], 8, "wood"), straw, box(.16, .12, .06, "tar", low=.36).move(z=.37))


def troll_post():
    """A carved troll with large teeth."""
    eyes = [lathe([(.09, 0), (.05, .05)], 5, "rune").glowing().rotate("x", 90).move(side * .14, .72, .28)
            for side in SIDES]
    horns = [tube([(side * .2, .92, 0), (side * .4, 1.02, 0), (side * .42, 1.24, .05)], [.08, .06, .01], 4, "bone")
             for side in SIDES]
    teeth = [beam((x, .42, .32), (x, .56, .32), .07, paint="bone", taper=.3) for x in (-.16, -.05, .06, .17)]
    return join(lathe([(.34, 0), (.3, .4), (.34, .62), (.27, 1.)], 7, "wood_dark").vary(.06), eyes, horns, teeth,
                box(.56, .12, .2, "wood", low=.8).move(z=.22))


def stump():
    """A hollow stump with glowing mushrooms."""
    caps = [lathe([(.13, 0), (.01, .1)], 6, "rune").glowing().move(*on_circle(.33, angle, y))
            for angle, y in ((40, .5), (75, .72), (200, .6))]
    return join(lathe([(.46, 0), (.34, .2), (.33, .8), (.38, .95), (.26, .95), (.24, .6)], 8, "wood_dark").vary(.1),
                lathe([(.25, .6), (.24, .62)], 8, "tar"), caps)


def amphora():
    body = lathe([(.14, 0), (.34, .34), (.36, .56), (.2, .84), (.13, .94), (.2, 1.06), (.14, 1.05)], 9,
                 bands=["C98A5A", "C98A5A", "3F6C8C", "C98A5A", "C98A5A", "A8683C"])
    return join(body, [tube([(side * .16, .98, 0), (side * .34, .9, 0), (side * .3, .66, 0)], .04, 4, "A8683C")
                       for side in SIDES])


# ---- Instead of a crate

def creel():
    """A wicker basket for fish."""
    weave = ["straw_dark", "straw"] * 3
    body = lathe([(.38, 0), (.5, .16), (.54, .32), (.52, .48), (.46, .64), (.36, .76), (.3, .8)], 9, bands=weave)
    return join(body, lathe([(.3, .78), (.34, .84), (.05, .92)], 9, "wood_dark"),
                tube([(-.48, .5, 0), (-.3, 1.04, 0), (.3, 1.04, 0), (.48, .5, 0)], .04, 4, "wood_dark"))


def furs():
    """Furs that are tied to a sledge."""
    return join([beam((side * .36, .06, -.52), (side * .36, .06, .52), .1, paint="wood_dark") for side in SIDES],
                box(.9, .36, .92, "leather", low=.12, cut=.09), box(.82, .26, .84, "E4DED2", low=.48, cut=.1),
                box(.7, .18, .7, "8A7462", low=.74, cut=.08),
                [box(.06, .84, .98, "wood_dark", low=.1).move(side * .2) for side in SIDES])


def offerings():
    """A basket of apples for the spirits of the night."""
    body = lathe([(.34, 0), (.5, .3), (.54, .42), (.46, .42), (.4, .34)], 9,
                 bands=["wood", "wood_light", "wood_dark", "wood_dark"])
    return join(body, lathe([(.45, .36), (.3, .5), (.02, .56)], 8, "moss"),
                [lump(.13, "rowan" if i % 2 else "birch", 7).move(*on_circle(.26, i * 72, .5)) for i in range(5)])


def market_basket():
    return join(box(.96, .42, .7, "straw", taper=1.12), box(.98, .08, .72, "wood_dark", low=.36, taper=1.02),
                [lump(.16, ("E08A2E", "B53A4A", "E0B93C")[(i + j) % 3], 7).move(i * .27 - .27, .46, j * .26 - .13)
                 for i in range(3) for j in range(2)])


# ---- Instead of a kettle over its fire. The flames are in the middle.

def _wood():
    return [beam((.42 * cos(angle), .08, .42 * sin(angle)), (-.1 * cos(angle), .38, -.1 * sin(angle)), .16,
                 paint="wood_dark") for angle in (0, 1.3, 2.6, 3.9, 5.1)]


def beacon():
    """A wall of cut stones that protects the fire from the wind."""
    stones = [box(.5, .34 + .3 * (i % 2 == 0), .26, worn("stone"), cut=.04).put(*on_circle(.85, i * 45), 90 - i * 45)
              for i in range(8)]
    return join(stones, _wood(), lathe([(.72, 0), (.6, .05)], 8, "tar"))


def tusks():
    """The tusks of a large animal around the fire."""
    teeth = [tube([on_circle(.95, angle), on_circle(1.02, angle, .8), on_circle(.55, angle, 1.6)], [.13, .1, .01], 5,
                  "bone", up=(0, .1, 1)) for angle in (30, 102, 174, 246, 318)]
    return join(teeth, _wood(), lathe([(.85, 0), (.7, .07)], 9, "rock_dark"))


def ring_of_stones():
    stones = [box(.3, uniform(.7, 1.1), .2, "stone_dark", taper=.7, cut=.04).put(*on_circle(.95, i * 60), 90 - i * 60)
              for i in range(6)]
    return join(stones, _wood(), lathe([(.8, 0), (.7, .05)], 9, "moss"))


def brazier():
    """An iron bowl with a bronze rim."""
    bowl = lathe([(.5, 0), (.42, .12), (.72, .3), (.78, .42), (.68, .42), (.5, .2)], 10, "iron", surface=METAL)
    return join(bowl, lathe([(.8, .38), (.82, .46), (.74, .47)], 10, "gold", surface=METAL), _wood())


# ---- Instead of clay jars, or of a rack with fish

def glazed(red, green, blue):
    return lambda: jar().tint((red, green, blue))


def bell():
    """A bell that calls people to prayer or to arms."""
    posts = [beam((side * .75, 0, 0), (side * .62, 2.3, 0), .16, paint="wood_dark") for side in SIDES]
    return join(posts, beam((-.9, 2.3, 0), (.9, 2.3, 0), .18, paint="wood"),
                lathe([(.42, 1.25), (.33, 1.5), (.24, 1.9), (.08, 2.05), (.05, 2.25)], 9, "gold", surface=METAL),
                [rock(.6, .34, .5, 8, "stone_dark", "moss").move(side * .76) for side in SIDES])
