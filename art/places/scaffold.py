"""Creates the scaffold at a building of the village during its upgrade."""
from kit.mesh import join
from kit.shapes import beam, box
from places.buildings import by_level
from places.props import SIDES, logs, worn

WIDTH, DEPTH, DECKS = 6., 1.2, (2.1, 4.)


def scaffold():
    """A scaffold for a wall behind it. It faces +z, and its feet reach into the ground or the water."""
    half, top = WIDTH / 2, DECKS[1] + 1.5
    poles = [beam((x, -1.5, z), (x, top, z), .17, paint="wood_light") for x in (-half, -1, 1, half) for z in (0, DEPTH)]
    rails = [beam((-half - .5, height, z), (half + .5, height, z), .13, paint="wood_light")
             for deck in DECKS for height, z in ((deck - .1, 0), (deck - .1, DEPTH), (deck + .95, DEPTH))]
    boards = [box(WIDTH + .5, .09, .36, worn("birch" if row == 1 else "straw", .9, 1.05))
              .move(.12 * (row - 1), deck, .2 + row * .4) for deck in DECKS for row in range(3)]
    braces = [beam((side * half, .1, DEPTH + .1), (side, DECKS[0], DEPTH + .1), .1, paint="wood") for side in SIDES]
    ladder = [beam((x, 0, DEPTH + 1.), (x, DECKS[0] + .7, DEPTH), .09, paint="wood") for x in (.2, .8)] + \
        [beam((.2, height, DEPTH + 1 - height * .36), (.8, height, DEPTH + 1 - height * .36), .06, paint="wood")
         for height in (.4, .9, 1.4, 1.9)]
    hoist = [beam((-1, top, .6), (-2.4, top + .5, 2.2), .14, paint="wood"),
             beam((-2.4, top + .5, 2.2), (-2.4, 2.6, 2.2), .04, paint="linen"),
             beam((-3.3, 2.5, 2.2), (-1.5, 2.5, 2.2), .3, paint="wood_light")]
    return join(poles, rails, boards, braces, ladder, hoist, logs(2).scale(.8).move(half + 1.2, 0, DEPTH))


# The scaffold's x, z and direction at each level, and the factors for its width and height.
SCAFFOLDS = dict(
    great_hall=lambda level: (0, by_level(level, 5.7, 7.3), 0, by_level(level, 1.15, 1.5), by_level(level, 1., 1.3)),
    smithy=lambda level: (0, by_level(level, 3.2, 4.3), 0, by_level(level, .85, 1.05), 1.),
    shrine=lambda level: (0, -2.4, 0, .7, 1.) if level < 4 else (0, 2.6, 0, .75, 1.),
    videzevud=lambda level: (0, -1.7, 0, .6, by_level(level, 1., 1.3)),
    drakkar=lambda level: (by_level(level, 1.7, 2.2), 0, 90, 1., .6),
    knorr=lambda level: (-by_level(level, 2.2, 2.8), 0, -90, 1., .6))
