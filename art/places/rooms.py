"""Creates the rooms of the village's buildings, open to the camera at +z."""
import dataclasses

import numpy as np

from kit.colours import toned
from kit.mesh import Mesh, join
from kit.rng import uniform
from kit.shapes import beam, board, box, lathe
from places.buildings import unfinished_hull
from places.props import (SIDES, anvil, banner, barrel, chimney, crate, dragon, flame, forge, hearth, hearth_fire, idol,
                          logs, on_circle, rune_stone, shield, torch_stand, treasure, worn)
from places.ships import Ship


@dataclasses.dataclass
class Room:
    """`fires` are the lights. `slots` are the x, z and direction of people."""
    mesh: Mesh
    fires: tuple  # x, y, z, range, strength
    slots: dict
    loose: dict = dataclasses.field(default_factory=dict)  # meshes that the game shows and hides


def _joints(length, stone, row):
    """Returns the ends of the stones in a row, whose joints never match those of the next row."""
    edges = np.linspace(-length / 2, length / 2, round(length / stone) + 1)
    return np.r_[edges[0], (edges[1:] + edges[:-1]) / 2, edges[-1]] if row % 2 else edges


def _masonry(length, height, course=.52):
    """A wall of cut stones along x."""
    stones, rows = [], round(height / course)
    for row in range(rows):
        edges = _joints(length, 1.05, row)
        stones += [box(right - left - .03, height / rows - .03, uniform(.22, .32), worn("rock", .82, 1.1),
                       low=row * height / rows).move((left + right) / 2) for left, right in zip(edges, edges[1:])]
    return join(stones).shade(0, height, .75, 1.05)


def _flagstones(width, length):
    stones, rows = [], round(length / 1.1)
    for row in range(rows):
        edges = _joints(width, 1.25, row)
        stones += [box(right - left - .04, .14, length / rows - .04, worn("rock_light", .62, .78), low=-.14)
                   .move((left + right) / 2, 0, length / rows * (row + .5) - length / 2)
                   for left, right in zip(edges, edges[1:])]
    return stones


def hall(width=11., length=9., height=3.4, is_stone=False):
    """A floor, three walls, posts and beams. The gable is made of boards even if the floor and walls are stone."""
    low = height if is_stone else 0
    back = [box(width / 18 * .96, height + 2.6 * (1 - abs(i - 8.5) / 10) - low, .2, worn("wood", high=1.1), low=low)
            .shade(0, height, .75, 1.05).move(width / 18 * (i + .5) - width / 2, 0, -length / 2) for i in range(18)]
    if is_stone:
        floor = _flagstones(width, length + .4)
        walls = [_masonry(width, height).move(z=-length / 2)] + \
            [_masonry(length, height).rotate("y", 90).move(side * width / 2) for side in SIDES]
    else:
        floor = [box(width / 11 * .97, .14, length + .4, toned("wood_light", uniform(.72, .86)))
                 .move(width / 11 * (i + .5) - width / 2, -.14) for i in range(11)]
        walls = [box(.2, height, length / 14 * .96, worn("wood", high=1.1)).shade(0, height, .75, 1.05)
                 .move(side * width / 2, 0, length / 14 * (i + .5) - length / 2) for side in SIDES for i in range(14)]
    frame = []
    for z in (-length / 2 + .35, -.2, length / 2 - .4):
        frame += [box(.46, height + .2, .46, "wood_dark", cut=.07).move(side * (width / 2 - .35), 0, z)
                  for side in SIDES]
        frame += [beam((side * (width / 2 - .2), height, z), (side * .2, height + 2.5, z), .3, paint="wood_dark")
                  for side in SIDES]
        if z < 0:
            frame.append(beam((-width / 2 + .3, height + .1, z), (width / 2 - .3, height + .1, z), .3, .34, "wood"))
    return join(floor, back, walls, frame)


def table(length=4.6):
    """A table with food and drinks."""
    cups = [lathe([(.1, .97), (.13, 1.2), (.11, 1.2)], 7, "gold").move(uniform(-.25, .25), 0, z)
            for z in (-1.6, -.2, 1.3)]
    plates = [lathe([(.26, .97), (.3, 1.05)], 9, "wall_dark").move(z=z) for z in (-.9, .6)]
    return join(box(.9, .12, length, "wood_light").move(y=.85),
                [box(.7, .85, .16, "wood_dark").move(z=z) for z in (-1.8, 1.8)],
                [box(.5, .1, length, "wood").move(side * .85, .48) for side in SIDES], cups, plates)


def high_seat():
    return join(box(2, .5, 1.3, "wood_dark", cut=.06), box(1.5, .6, .9, "wood", low=.5),
                box(1.2, .1, .8, "rowan", low=1.1),
                box(1.7, 2.3, .22, "wood_light", low=.5, taper=.85).move(z=-.45),
                [dragon("gold", .55).move(side * .8, 2.9, -.4) for side in SIDES])


def shelf(width=2.4):
    jars = [lathe([(.10, 0), (.15, .12), (.13, .26), (.07, .32), (.09, .38)], 7,
                  worn(("rowan", "wall", "slate")[i % 3], .8))
            .move((i - 2.5) * width / 6.5, y) for y in (.95, 1.75) for i in range(6)]
    return join([box(width, .08, .42, "wood_light").move(y=y) for y in (.86, 1.66)], jars,
                [box(.1, 2., .42, "wood_dark").move(side * width / 2) for side in SIDES])


def workbench():
    tools = [beam((x, 1.02, -.2), (x + .1, 1.02, .25), .05, paint="wood") for x in (-.8, -.4, .1)]
    return join(box(2.6, .14, .9, "wood_light").move(y=.9),
                [box(.14, .9, .8, "wood_dark").move(side * 1.1) for side in SIDES],
                tools, box(.3, .12, .14, "iron").move(.6, 1.04))


def great_hall():
    shields = [shield(paint, "white", .46).rotate("x", 90).move(x, y, -4.25) for paint, x, y in
               (("rowan", -1.9, 2.2), ("team", 1.9, 2.2), ("gold", 0, 4.4))]
    rugs = [box(width, .03 + i * .005, 3.4, paint).move(z=-1.6)
            for i, (width, paint) in enumerate(((1.8, "rowan"), (1.5, "8A2A22")))]
    mesh = join(hall(), high_seat().move(z=-3.4), [table().move(side * 3.1, 0, .6) for side in SIDES], rugs, shields,
                join(hearth(kettle=False), hearth_fire()).move(z=.9),  # a kettle would cover the chieftain's face
                [banner(height=4.1).move(side * 3.4, .1, -4.15) for side in SIDES],
                [torch_stand(2.1).move(side * 4.5, 0, -3.4) for side in SIDES], barrel().move(4.4, 0, 3.4),
                crate().move(-4.5, 0, 3.4))
    # The hevding (the chieftain) and Brynhildr have the same place, because only one of them is here at a time.
    return Room(mesh, ((0, 1.6, 1.2, 8.5, .9), (-4.5, 2.6, -3.2, 5, .6), (4.5, 2.6, -3.2, 5, .6)),
                dict(hevding=(0, -2.6, 0), brynhildr=(0, -2.6, 0), skald=(1.6, -2.2, -15), hero_1=(-1.6, -2.2, 25),
                     hero_2=(-1.7, 1.6, 70),
                     hero_3=(1.8, 1.8, -70), hero_4=(-3.9, 2.9, 60), hero_5=(3.9, 2.9, -60)))


def axe():
    """An axe on a wall, with a broad blade and a short handle."""
    blade = [(-.1, -.09), (.08, -.1), (.34, -.3), (.42, 0), (.34, .3), (.08, .1), (-.1, .09)]
    return join(board(blade, .08, "steel", .025, "white").move(y=.42),
                beam((0, -.32, 0), (0, .6, 0), .08, paint="wood_light"))


def smithy():
    tools = [box(3.3, .16, .08, "wood_dark").move(2.2, 2.2, -3.56),
             [axe().move(1 + i * .8, 1.95, -3.5) for i in range(4)]]
    mesh = join(hall(10, 7.5, 3.2, is_stone=True), forge().scale(1.3).move(-2.2, 0, -2.4),
                chimney(4.6, 1.6).move(-2.2, 1.4, -3.2), tools,
                [anvil().scale(1.15).rotate("y", 80).move(x, 0, z)
                 for x, z in ((-.2, -.8), (2.2, -1.2), (-2.8, .6), (.9, 1.4))],
                workbench().move(3.2, 0, .6), barrel().move(4.2, 0, -2.6),
                shelf(1.9).move(-3.9, 0, -3.3), logs(3).rotate("y", 90).move(-4.2, 0, 1.8),
                shield("rowan", "white").move(3.2, 1.08, .6), crate(.8).move(4, 0, 2.6),
                flame(.8, .42).move(-2.2, 1.32, -2.2))
    return Room(mesh, ((-2.2, 2.2, -1.2, 10, 2.7), (.2, 1.7, .2, 5, 1.6)),
                dict(smith_1=(-.2, -1.6, 0), smith_2=(2.2, -2., 0), smith_3=(-2.8, -.2, 0), smith_4=(.9, .6, 0)))


def rune_table(is_lit):
    """A stone slab with runes that glow while somebody works there."""
    signs = [beam((x, 1.12, z), (x + dx, 1.12, z + .2), .05, .03, "rune" if is_lit else "rock_dark")
             for x, z, dx in ((-.34, -.2, .1), (-.1, .02, -.1), (.16, -.18, .1), (.34, .04, 0), (-.3, .12, .12))]
    signs = join(signs)
    return join(box(.7, .8, .5, "rock", taper=.9, cut=.06), box(1.15, .26, .8, "rock_light", low=.84, cut=.05),
                signs.glowing() if is_lit else signs)


def shrine():
    candles = [lathe([(.07, 0), (.06, .3)], 6, "white").move(*on_circle(1.9, degrees, .2))
               for degrees in range(20, 340, 40)]
    lights = join([lathe([(.03, 0), (.045, .05), (.005, .16)], 5, "fire").move(*on_circle(1.9, degrees, .5))
                   for degrees in range(20, 340, 40)]).glowing()
    stones = [rune_stone(uniform(1.8, 2.3)).rotate("y", yaw).move(x, 0, z) for x, z, yaw in
              ((-3.6, -2.4, 35), (3.6, -2.4, -35), (-4.1, .4, 60), (4.1, .4, -60))]
    mesh = join(hall(11, 8.5, 3.6, is_stone=True), lathe([(2.3, 0), (2.2, .2)], 14, "rock_light").vary(.05),
                idol(3.4, "wood", "gold").move(0, .2, -1.4),
                candles, lights, stones, join(hearth(kettle=False), hearth_fire()).scale(.7).move(0, .2, 1.),
                [banner("clan", 4).move(side * 2.4, .1, -3.9) for side in SIDES])
    return Room(mesh, ((0, 1.2, 1, 6, .9), (-3, 2, -2, 5, .35), (3, 2, -2, 5, .35)), dict(shaman=(1.4, .9, -40)),
                {("table_lit_" if is_lit else "table_") + str(i): rune_table(is_lit).rotate("y", yaw).move(x, 0, z)
                 for i, (x, z, yaw) in enumerate(((-2.7, .6, 50), (-3.1, 2.4, 70), (3., 1.9, -65)))
                 for is_lit in (False, True)})


def clan_hall():
    shields = [shield("clan", "white", .42).rotate("x", 90).move(x, y, -4.25)
               for x, y in ((-2.9, 2.3), (-1.8, 2.3), (1.8, 2.3), (2.9, 2.3), (0, 4.5))]
    mesh = join(hall(), table(5.2).rotate("y", 90).move(0, 0, -.8), shields, high_seat().scale(.85).move(z=-3.5),
                [banner("clan", 4.3).move(side * 4.3, .1, -3.9) for side in SIDES], treasure().move(-4, 0, 2.4),
                shelf().rotate("y", -90).move(4.9, 0, 2.6),
                [torch_stand(2.1).move(side * 4.6, 0, .4) for side in SIDES],
                join(hearth(), hearth_fire()).scale(.8).move(0, 0, 2.6))
    return Room(mesh, ((0, 1.4, 2.6, 9, 1.1), (-4.6, 2.6, .4, 8, .9), (4.6, 2.6, .4, 8, .9)),
                {f"guest_{i + 1}": (x, z, yaw) for i, (x, z, yaw) in
                 enumerate(((-2, -1.9, 0), (0, -1.9, 0), (2, -1.9, 0), (-1, .4, 180), (1.4, .4, 180),
                            (-3.6, 1.6, 60)))})


def shipyard():
    hull = unfinished_hull(Ship(8., 1.3), 2).rotate("y", 90).move(0, .6, -1.6)
    mesh = join(hall(12, 9, 3.8), hull, workbench().move(-3.6, 0, 2.2), logs(4).move(3.8, 0, 2.4),
                [box(.3, .55, 2.4, "wood_dark").move(x, 0, -1.6) for x in (-2.4, 0, 2.4)],
                torch_stand(2.1).move(5.2, 0, -3.4), barrel().move(5, 0, -1.9),
                shelf(2.2).rotate("y", 90).move(-5.5, 0, -.2), torch_stand(2.1).move(-5.2, 0, 1.6),
                [board([(0, 0), (2.2, 0), (2.1, .18), (.1, .18)], .06,
                       worn("wood_light")).move(-5.2, 1.2 + i * .34, -4.3) for i in range(5)])
    return Room(mesh, ((0, 3, 1, 11, .8), (5.2, 2.4, -3.4, 8, 1.), (-5.2, 2.4, 1.6, 8, .8)),
                dict(shipman_1=(-3.6, 1.2, 0), shipman_2=(1.6, .4, 180)))


ROOMS = dict(great_hall=great_hall, smithy=smithy, shrine=shrine, clan_hall=clan_hall, shipyard=shipyard)
