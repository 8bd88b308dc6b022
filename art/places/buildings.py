"""Creates the buildings of the players' village, from level 1 to 10. The first levels have turf, straw and raw logs.
Later ones have shingles, slate on a base of stone, second and third roofs, banners, and finally gold. Each building
keeps a silhouette that is recognisable from afar. Doors face +z."""
import dataclasses

import numpy as np

from kit.colours import mix, toned
from kit.mesh import METAL, Mesh, join
from kit.shapes import beam, board, box, lathe, quads, tube
from places.figureheads import figurehead
from places.houses import House, Roof, stepped_cap
from places.props import (SIDES, anvil, banner, barrel, chimney, crate, dragon, flame, forge, hearth, hearth_fire, idol,
                          logs, on_circle, post, rune_stone, sack, shield, smoke, torch_stand, treasure, worn)
from places.ships import Ship, ship_look

LEVELS = range(1, 11)


@dataclasses.dataclass
class Building:
    """The mesh of a building, and the places where the game adds smoke and light."""
    mesh: Mesh
    smokes: tuple = ()  # x, y, z of each chimney
    fires: tuple = ()  # x, y, z, and the range of each light


def by_level(level, smallest, largest):
    """Interpolates a size by the level."""
    return smallest + (largest - smallest) * (level - 1) / (len(LEVELS) - 1)


GILDED = "gold", "birch"  # the colours of some roofs at the highest level


def roofing(level):
    """The material of roofs: turf, straw, shingles, and slate from level 4 on. It makes the first levels recognisable
    from afar."""
    roofs = ("8F9150", "6E7038"), ("straw", "straw_dark"), ("9C7A50", "7B5C3C"), ("slate", "slate_dark")
    return roofs[min(level, 4) - 1]


def carved(level):
    """The material of carved heads and finials."""
    return "wood_light" if level < 7 else "gold"


def board_wall(width, height, depth=.2, count=6, low=.86):
    """A wall of vertical boards along x, with its middle at z = 0."""
    return join([box(width / count * .97, height, depth, worn("wood", low)).move((i + .5) * width / count - width / 2)
                 for i in range(count)])


def plinth(width, length, height=.3):
    """A base of cut stones."""
    def row(count, long, deep):
        return join([box(long / count * .98, height, deep, worn("rock_light", .8, 1.02), taper=.97, cut=.05)
                     .move((i + .5) * long / count - long / 2) for i in range(count)])
    ends = [row(round(width / 1.2), width, 1.).move(z=side * (length / 2 - .5)) for side in SIDES]
    sides = [row(round(length / 1.2), length - 2, 1.).rotate("y", 90).move(side * (width / 2 - .5)) for side in SIDES]
    return join(ends, sides, box(width - 1.8, height * .9, length - 1.8, "path"))


def upper_storey(length, width, height, paint, at, wall=1.5, **roof):
    """A small roof with its own walls, which start at the height `at`."""
    cover = Roof(length, width, height, paint, **dict(overhang=.6, rows=5, rise=.3) | roof)
    sides = [board_wall(length * .94, wall, count=round(length * 1.2)).rotate("y", 90).move(side * width * .46)
             for side in SIDES]
    count = round(width * 1.5)
    gables = [box(width / count * .95, wall + height * (1 - abs(i + .5 - count / 2) / (count * .52)) * .85, .2,
                  worn("wood")).move((i + .5 - count / 2) * width / count, 0, end * length * .485)
              for i in range(count) for end in SIDES]
    return join(sides, gables, cover.mesh().move(y=wall - .1)).move(y=at)


def heads(paint, height, away, size=1.):
    """A dragon's head at each end of a ridge."""
    return [dragon(paint, size).rotate("y", 0 if end > 0 else 180).move(0, height, end * away) for end in SIDES]


def golden_ridge(roof, at):
    """Gold along the ridge and down the gables."""
    ridge = [[0, roof.at(along, 0)[1] + .18, along * (roof.length / 2 + roof.overhang + .16)]
             for along in np.linspace(-1, 1, 9)]
    edges = [tube(np.array([roof.at(end, down, .2, side) for down in (1.02, .75, .5, .25, 0)]) + [0, 0, end * .18],
                  .08, 4, "gold") for end in SIDES for side in SIDES]
    return join(tube(ridge, .19, 5, "gold", up=(1, 0, 0)), edges).move(y=at)


# ---- Houses

def great_hall(level):
    """Several roofs, high above the whole village. `level` depends on the village's level, not on the hall's own."""
    width, length = by_level(level, 6., 8.2), by_level(level, 10., 13.)
    walls, paint, base = 2.3 + .06 * level, roofing(level), .35 if level > 3 else 0
    lower = House(length, width, walls, 3.1, paint, rows=8, overhang=.55 + .03 * level, chimney=level < 5)
    front = length / 2
    parts = [lower.whole().move(y=base), [torch_stand().move(side * 2.3, 0, front + 1.9) for side in SIDES]]
    if level > 1:
        count = min(level + 1, 8)
        parts.append([shield(("team", "gold")[i % 2] if level > 3 else "rowan", "white", .46)
                      .rotate("z", -side * 90).move(side * (width / 2 + .3), base + 1.75, z) for side in SIDES
                      for i, z in enumerate(np.linspace(-front * .72, front * .72, count))])
    if level > 2:
        parts.append([post(2.2 + .12 * level, top=carved(level)).move(side * 1.7, 0, front + 1.8) for side in SIDES])
    if level > 3:
        parts.append(plinth(width + 2.2, length + 2.6))
    top = base + walls + 3.1
    if level < 5:
        parts.append(heads("wood_light", top + 1.2, front + .7, .8) if level > 2 else None)
        return Building(join(parts), [(0, top + .5, -1.3)], [(0, 2.4, front + 2, 7)])
    parts.append(upper_storey(9.2, 3.6, 2.7, paint, top - 1.9))
    second = top + 2.3
    if level > 5:
        parts.append([banner("team", 4.6).move(side * 3.6, 0, front + 1.5) for side in SIDES])
    if level > 7:
        parts.append(upper_storey(4.6, 1.9, 2.3, paint, second - 1.5, 1.3))
        second += 1.9
    if level > 8:  # a porch with its own roof on each side
        parts += [upper_storey(3.2, 2.4, 1.6, paint, base, 2.1).rotate("y", 90).move(side * (width / 2 + .3))
                  for side in SIDES]
    if level == 10:
        parts += [golden_ridge(lower.cover(), base + walls + .2),
                  [lathe([(.5, 0), (.42, .5), (.5, .62), (.3, .68)], 8, "gold", surface=METAL).move(side * 2.3, 0,
                                                                                                    front + 3.2)
                   for side in SIDES],
                  [banner("gold", 5).move(side * (width / 2 + 1), 0, -front * .5) for side in SIDES]]
    parts += [heads(carved(level), top + 2.5, 5.5, 1.15), heads(carved(level), top + .9, front + .9, .8)]
    return Building(join(parts), [(0, second + .2, -.8)], [(0, 2.4, front + 2, 7)])


def hall_wings(level):
    """A house, a tower and decorations on both sides of the great hall. They show the hall's own level."""
    paint, parts = roofing(level), []
    for i, side in enumerate(SIDES):
        coarse = dict(rows=4, shingle=.9)  # they are only seen from afar
        wing = upper_storey(5.4, 4., 2.7, paint, 0, 2.4, **coarse)
        tower = upper_storey(2.6, 2.6, 2.4, paint, 4., 2.2, **coarse)
        # The level from which each piece exists, and the piece.
        pieces = (2 + i, wing), (5 + i, tower), \
            (4, banner("team", 5.2).move(side * 1.1, 0, 4.4)), \
            (4, [shield("gold", "rowan", .6).rotate("x", 90).move(0, 3.1, 2.9)]), \
            (7, [torch_stand(2.4).move(x, 0, 4.) for x in (-1.5, .2)]), \
            (8, heads("gold", 10., 1.9, .9)), \
            (9, idol(4.4, "wood_dark", "gold").move(side * 3.6, 0, 3.4)), \
            (10, golden_ridge(Roof(5.4, 4., 2.7, paint, .6, 5, rise=.3), 2.3))
        parts += [join(piece).move(side * 6.4, 0, -.6) for least, piece in pieces if level >= least]
    return join(parts)


TEAL = "3E7C78", "2F625F"


def clan_hall(level):
    """Green, like everything about clans."""
    house = House(10, 6.6, 2.7, 3.3, TEAL, "clan", 8, emblem="clan", chimney=level < 4)
    parts = [house.whole(), [banner("clan", 5).move(side * 3.5, 0, 6.4) for side in SIDES],
             heads("gold", 6.9, 5.8), [post(2.6).move(side * 1.7, 0, 7.3) for side in SIDES]]
    if level > 3:
        parts += [plinth(8.6, 12.4), upper_storey(6, 2.8, 2.2, TEAL, 4.3),
                  [shield("clan", "white", .46).rotate("z", -side * 90).move(side * 3.6, 1.9, z) for side in SIDES
                   for z in (-3, -1, 1, 3)]]
    if level > 7:
        parts += [golden_ridge(house.cover(), 2.9), heads("gold", 8.8, 3.4, .8),
                  [banner("gold", 4.6).move(side * 5.4, 0, 4.4) for side in SIDES],
                  [torch_stand().move(side * 2.6, 0, 8) for side in SIDES]]
    return Building(join(parts), [(0, 6.8, -1.2)] if level < 4 else ())


AXE_SIGN = [(0, 0), (.22, -.14), (.25, .2), (0, .12)]
ANVIL_SIGN = [(-.5, 0), (.5, 0), (.3, .28), (.42, .5), (-.42, .5), (-.3, .28)]


def lean_to(length, paint, width=1.9, high=2.5):
    """A roof that leans on a wall, towards -x, and on two posts."""
    rows = [box(width / 3 * 1.25, .1, length, toned(mix(*paint, i / 2), 1.04 - .05 * i)).rotate("z", 24)
            .move(-(i + .5) * width / 3, high - .3 * i) for i in range(3)]
    return join(rows, [beam((-width, 0, z), (-width, high - .8, z), .2, paint="wood_dark")
                       for z in (-length * .42, length * .42)])


def furnace():
    """A glowing furnace in the yard."""
    body = lathe([(1., 0), (.9, .7), (.55, 1.7), (.6, 2.1), (.4, 2.1)], 7, "rock").vary(.07)
    return join(body, box(.62, .7, .2, "fire").glowing().move(0, .15, .86), flame(.95, .34).move(y=2.))


def smithy(level):
    """Open at the front. Each level looks different from the previous one, even from afar. Level 1 is a turf roof on
    posts. Later levels add walls and a chimney, a shed, a furnace, more roofs, and gold."""
    length, width, paint = by_level(level, 4.8, 7.2), by_level(level, 4.2, 5.6), roofing(level)
    back, front, right, high = -length / 2, length / 2, width / 2, 2.4 + .05 * level
    cover = Roof(length, width, 2.2 + .05 * level, paint, rows=6)
    tall, thick = 5. + level * .28, 1.5 if level < 9 else 2.3
    parts = [[box(.34, high, .34, "wood_dark", cut=.05).move(x, 0, z) for x in (-right, right)
              for z in (back, 0, front)],
             [beam((-right - .2, high, z), (right + .2, high, z), .24, paint="wood_dark") for z in (back, front)],
             cover.mesh().move(y=high + .05), forge().move(-.5, .1, back + 1.2), anvil().move(.7, .15, front - .6),
             box(width + .6, .16, length + .6, "rock_light" if level > 1 else "path", taper=.98)]
    smokes = [(right + .55, tall + .1, back / 2)] if level > 1 else [(-.5, high + 2.4, back + 1.2)]
    if level > 1:
        parts += [[box(.16, high - .2, .52, worn("wood" if level < 4 else "rock")).move(-right, .1, z)
                   for z in np.arange(back + .3, front, .55)],
                  [box(.52, high + 1.05 - abs(x) * .6, .16, worn("wood")).move(x, .1, back)
                   for x in np.arange(-right + .3, right, .55)],
                  chimney(tall, thick).move(right + .55, 0, back / 2), barrel().move(right - .4, .1, front + .9)]
        count = min(level, 6)  # goods for sale
        parts += [[beam((1.1 + i * .35, .1, front + 1.5), (1. + i * .35, 1.5, front + 1.2), .06, paint="wood")
                   for i in range(count)],
                  [board(AXE_SIGN, .05, "steel").move(1. + i * .35, 1.35, front + 1.2) for i in range(count)]]
    parts.append(logs(min(1 + (level + 1) // 2, 3)).rotate("y", 90).move(-right - 1.1))
    if level > 2:
        parts += [lean_to(length * .8, paint).move(-right - .1),
                  board(ANVIL_SIGN, .12, "iron" if level < 5 else "gold").scale(1.1).move(0, high + .65, front + .95)]
    if level > 3:  # a paved yard
        parts.append(box(width + 4.2, .1, length + 3.4, "rock_light", taper=.98).move(-.6, 0, .8))
    if level > 4:
        parts.append(furnace().move(-right - .9, .1, front + .9))
    if level > 5:
        parts.append(upper_storey(3., 1.9, 1.5, paint if level < 10 else GILDED, high + 1.6, 1.))
    if level > 6:  # a second chimney, and shade for customers
        smokes.append((-right - .5, tall - 1.2, back + .9))
        parts += [chimney(tall - 1.4, 1.2).move(-right - .5, 0, back + .9),
                  [box(width / 9, .05, 2., ("linen", "rowan")[i % 2]).rotate("x", 24)
                   .move((i - 4) * width / 9, high - .25, front + 1.1) for i in range(9)],
                  [beam((side * right, 0, front + 2), (side * right, high - .6, front + 2), .12, paint="wood_dark")
                   for side in SIDES],
                  heads("gold", high + 3.3, front + .8, .7)]
    if level > 7:
        parts.append([banner("rowan", 4.4).move(x, 0, front + .6) for x in (-right - 2.4, right + 1.2)])
    if level > 8:
        parts.append([lathe([(thick * .6 - .07 * i, tall * fraction), (thick * .59 - .07 * i, tall * fraction + .16)],
                            4, "gold", surface=METAL)
                      .move(right + .55, 0, back / 2) for i, fraction in enumerate((.45, .9))])
    if level == 10:
        parts.append(golden_ridge(cover, high + .05))
    return Building(join(parts), smokes, [(-.5, 1.7, back + 1.5, 8)])


# ---- Holy places

def floor(*wide, paint="rock_light"):
    """Round steps, from the bottom."""
    return [lathe([(radius, .2 * i), (radius - .1, .2 * i + .2)], 16, paint).vary(.05) for i, radius in enumerate(wide)]


def shrine(level):
    """Stones around an idol. From level 4 on, a tower stands in the middle."""
    stones = [rune_stone(1.6 + .06 * level).rotate("y", -90 - degrees).move(*on_circle(4.1 + .05 * level, degrees))
              for degrees in ((170, 225, 315, 10) if level < 2 else range(-45, 250, 49) if level < 4 else
                              (170, 215, 260, 305, 350, 10))]
    if level < 4:
        top = .2 * level - .1
        parts = [stones, (floor(2.8, paint="path"), floor(4.9), floor(4.9, 4.2))[level - 1],
                 idol(2.8 + .6 * level, carved="wood_light" if level < 3 else "gold").move(0, top, -.6),
                 join(hearth(kettle=False), hearth_fire()).scale(.8).move(0, top, 1.7 + .4 * (level > 2))]
        if level > 1:
            parts.append([idol(2.6, "wood_dark").rotate("y", -side * 30).move(side * 2.5, top, .4) for side in SIDES])
        if level > 2:
            parts.append([banner("clan", 4.8).rotate("y", side * 12).move(side * 3.6, .2, -1.4) for side in SIDES])
        return Building(join(parts), fires=[(0, 1.2, 1.9, 7)])
    roofs, slates = ((4.6, 2.4, 1.3), (3.4, 1.1, 1.1), (2.4, 1., 1.1), (1.6, .9, 2.2)), ("slate", "slate_dark")
    count = 1 if level < 5 else 2 if level < 6 else 3 if level < 8 else 4
    tower_roofs, tiers, low = [*roofs[:count - 1], (roofs[count - 1][0], roofs[count - 1][1], 2.4)], [], .4
    for i, (width, wall, cap) in enumerate(tower_roofs):
        tiers += [board_wall(width, wall + .4).move(0, low, width / 2).rotate("y", yaw) for yaw in (0, 90, 180, 270)]
        paint = roofing(3) if level < 5 else GILDED if level == 10 and i % 2 == 0 else slates
        tiers.append(stepped_cap(width, cap, 3, paint, .98).move(y=low + wall))
        if level > 6 and i < count - 1:
            tiers.append([dragon("gold", .7 - .08 * i).move(0, low + wall + .45, width * .66).rotate("y", yaw)
                          for yaw in (0, 90, 180, 270)])
        if level > 8:
            tiers.append(lathe([(width * 1.0, low + wall - .1), (width * .99, low + wall + .06)], 4, "gold"))
        low += wall + cap * (.62 if i < count - 1 else 1)
    parts = [floor(4.9, 4.2), tiers, stones, box(1.4, 2, .2, "clan").move(0, .45, 2.36),
             box(1.8, .25, .4, "gold").move(0, 2.5, 2.4),
             lathe([(.13, low - .3), (.02, low + 1)], 4, carved(level + 2))]
    if level > 4:
        parts.append([idol(2.2 + .08 * level, carved=carved(level)).move(side * 3, .3, 3) for side in SIDES])
    if level > 5:
        parts.append([torch_stand(1.4).move(side * (1.5 if level < 7 else .8), .4, 3.5) for side in SIDES])
    if level > 6:
        parts.append([rune_stone(3.1).rotate("y", -side * 12).move(side * 1.7, 0, 5.2) for side in SIDES])
    if level > 7:
        parts.append([banner("clan", 4.8).rotate("y", side * 20).move(side * 4.6, 0, 1.6) for side in SIDES])
    return Building(join(parts), fires=[(0, 2., 3.8, 7)])


def videzevud(level):
    """The base of the village's guardian, higher at later levels. The guardian itself is a separate part, since the
    game covers it with gold for players with a premium account."""
    steps = 1 + (level + 1) // 3
    base = [lathe([(1.9 + .28 * (steps - i - 1), .3 * i), (1.8 + .28 * (steps - i - 1), .3 * (i + 1))], 10,
                  "rock_light")
            .vary(.05) for i in range(steps)]
    top = .3 * steps
    parts = [base, lathe([(1.3, top), (1.2, top + .25)], 10, "rock").vary(.05)]
    if level > 2:
        parts.append([torch_stand(1.5).move(*on_circle(1.62, degrees, top))
                      for degrees in ((45, 135) if level < 5 else (45, 135, 225, 315))])
    if level > 3:
        parts.append([rune_stone(.9 + .05 * level).rotate("y", 90 - degrees).move(*on_circle(2.7 + .1 * level, degrees))
                      for degrees in (np.arange(6) * 36 if level < 8 else np.arange(9) * 36 - 54)])
    if level > 6:
        parts.append([shield("gold", "rowan", .34).rotate("x", 90).rotate("y", 90 - degrees)
                      .move(*on_circle(1.5, degrees, top + .3)) for degrees in range(0, 360, 60)])
    if level > 8:
        parts.append([lathe([(.3, 0), (.24, .3), (.34, .42), (.1, .46)], 8, "gold", surface=METAL)
                      .move(*on_circle(2.3, degrees, .3)) for degrees in (70, 110)])
    if level == 10:
        parts.append([banner("gold", 4.6).rotate("y", side * 15).move(side * 3.4, 0, -1.) for side in SIDES])
    return Building(join(parts))


def guardian(level):
    """The idol on the base of videzevud, taller at each level."""
    height = by_level(level, 4.6, 6.6)
    body = idol(height, "wood" if level < 4 else "wood_dark", "wood_light" if level < 6 else "birch")
    rings = [lathe([(.66 * height / 4.2, height * fraction), (.64 * height / 4.2, height * fraction + .14)], 8, "gold")
             for fraction in (.08, .3, .56)[:max(level - 3, 0) // 2]]
    return join(body, rings).move(y=.3 * (1 + (level + 1) // 3) + .2)


def ting(level):
    """Seats around a stone, for the assembly."""
    seats = [join(box(1.5, .5, .7, "rock_light", taper=.95, cut=.06),
                  box(1.5, 1., .22, "rock", taper=.9).move(0, .2, -.32)).rotate("y", -90 - degrees)
             .move(*on_circle(3.9, degrees)) for degrees in range(140, 401, 26)]
    floor = lathe([(4.6, 0), (4.5, .1)], 18, mix("path", "sand", .4))
    parts = [floor, seats, lathe([(1.9, 0), (1.8, .3)], 12, "rock_light").vary(.05),
             rune_stone(3.4 + .12 * level).move(0, .3, -.5),
             [banner(cloth, 5).rotate("y", yaw).move(x, 0, z) for cloth, yaw, x, z in
              (("team", -20, -4.9, -2.2), ("gold", 0, 0, -5.2), ("clan", 20, 4.9, -2.2))],
             [torch_stand().move(side * 2.3, 0, 1.6) for side in SIDES]]
    if level > 3:
        parts.append([box(.7, 2.6, .5, worn("rock"), taper=.8, cut=.08).rotate("y", -90 - degrees)
                      .move(*on_circle(5.2, degrees)) for degrees in range(158, 390, 33)])
    if level > 7:
        parts += [[box(2.9, .4, .6, "rock_light", cut=.06).rotate("y", -90 - degrees - 16.5)
                   .move(*on_circle(5.05, degrees + 16.5, 2.55)) for degrees in range(158, 380, 66)],
                  lathe([(.5, 4.7), (.42, 4.95), (.05, 5.7)], 6, "gold", surface=METAL).move(0, 0, -.5)]
    return Building(join(parts), fires=[(0, 2.4, 1.6, 7)])


# ---- By the water

def unfinished_hull(ship, strakes):
    """A ship under construction: keel, ribs, and `strakes` rows of planks."""
    ribs = [tube([ship.section(along, fraction, side) for fraction in (.05, .3, .6, .85, 1.)], .075, 4, "wood_light")
            for along in np.linspace(-.85, .85, 11) for side in SIDES]
    stations = np.linspace(-.97, .97, 15)
    planks = []
    for side in SIDES:
        for strake in range(strakes):
            low, high = strake / 6, (strake + 1) / 6
            sheet = quads([[ship.section(a, low, side, .07), ship.section(b, low, side, .07),
                            ship.section(b, high, side, .07),
                            ship.section(a, high, side, .07)] for a, b in zip(stations, stations[1:])],
                          toned("wood_light", 1.05 if strake % 2 else .88))
            planks.append((sheet.flipped() if side > 0 else sheet).with_back(.05))
    end = ship.length / 2 + .1
    keel = tube([(0, 2.6, -end), *((0, ship.keel(a), a * ship.length / 2) for a in stations), (0, 2.6, end)], .13, 5,
                "wood_dark", up=(1, 0, 0))
    return join(ribs, planks, keel)


def crane():
    return join(beam((-3, 0, -3.5), (-1.2, 5.2, -3), .24, paint="wood", count=6),
                beam((-1.5, 4.6, -3.1), (1.6, 5.4, -1.2), .18, paint="wood_light", count=5),
                beam((1.5, 5.3, -1.2), (1.5, 2.5, -1.2), .04, paint="wall_dark"))


def shipyard(level):
    """A ship under construction, with a roof above it."""
    stocks = [[box(3.2, .5, .35, "wood_dark").move(0, .2, z) for z in (-3, -1, 1, 3)],
              [beam((side * 2.5, 0, z), (side * 1.45, 1.7, z), .14, paint="wood") for side in SIDES
               for z in (-2.6, 0, 2.6)],
              [beam((side * 1.1, .12, -6), (side * 1.1, .12, 8), .25, paint="wood") for side in SIDES],
              logs(3).move(4.2, 0, -2), crate().move(-3.6, 0, 2), barrel().move(-3.8, 0, 3.2)]
    cover = Roof(9, 6.6, 2.4, rows=6, rise=.28)
    shed = [[box(.42, 4.1, .42, "wood_dark", cut=.06).move(side * 3.1, 0, z) for side in SIDES
             for z in (-4.2, -1.4, 1.4, 4.2)],
            [beam((side * 3.1, 4.1, -4.5), (side * 3.1, 4.1, 4.5), .3, paint="wood") for side in SIDES],
            [beam((-3.3, 4.1, z), (3.3, 4.1, z), .26, paint="wood") for z in (-4.2, 0, 4.2)]]
    parts = [unfinished_hull(Ship(10., 1.5), 3 if level < 4 else 5).move(y=.75), stocks, shed,
             cover.mesh().move(y=4.2), dragon(carved(level), 1.1).move(0, 7.5, 5.3)]
    if level > 3:
        parts += [upper_storey(5., 2.6, 1.8, ("slate", "slate_dark"), 5.7, 1.1), crane().move(-3.4, 0, 3),
                  [banner("team", 4.2).move(side * 4.2, 0, 4.8) for side in SIDES]]
    if level > 7:
        parts += [golden_ridge(cover, 4.2), logs(4).move(4.4, 0, 1.6), heads("gold", 9.3, 2.9, .8)]
    return Building(join(parts))


def ship_of(level):
    return Ship(by_level(level, 9.5, 13.2), by_level(level, 1.35, 1.85), wood="wood" if level < 8 else "wood_dark",
                has_shields=level > 2)


def drakkar(level):
    """Without its sail and figurehead, which the game replaces."""
    ship = ship_of(level)
    parts = [ship.hull(), ship.mast()]
    if level > 3:
        parts.append([barrel().move(.5, .45, -2.4), crate(.6).move(-.4, .45, -2.3)])
    if level > 4:
        parts.append([torch_stand(1.1).move(side * .9, .5, -ship.length * .33) for side in SIDES])
    if level > 5:  # a tent for the night
        cloth = Roof(2.4, 1.9, 1., ("linen", "team"), .1, 3, .05, .0, .6, 1.2, has_horns=False).mesh()
        parts.append(cloth.move(0, 1.3, -ship.length * .24))
    if level > 6:
        rails = [[[side * (ship.half_width(a) + .03), ship.rim(a) + .12, a * ship.length / 2]
                  for a in np.linspace(-.9, .9, 15)] for side in SIDES]
        parts.append([tube(rail, .06, 4, "gold", up=(0, 1, 0)) for rail in rails])
    if level > 8:
        parts.append([post(1.2, "wood", "gold").put(side * 1.15, .5, end * 3.8, 0, .7)
                      for side in SIDES for end in SIDES])
    return Building(join(parts))


# For each of the levels 1 to 7: is the cloth in this column and row of the sail dyed? The patterns make the levels
# recognisable from afar.
SAILS = (lambda column, row: row == 5, lambda column, row: row > 3 or column in (0, 9),
         lambda column, row: column // 2 % 2 == 0, lambda column, row: column % 2 == 0,
         lambda column, row: (column // 2 + row) % 2 == 0,
         lambda column, row: (int(abs(column - 4.5)) + row) % 4 < 2,
         lambda column, row: column in (4, 5) or row in (2, 3))


def drakkar_sail(level):
    """The last three levels repeat earlier patterns, with gold."""
    return ship_of(level).sail("team", "linen" if level < 8 else "gold", SAILS[level - 1 if level < 8 else level - 5])


def knorr(level):
    """The trader's round ship, with its goods."""
    ship = Ship(by_level(level, 9, 11.4), by_level(level, 1.9, 2.5), "wood_light", "straw" if level < 7 else "rowan",
                has_shields=False)
    goods = [barrel().move(.5, .5, -2), crate(.9).move(-.4, .5, -2.2), sack().move(0, .5, 2.2),
             crate(.8).move(.5, .5, 2.6), crate(1).move(-.6, .5, -3), barrel().move(.9, .5, 1.6),
             barrel().move(-.9, .5, 1.7), crate(.7).move(.4, 1.4, -2.1), sack().move(-.7, .5, 1.),
             treasure().scale(.8).move(0, .5, 3.4), sack().move(.9, .5, .9), barrel().move(-.3, 1.5, -3)]
    parts = [ship.whole(head=False, stripe="straw" if level < 7 else "gold", linen="linen" if level < 4 else "rowan"),
             goods[:level + 2]]
    if level > 4:  # the trader's stall
        poles = [beam((x, .5, z), (x, 2.7, z), .08, paint="wood") for x in (-1., 1.) for z in (-4., -2.6)]
        cloth = [box(.38, .04, 2., ("linen", "rowan")[i % 2]).rotate(
            "x", 8).move(-1.14 + i * .38, 2.7, -3.3) for i in range(7)]
        parts += [poles, cloth]
    if level > 6:
        parts.append([lathe([(.1, 0), (.14, .2), (.08, .3)], 6, "fire").glowing().move(side * 1.1, 2.3, -2.5)
                      for side in SIDES])
    if level > 7:
        parts.append(dragon("gold", .9).move(*ship.head_position()))
    if level > 8:
        parts.append([shield("gold", "rowan", .36).rotate("z", -side * 86).move(
            side * (ship.half_width(a) + .12), ship.rim(a) - .12, a * ship.length / 2)
            for side in SIDES for a in np.linspace(-.5, .5, 7)])
    return Building(join(parts))


def site():
    """A building that isn't unlocked yet: pegs, a rope, and timber."""
    pegs = [(-2.5, 2.5), (2.5, 2.5), (2.5, -2.5), (-2.5, -2.5)]
    return join(box(4.6, .08, 4.6, "path"), [beam((x, 0, z), (x, 1, z), .14, paint="wood_light") for x, z in pegs],
                [beam((x0, .8, z0), (x1, .8, z1), .05, paint="wall")
                 for (x0, z0), (x1, z1) in zip(pegs, pegs[1:] + pegs[:1])],
                logs(3), crate().move(1.3, 0, 1.4))


def mooring():
    """A ship that isn't unlocked yet: a buoy."""
    return join(lathe([(.2, -.5), (.55, -.1), (.5, .3), (.12, .6)], 8, "rowan"), lathe([(.56, -.02), (.56, .12)], 8,
                                                                                       "white"),
                beam((0, .5, 0), (0, 1.9, 0), .08, paint="wood"), box(.02, .5, .8, "linen").move(0, 1.35, .42))


BUILDINGS = dict(great_hall=great_hall, clan_hall=clan_hall, smithy=smithy, shrine=shrine, ting=ting,
                 videzevud=videzevud, shipyard=shipyard, drakkar=drakkar, knorr=knorr)
AFLOAT = "drakkar", "knorr"
# The parts that the game moves, replaces or gilds.
LOOSE_PARTS = dict(drakkar=("sail", drakkar_sail), videzevud=("guardian", guardian))
# Buildings that don't have a new model at each level, and the levels at which they do.
ALIKE = dict(clan_hall=(1, 4, 8), ting=(1, 4, 8), shipyard=(1, 4, 8))


def look_of(name, level):
    """Returns the level whose model is used for this one."""
    return max(look for look in ALIKE.get(name, range(11)) if look <= level) if level else 0


def building(name, level):
    """Creates a building at a level. Level 0 is the site of a building that isn't unlocked yet."""
    if level:
        return BUILDINGS[name](level)
    return Building(mooring() if name in AFLOAT else site())


def complete_building(name, level, is_lived_in=True):
    """Creates a building for pictures, with the parts that the game adds. Uninhabited buildings have no smoke."""
    exterior = building(name, level)
    loose = [LOOSE_PARTS[name][1](level)] if level and name in LOOSE_PARTS else []
    if level and name == "drakkar":
        loose.append(figurehead("default", ship_look(level)).move(*ship_of(level).head_position()))
    if name == "great_hall" and level > 1:
        loose.append(hall_wings(level))
    return join(exterior.mesh, loose, [smoke(5).move(*position) for position in exterior.smokes if is_lived_in])
