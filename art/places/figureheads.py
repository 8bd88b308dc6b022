"""Creates the carved heads for the bows of longships."""
import numpy as np

from kit.colours import toned
from kit.mesh import join
from kit.shapes import beam, board, lathe, tube
from places.props import SIDES, dragon

# ---- Outlines from the side, with the snout on the right. All of them have the same neck.

NECK = [(-.34, -.55), (.04, -.6)]
BEAR = [(.12, -.26), (.36, -.2), (.6, -.24), (.64, -.08), (.44, 0), (.48, .06), (.7, .06), (.78, .2), (.68, .34),
        (.44, .38), (.32, .58), (.08, .7), (-.22, .66), (-.44, .42), (-.52, .1), (-.44, -.28)]
WOLF = [(.12, -.24), (.32, -.12), (.68, -.2), (.72, -.08), (.42, .04), (.46, .09), (.86, .06), (.94, .18), (.82, .28),
        (.46, .36), (.3, .52), (0, .56), (-.3, .46), (-.64, .38), (-.48, .18), (-.72, .04), (-.5, -.08), (-.64, -.28),
        (-.4, -.3)]
RAVEN = [(.08, -.26), (.24, -.02), (.36, .12), (.4, .34), (.24, .52), (0, .6), (-.24, .54), (-.56, .5), (-.44, .26),
         (-.64, .14), (-.46, -.04), (-.6, -.26), (-.4, -.32)]
STAG = [(.08, -.24), (.26, -.04), (.66, -.12), (.8, -.04), (.8, .1), (.48, .28), (.28, .46), (.04, .52), (-.2, .44),
        (-.34, .16), (-.42, -.26)]
TURTLE = [(.1, -.3), (.34, -.2), (.64, -.16), (.78, .02), (.72, .2), (.5, .36), (.2, .42), (-.06, .34), (-.24, .1),
          (-.38, -.26)]
BOAR = [(.12, -.3), (.38, -.26), (.74, -.2), (.84, -.14), (.84, .16), (.72, .18), (.4, .36), (.2, .56), (.04, .6),
        (-.02, .82), (-.16, .6), (-.26, .76), (-.36, .5), (-.52, .58), (-.5, .24), (-.66, .2), (-.5, -.04), (-.46, -.3)]


def _collar(width, front=.07):
    return board([(-.42, -.5), (front, -.52), (front, -.42), (-.42, -.4)], width, "gold")


def _eyes(paint, x, y, away, angle=90):
    return [lathe([(.085, 0), (.05, .05)], 6, "rowan" if paint == "gold" else "gold").rotate("x", side * angle)
            .move(x, y, side * away) for side in SIDES]


def _head(outline, paint, eye, thick, narrow, brow=.14):
    """`narrow` is the relative width at the snout."""
    x, y = eye
    brows = [beam((x - .2, y + brow, side * thick / 2), (x + .16, y + brow / 2, side * thick / 2), .07, .08,
                  toned(paint, .72)) for side in SIDES]
    return join(board(NECK + outline, thick, paint, bevel=.08)
                .deform(lambda points: points * np.where(points[:, :1] > .34, (1, 1, narrow), 1)),
                _eyes(paint, x, y, thick / 2), brows, _collar(thick + .08))


def _ears(outline, paint, away=.17):
    return [board(outline, .08, paint, bevel=.02).move(z=side * away) for side in SIDES]


def bear(paint, trim):
    ears = [lathe([(.13, -.05), (.15, 0), (.1, .07)], 7, trim).rotate("z", -90).move(-.06, .72, side * .2)
            for side in SIDES]
    nose = lathe([(.09, 0), (.06, .07)], 6, "ink").rotate("z", -90).move(.72, .26, 0)
    return join(_head(BEAR, paint, (.3, .34), .5, .7), ears, nose)


def wolf(paint, trim):
    teeth = [board([(0, 0), (.04, -.13), (.08, 0)], .05, "white").move(x, .07, side * .1)
             for x in (.6, .76) for side in SIDES]
    return join(_head(WOLF, paint, (.28, .29), .36, .66), teeth, _ears([(-.26, .42), (.08, .48), (-.16, 1.02)], trim))


def raven(paint, trim):
    beak = [(.3, .02), (.62, 0), (1.14, -.14), (.92, .14), (.6, .32), (.34, .38)]
    return join(_head(RAVEN, paint, (.16, .3), .38, .9, .1), board(beak, .2, trim, bevel=.06))


def stag(paint, trim):
    branches = (((-.04, .5, .1), (-.2, .8, .3), (-.16, 1.15, .5), (.04, 1.5, .52)),
                ((-.12, .66, .2), (.12, .86, .3), (.22, 1.06, .34)),
                ((-.18, 1.08, .46), (-.42, 1.3, .6), (-.44, 1.5, .6)))
    antlers = [tube([(x, y, side * z) for x, y, z in branch], np.linspace(.06, .02, len(branch)), 5, "bone",
                    up=(1, 0, 0)) for branch in branches for side in SIDES]
    return join(_head(STAG, paint, (.24, .26), .32, .7), antlers,
                _ears([(-.1, .34), (.02, .44), (-.46, .56)], trim, .22))


def turtle(paint, trim):
    """A turtle that looks out of its shell."""
    rings = [(.6, .02), (.58, .16), (.34, .4), (0, .48)]
    shell = lathe(rings, 8, trim, bands=[toned(trim, .6), trim, toned(trim, 1.25)], vary=.12)
    (_, _), (wide, low), (slim, high), _ = rings
    seams = [beam((wide, low, 0), (slim, high, 0), .07, .05, toned(trim, .55)).rotate("y", 22.5 + 45 * i)
             for i in range(8)]
    return join(_head(TURTLE, paint, (.42, .18), .44, .8, .1), join(shell, seams).rotate("z", 54).move(-.22, .06, 0))


def owl(paint, trim):
    """An owl that looks straight ahead with a frown."""
    eyes = [join(lathe([(.25, -.02), (.24, .05), (.1, .03)], 8, toned(paint, 1.25)),
                 lathe([(.11, 0), (.1, .07)], 8, "rowan"), lathe([(.055, 0), (.05, .1)], 6, "ink"))
            .rotate("z", -90).rotate("y", -side * 16).move(.3, .22, side * .2) for side in SIDES]
    brows = [board([(-.06, -.02), (.1, -.08), (.12, .06), (-.5, .56), (-.3, .2)], .16, trim, bevel=.04)
             .rotate("y", -side * 58).move(.36, .36, side * .06) for side in SIDES]
    feathers = [board([(-.13, .14), (.13, .14), (.1, -.06), (0, -.16), (-.1, -.06)], .08, trim, bevel=.02)
                .rotate("y", 90).rotate("z", 14).move(.25 - .05 * row, -.12 - .16 * row, .13 * column)
                for row, columns in enumerate(((-2, 0, 2), (-1, 1))) for column in columns]
    body = lathe([(.28, -.6), (.3, -.3), (.46, 0), (.5, .3), (.4, .54), (.16, .64)], 8, paint, vary=.1)
    return join(body.scale(.8, 1, 1).move(-.06), eyes, brows, feathers, _collar(.66, .2),
                lathe([(.1, 0), (.07, .14), (0, .3)], 4, "gold").rotate("z", -130).move(.34, .16, 0))


def boar(paint, trim):
    tusks = [tube([(.56, -.12, side * .16), (.72, 0, side * .3), (.74, .3, side * .34)], [.07, .06, .015], 5, "bone",
                  up=(1, 0, 0)) for side in SIDES]
    snout = lathe([(.2, 0), (.2, .06)], 8, trim).rotate("z", -90).move(.82, 0, 0)
    return join(_head(BOAR, paint, (.3, .26), .46, .72), tusks, snout,
                _ears([(-.1, .42), (.12, .48), (-.2, .82)], trim, .24))


def serpent(paint, trim):
    """A serpent that is about to strike."""
    path = [(-.16, -.6, 0), (-.2, -.3, 0), (-.24, .06, 0), (-.1, .4, 0), (.22, .5, 0), (.56, .38, 0), (.84, .26, 0)]
    neck = tube(path, [.2, .2, .36, .3, .24, .22, .08], 8, paint, flat=1.5,
                bands=[paint, trim, trim, paint, paint, paint])
    tongue = [beam((.8, .25, 0), (1.08, .2, side * .08), .03, paint="rowan") for side in SIDES]
    return join(neck, tongue, _eyes(paint, .4, .54, .24, 70), _collar(.5))


# For each bonus that a figurehead gives the crew: the creature, and its second colour, for example of the ears.
FIGUREHEADS = dict(default=None, health=(bear, "6B4128"), damage=(wolf, "6E7C88"), valor=(raven, "2E3842"),
                   perceptive=(owl, "6B5570"), speed=(stag, "E0A04A"), protection=(turtle, "5F7F4E"),
                   might=(boar, "C98270"), concentration=(serpent, "2F9C95"))


def figurehead(kind, level):
    """Creates a figurehead for a level of the ship's look: 1 is dark wood, 2 light wood, 3 gold. The default figurehead
    is a dragon, which has horns at the last level."""
    paint, size = ("wood", "wood_light", "gold")[level - 1], 1.05 + .08 * level
    if FIGUREHEADS[kind]:
        carve, trim = FIGUREHEADS[kind]
        return carve(paint, trim).rotate("y", -90).scale(size)
    horns = [tube([(side * .14, .55, -.1), (side * .42, .8, -.3), (side * .5, 1.15, -.2)], [.1, .06, .015], 5, "bone")
             for side in SIDES] if level == 3 else None
    return join(dragon(paint, size), horns)
