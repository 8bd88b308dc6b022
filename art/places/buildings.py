"""The nine buildings of the players' village. Level 1 is straw, raw logs and tents; level 2 slate, a second roof, a
base of stone, golden heads and banners. Each keeps its own outline from far. Doors face +z."""
import numpy as np

from kit.chance import between
from kit.colours import mix, toned
from kit.mesh import Mesh, join
from kit.shapes import beam, board, box, lathe, quads, tube
from places.houses import House, Roof, stepped_cap
from places.props import (SIDES, anvil, around, banner, barrel, chimney, crate, dragon, forge, hearth, hearth_fire,
                          idol, logs, post, rune_stone, sack, shield, smoke, torch_stand, worn)
from places.ships import Ship


def boards_up(width, height, depth=.2, count=6, low=.86):
    """A wall of upright boards along x, in the middle of its depth."""
    return join([box(width / count * .97, height, depth, worn("wood", low)).move((i + .5) * width / count - width / 2)
                 for i in range(count)])


def great_hall(level):
    if level == 1:
        return join(House(10.5, 6, 2.3, 3.1, ("straw", "straw_dark"), rows=8).whole(), smoke(5).move(0, 5.9, -1.3),
                    [torch_stand().move(side * 2.2, 0, 6.6) for side in SIDES])
    lower = House(13, 8, 2.9, 2.9, rows=8, overhang=.8, chimney=False)
    upper = Roof(9.2, 3.6, 2.7, overhang=.7, rise=.3).mesh().move(y=5.9)
    loft_walls = [boards_up(8.6, 1.7, count=11).turn("y", 90).move(side * 1.75, 4.3) for side in SIDES]
    gables = [box(.58, 1.7 + 2.3 * (1 - abs(i - 2.5) / 3.2), .2, worn("wood")).move((i - 2.5) * .6, 4.3, end * 4.5)
              for i in range(6) for end in SIDES]
    shields = [shield(("team", "gold")[i % 2], "white", .48).turn("z", -side * 90).move(side * 4.15, 2.2, z)
               for side in SIDES for i, z in enumerate(np.arange(-4.5, 4.6, 1.5))]
    return join(lower.whole(), upper, loft_walls, gables, shields, smoke(5).move(0, 9, -1),
                [dragon("gold", 1.15).turn("y", 0 if end > 0 else 180).move(0, 9.5, end * 5.5) for end in SIDES],
                [post(3.3).move(side * 2.1, 0, 8.6) for side in SIDES],
                [torch_stand().move(side * 3.4, 0, 8.4) for side in SIDES])


def clan_hall(level):
    if level == 1:
        return _tent()
    return join(House(10, 6.6, 2.7, 3.3, ("3E7C78", "2F625F"), "clan", 8, emblem="clan").whole(),
                [banner("clan", 5).move(side * 3.5, 0, 6.4) for side in SIDES],
                [dragon("gold").turn("y", 0 if end > 0 else 180).move(0, 6.9, end * 5.8) for end in SIDES],
                [post(2.6).move(side * 1.7, 0, 7.3) for side in SIDES])


def _tent():
    """Striped linen over a ridge pole."""
    cover = Roof(6.5, 5, 3.3, ("linen", "linen"), .2, 1, .12, .1, .65, 1.35)
    cloth = cover.mesh()
    x, _, z = cloth.centres().T
    stripe = (cloth.facets()[:, 1] > 0) & (np.abs(x) > .2) & (np.floor(z / .65) % 2 == 0)
    ends = Mesh.of([[(2.2, .1, -3.3), (-2.2, .1, -3.3), (0, 3.7, -3.3)],
                    [(-2.2, .1, 3.2), (-.5, .1, 3.2), (0, 3.7, 3.2)],
                    [(.5, .1, 3.2), (2.2, .1, 3.2), (0, 3.7, 3.2)]], "D2C3A2").with_back()
    return join(cloth.paint(stripe, "clan").move(y=.35), ends, banner("clan", 4.4).move(3.4, 0, 3.2),
                crate().move(-2.6, 0, 3.9),
                [beam((0, 0, end * 3.4), (0, 4.2, end * 3.4), .16, paint="wood_dark", count=6) for end in SIDES])


AXE_SIGN = [(0, 0), (.22, -.14), (.25, .2), (0, .12)]
ANVIL_SIGN = [(-.5, 0), (.5, 0), (.3, .28), (.42, .5), (-.42, .5), (-.3, .28)]


def smithy(level):
    """Open to the front, its chimney beside it."""
    length, width = ((5.2, 4.4), (7, 5.2))[level - 1]
    paint = (("straw", "straw_dark"), ("slate", "slate_dark"))[level - 1]
    back, right = -length / 2, width / 2
    frame = [box(.34, 2.5, .34, "wood_dark", cut=.05).move(x, 0, z) for x in (-right, right)
             for z in (back, 0, -back)] + \
        [beam((-right - .2, 2.5, z), (right + .2, 2.5, z), .24, paint="wood_dark") for z in (back, -back)]
    walls = [box(.16, 2.3, .52, worn("wood")).move(-right, .1, z) for z in np.arange(back + .3, -back, .55)] + \
        [box(.52, 3.4 - abs(x) * .6, .16, worn("wood")).move(x, .1, back) for x in np.arange(-right + .3, right, .55)]
    tall = 5.2 + level * .7
    parts = [frame, walls, box(width + .6, .16, length + .6, "rock_light", taper=.98),
             forge().move(-.5, .1, back + 1.2),
             anvil().move(.7, .15, -back - .6), chimney(tall).move(right + .55, 0, -length / 4),
             smoke(5).move(right + .55, tall + .3, -length / 4), barrel().move(right - .4, .1, -back + .9),
             logs(2 + level).turn("y", 90).move(-right - 1.2),
             Roof(length, width, 2.1 + .3 * level, paint, rows=6).mesh().move(y=2.55)]
    if level == 2:
        front = -back
        parts += [[beam((1.1 + i * .35, .1, front + 1.5), (1. + i * .35, 1.5, front + 1.2), .06, paint="wood")
                   for i in range(4)],
                  [board(AXE_SIGN, .05, "steel").move(1. + i * .35, 1.35, front + 1.2) for i in range(4)],
                  board(ANVIL_SIGN, .12, "gold").move(0, 3.1, front + .95),
                  lathe([(.55, -.09), (.55, .09)], 12, "rock_light").turn("z", 90).move(right + .7, .7, front)]
    return join(parts)


def shrine(level):
    stones = [rune_stone(between(1.7, 2.2)).turn("y", -90 - degrees).move(*around(4.1, degrees))
              for degrees in range(-45, 250, 49)]
    if level == 1:
        return join(lathe([(3.4, 0), (3.3, .14)], 14, "rock_light").vary(.04), idol(3.8).move(0, .1, -.6), stones,
                    join(hearth(False), hearth_fire()).scale(.8).move(0, .12, 1.7))
    base = [lathe([(wide, low), (wide - .1, low + .2)], 16, "rock_light").vary(.05)
            for wide, low in ((4.9, 0), (4.2, .2))]
    tiers = []
    for width, low, wall, cap in ((4.6, .4, 2.4, 1.3), (3.1, 3.5, 1.1, 1.2), (1.8, 5.6, .9, 2.4)):
        tiers += [boards_up(width, wall + .4).move(0, low, width / 2).turn("y", turn) for turn in (0, 90, 180, 270)]
        tiers.append(stepped_cap(width, cap, 3, overhang=.98).move(y=low + wall))
    return join(base, tiers, stones[1:],
                [dragon("gold", .7).move(0, 3.9, 2.9).turn("y", turn) for turn in (0, 90, 180, 270)],
                box(1.4, 2, .2, "clan").move(0, .45, 2.36), box(1.8, .25, .4, "gold").move(0, 2.5, 2.4),
                [idol(2.6).move(side * 3, .3, 3) for side in SIDES], lathe([(.12, 8.8), (.02, 10)], 4, "gold"))


def ting(level):
    """Seats round a stone, where the free meet."""
    seats = []
    for degrees in range(-40, 221, 26):
        seat = beam((-.8, .3, 0), (.8, .3, 0), .5, paint=worn("wood"), count=7) if level == 1 else \
            join(box(1.5, .5, .7, "rock_light", taper=.95, cut=.06),
                 box(1.5, 1., .22, "rock", taper=.9).move(0, .2, -.32))
        seats.append(seat.turn("y", -90 - degrees).move(*around(3.9, degrees)))
    floor = lathe([(4.6, 0), (4.5, .1)], 18, mix("path", "sand", .4))
    if level == 1:
        return join(floor, seats, rune_stone(2.8).move(z=-.6), banner("gold", 4).move(-1.8, 0, -.6))
    return join(floor, seats, lathe([(1.9, 0), (1.8, .3)], 12, "rock_light").vary(.05),
                rune_stone(3.8).move(0, .3, -.5),
                [banner(cloth, 5).turn("y", turn).move(x, 0, z) for cloth, turn, x, z in
                 (("team", -20, -4.9, -2.2), ("gold", 0, 0, -5.2), ("clan", 20, 4.9, -2.2))],
                [torch_stand().move(side * 2.3, 0, 1.6) for side in SIDES])


def videzevud(level):
    """The village's guardian, carved and later gilded."""
    paints = (("wood", "wood_light"), ("gold", "birch_dark"))[level - 1]
    fires = [torch_stand(1.6).move(*around(1.6, degrees, .3))
             for degrees in (45, 135, 225, 315)] if level == 2 else None
    return join(lathe([(1.9, 0), (1.75, .35), (1.3, .4), (1.2, .7)], 10, "rock_light").vary(.05), fires,
                idol((5.2, 6.2)[level - 1], *paints).move(y=.65))


def hull_in_the_making(ship, strakes):
    """Keel and ribs, and as many rows of planks as told."""
    ribs = [tube([ship.section(along, share, side) for share in (.05, .3, .6, .85, 1.)], .075, 4, "wood_light")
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


def shipyard(level):
    """On its stocks; the second level has a roof."""
    stocks = [[box(3.2, .5, .35, "wood_dark").move(0, .2, z) for z in (-3, -1, 1, 3)],
              [beam((side * 2.5, 0, z), (side * 1.45, 1.7, z), .14, paint="wood") for side in SIDES
               for z in (-2.6, 0, 2.6)],
              [beam((side * 1.1, .12, -6), (side * 1.1, .12, 8), .25, paint="wood") for side in SIDES],
              logs(3).move(4.2, 0, -2), crate().move(-3.6, 0, 2), barrel().move(-3.8, 0, 3.2)]
    hull = hull_in_the_making(Ship(10., 1.5), 2 * level).move(y=.75)
    if level == 1:
        crane = [beam((-3, 0, -3.5), (-1.2, 5.2, -3), .24, paint="wood", count=6),
                 beam((-1.5, 4.6, -3.1), (1.6, 5.4, -1.2), .18, paint="wood_light", count=5),
                 beam((1.5, 5.3, -1.2), (1.5, 2.5, -1.2), .04, paint="wall_dark")]
        return join(hull, stocks, crane)
    shed = [[box(.42, 4.1, .42, "wood_dark", cut=.06).move(side * 3.1, 0, z) for side in SIDES
             for z in (-4.2, -1.4, 1.4, 4.2)],
            [beam((side * 3.1, 4.1, -4.5), (side * 3.1, 4.1, 4.5), .3, paint="wood") for side in SIDES],
            [beam((-3.3, 4.1, z), (3.3, 4.1, z), .26, paint="wood") for z in (-4.2, 0, 4.2)]]
    return join(hull, stocks, shed, Roof(9, 6.6, 2.4, rows=6, rise=.28).mesh().move(y=4.2),
                dragon("wood_light").move(0, 7.5, 5.3))


def drakkar(level):
    return Ship((9.5, 13)[level - 1], (1.35, 1.8)[level - 1], has_shields=level > 1).whole()


def knorr(level):
    """The trader's round ship, with what he brings."""
    ship = Ship((9, 11)[level - 1], (1.9, 2.4)[level - 1], "wood_light", "straw", False)
    cargo = [barrel().move(.5, .5, -2), crate(.9).move(-.4, .5, -2.2), sack().move(0, .5, 2.2),
             crate(.8).move(.5, .5, 2.6)]
    if level == 2:
        cargo += [crate(1).move(-.6, .5, -3), barrel().move(.9, .5, 1.6), barrel().move(-.9, .5, 1.7),
                  crate(.7).move(.4, 1.4, -2.1)]
    return join(ship.whole(head=False, stripe="straw", linen=("linen", "rowan")[level - 1]), cargo)


def site():
    """Not opened yet: pegs, a rope, timber."""
    pegs = [(-2.5, 2.5), (2.5, 2.5), (2.5, -2.5), (-2.5, -2.5)]
    return join(box(4.6, .08, 4.6, "path"), [beam((x, 0, z), (x, 1, z), .14, paint="wood_light") for x, z in pegs],
                [beam((x0, .8, z0), (x1, .8, z1), .05, paint="wall")
                 for (x0, z0), (x1, z1) in zip(pegs, pegs[1:] + pegs[:1])],
                logs(3), crate().move(1.3, 0, 1.4))


BUILDINGS = dict(great_hall=great_hall, clan_hall=clan_hall, smithy=smithy, shrine=shrine, ting=ting,
                 videzevud=videzevud, shipyard=shipyard, drakkar=drakkar, knorr=knorr)
