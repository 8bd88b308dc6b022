"""Creates the shores where crews land in the arenas, and their surroundings. These things don't block characters,
so only flat ones and reeds are placed where characters can walk."""
import dataclasses

import numpy as np

from kit.mesh import join
from kit.rng import choice, uniform
from kit.shapes import beam, box, lathe, rock
from places import plants, props
from places.houses import pier
from places.props import SIDES, worn
from places.regions import abbey_ruin, round_tower
from places.ships import Ship, boat


def _without_undersides(*parts):
    """Removes the undersides and edges of flat things, which are hardly visible."""
    mesh = join(parts)
    return mesh.select(mesh.face_normals()[:, 1] > .5)


# ---- Things on beaches and in shallow water

def pebble(low="B5A88E", top="CDBF9F"):
    return rock(uniform(.2, .45), uniform(.05, .11), uniform(.2, .4), 6, low, top)


def shore_stone():
    return rock(uniform(1.4, 2.4), uniform(.8, 1.6), uniform(1.2, 2), 14, top=choice(("moss", "rock_light")))


def slate():
    """A thin stone that the tide has washed up."""
    return rock(uniform(.4, .9), uniform(.05, .1), uniform(.3, .6), 6, "6B6E7C", "8B8D9C")


def floe():
    """An ice floe."""
    sheet = lathe([(1., -.2), (1., .12)], 6, "snow", phase=uniform(0, 1)).vary(.05)
    return _without_undersides(sheet).scale(uniform(1.5, 3.), 1, uniform(1.2, 2.4))


def reeds():
    return plants.grass(choice(("grass_dry", "grass", "moss")), uniform(1., 1.7), 6)


# ---- Things outside the field

def rowing_boat():
    return boat(Ship(5., .9))


def merchantman():
    """A merchant ship with its cargo."""
    ship = Ship(12., 2.1)
    wares = [props.barrel().move(x, .5, z) for x, z in ((-.6, 2.4), (.3, 2.7))]
    return join(ship.whole(head=False, hull=boat(ship), stripe=choice(("clan", "birch", "oak"))),
                box(3., .1, 7., "wood", low=.45), wares).move(y=-.4)


def landing():
    """A landing place with fishing boats."""
    return join(pier(12).move(y=-.45), rowing_boat().put(2.6, -.25, -6, 8), rowing_boat().put(-2.5, -.25, -8.5, 186))


def skerry():
    """A rock in the sea, with a light for ships at night."""
    return join(round_tower(9).move(y=3), rock(13, 5, 10, 18, "stone_dark", "moss").move(y=-1.2),
                props.lump(.5, "fire_foot", 8).glowing().move(0, 12.4, 2))


def spires(height=15.):
    """Spikes of ice in the sea."""
    return join([lathe([(tall * .16, -2), (tall * .12, tall * .5), (.05, tall)], 5, "7FB4D2").vary(.06)
                 .rotate("x", lean).rotate("y", yaw).move(x, 0, z) for tall, lean, yaw, x, z in (
                     (height, 4, 0, 0, 0), (height * .7, 9, 80, 2.6, 1), (height * .55, 12, 200, -2.8, .6),
                     (height * .4, 14, 320, -.6, 3.4), (height * .45, 10, 130, 4.6, -1.4))])


def bridge(arches=4, span=10., height=6.5):
    """A bridge over a wide river, along z."""
    parts = []
    for i in range(arches + 1):
        parts.append(box(4.4, height + 2, 2.2, worn("stone", .95, 1.05), low=-2, cut=.2).move(z=i * span))
    for i in range(arches):
        middle = (i + .5) * span
        curve = [(middle + span * .42 * np.cos(angle), height * (.35 + .55 * np.sin(angle)))
                 for angle in np.linspace(0, np.pi, 7)]
        parts += [beam((0, y0, z0), (0, y1, z1), 3.8, .9, worn("stone_dark", 1., 1.1))
                  for (z0, y0), (z1, y1) in zip(curve, curve[1:])]
    length = arches * span
    parts += [box(4.2, 1.1, length + 3, "stone", low=height).move(z=length / 2)]
    parts += [box(.5, .9, length + 3, "stone_dark", low=height + 1.1).move(side * 1.9, 0, length / 2) for side in SIDES]
    return join(parts).shade(-1, height, .8, 1.06)


# ---- Pavements

def flagstones(width):
    """Flagstones for one metre of a road. Their tops are 4 cm above the ground: higher than marks on the ground, and
    lower than the rings around characters."""
    return _without_undersides([box(width * fraction, .12, uniform(.78, .95), worn("stone", .86, 1.1), low=-.08)
                                .move((fraction - 1) * width / 2 * side) for fraction, side in ((.54, 1), (.42, -1))])


@dataclasses.dataclass
class Coast:
    sand: float = 1.62                # the maximum height of sand
    cliffs: tuple = (3.3, 4.3, 3.2)   # the width and height of a step, and how many steps high they are
    ends: float = 99.                 # metres of land around the field, before the open sea
    boulder: tuple = ("rock", "grass_dark", 1.)   # at the foot of the cliffs: paint, top paint, relative height
    # Arguments for `mountains` in land.py.
    mountains: dict = dataclasses.field(default_factory=dict)
    # Things on the beach and in the water, their number, and their minimum and maximum distance from the shore in
    # metres: negative in the water, where the field ends at -2.5. The last number is the lowest height at which they
    # are placed. It keeps ice floes at the surface.
    strewn: tuple = ((shore_stone, 30, -8, -4, -9), (pebble, 130, .4, 11.6, -9))
    afloat: tuple = ()                # thing, x, z and rotation as in layout files; at the water's height
    is_paved: bool = False            # whether its roads are paved


COASTS = dict(
    breendalen=Coast(afloat=((landing, 0, -23.4, 0),)),
    lindisfarne=Coast(  # low, with the open sea on all sides
        sand=2.9, cliffs=(5., 1.2, 2.2), ends=17, boulder=("stone_dark", "moss", .4),
        mountains=dict(count=7, low=9, high=16), strewn=((shore_stone, 30, -8, -4, -9), (slate, 110, -1, 10, -9)),
        is_paved=True, afloat=tuple((part, side * x, z, yaw) for side in SIDES for part, x, z, yaw in (
            (skerry, 66, -40, 0), (lambda: abbey_ruin().scale(1.8), 59, -16, 90)))),
    trollheim=Coast(
        sand=.6, cliffs=(3.3, 5.2, 3.2), boulder=("ice", "snow", 1.), mountains=dict(low=90, high=170),
        strewn=((floe, 60, -24, -10, .03),),
        afloat=((spires, 60, -33, 0), (spires, -60, -33, 180), (lambda: props.ribs(14, 6), 0, -37, 60))),
    nemeton=Coast(
        sand=.3, cliffs=(4.5, 2.2, 3.2), boulder=("stone_dark", "moss", .8), mountains=dict(low=24, high=40),
        strewn=((shore_stone, 20, -8, -4, -9), (reeds, 160, -5, .6, -9)),
        afloat=tuple((lambda: props.menhir(5), side * 3.4, z, z * 20) for side in SIDES for z in (-28, -34, -40))),
    paris=Coast(  # a harbour
        sand=.9, cliffs=(3.3, 2.6, 2.2), mountains=dict(low=14, high=30), boulder=("stone", "stone", .8),
        strewn=(), is_paved=True, afloat=((bridge, 60, -50, 0), (bridge, -60, -50, 0), *(
            (build, side * x, z, side * yaw) for side in SIDES for build, x, z, yaw in (
                (merchantman, 13.5, -21.8, 88), (merchantman, 38.5, -22, 272), (merchantman, 30, -36, 235),
                (rowing_boat, 25.5, -20.6, 95), (rowing_boat, 3.2, -20.6, 84))))))
