"""Creates longships and their parts."""
import dataclasses
from math import pi, sin

import numpy as np

from kit.colours import colour, toned
from kit.mesh import join
from kit.shapes import beam, box, lathe, quads, tube
from places.props import SIDES, dragon, shield, worn

STRAKES = 6


@dataclasses.dataclass
class Ship:
    """A ship that faces +z, with the waterline near y = .4.

    `along` is a position between the stern, -1, and the bow, 1.
    """
    length: float = 12.
    max_half_width: float = 1.6
    wood: str = "wood"
    stripe: str = "team"
    has_shields: bool = True

    def half_width(self, along):
        return self.max_half_width * max(1 - abs(along) ** 2.6, 0) ** .8 + .05

    def keel(self, along):
        return 1.5 * abs(along) ** 6

    def rim(self, along):
        return 1.05 + 1.35 * abs(along) ** 3.4

    def section(self, along, t, side=1, offset=0.):
        """Returns a point of the hull's cross-section. `t` is its position between the keel, 0, and the rim, 1."""
        angle = t * pi / 2
        width = self.half_width(along) * sin(angle) ** .62 + offset
        y = self.keel(along) + (self.rim(along) - self.keel(along)) * (1 - np.cos(angle)) ** .9
        return [side * width, y, along * self.length / 2]

    def stem(self, end):
        """The rising bow or stern, up to the neck."""
        far = end * self.length
        return [(0, self.keel(.8) - .02, far * .4), (0, self.keel(.93), far * .465), (0, 1.55, far * .505),
                (0, 2.5, far * .52), (0, 3.25, far * .495)]

    def head_position(self):
        return 0, 3.55, self.length / 2

    def hull(self):
        stations = np.linspace(-1, 1, 21)
        return join([self._planks(stations, side) for side in SIDES], self._deck(stations), self._stems(),
                    self._shields() if self.has_shields else None)

    def _planks(self, stations, side):
        parts = []
        for strake in range(STRAKES):
            low, high = strake / STRAKES, (strake + 1) / STRAKES
            paint = toned(self.wood, 1.14 if strake % 2 else .92) if strake < STRAKES - 1 else colour(self.stripe)
            lap = .05 if strake else 0
            outside = [[self.section(a, low, side, lap), self.section(b, low, side, lap), self.section(b, high, side),
                        self.section(a, high, side)] for a, b in zip(stations, stations[1:])]
            inside = [[self.section(a, low, side, -.1), self.section(a, high, side, -.1),
                       self.section(b, high, side, -.1),
                       self.section(b, low, side, -.1)] for a, b in zip(stations[1:-2], stations[2:-1])]
            parts += [quads(outside, paint), quads(inside, "wood")]
        planks = join(parts)
        rail = tube([[side * self.half_width(a), self.rim(a) + .03, a * self.length / 2] for a in stations[1:-1]], .075,
                    4, "wood_dark", up=(0, 1, 0))
        return join(planks.flipped() if side > 0 else planks, rail)

    def _deck(self, stations):
        boards = []
        for a, b in zip(stations, stations[1:]):
            if max(abs(a), abs(b)) > .86:
                continue
            ends = ((self.half_width(along) * .86, max(.42, self.keel(along) + .2), along * self.length / 2)
                    for along in (a, b))
            (near, y, z), (far, y_far, z_far) = ends
            boards.append(quads([[(-near, y, z), (-far, y_far, z_far), (far, y_far, z_far), (near, y, z)]],
                                worn("wood_light", .86, 1.02)))
        benches = [box(self.half_width(along) * 1.9, .09, .3, "wood_dark").move(0, .78, along * self.length / 2)
                   for along in (-.6, -.36, -.12, .24, .46, .66)]
        return boards, benches

    def _stems(self):
        far = -self.length
        curl = [(0, 3.2, far * .496), (0, 3.7, far * .465), (0, 3.85, far * .42), (0, 3.6, far * .395),
                (0, 3.42, far * .42)]
        return [[tube(self.stem(end), [.1, .15, .17, .14, .13], 6, "wood_dark", up=(1, 0, 0)) for end in SIDES],
                tube(curl, [.14, .12, .1, .08, .05], 6, "wood_light", up=(1, 0, 0))]

    def _shields(self):
        return [shield(*(("team", "white") if i % 2 else ("white", "team")), .4, 8).rotate("z", -side * 86)
                .move(side * (self.half_width(along) + .12), self.rim(along) - .12, along * self.length / 2)
                for side in SIDES for i, along in enumerate(np.linspace(-.62, .62, 9))]

    def mast(self):
        return join(beam((0, .4, 0), (0, 7.2, 0), .24, paint="wood", count=6, taper=.6),
                    lathe([(.11, 7.1), (.02, 7.5)], 5, "gold"))

    def sail(self, stripe="team", linen="linen", is_dyed=lambda column, row: column % 2 == 0):
        """A sail in the wind, with its yard and ropes. `is_dyed` selects the coloured ones of its ten by six cloths."""
        width, columns, rows = 5.6, 10, 6

        def at(column, row):
            x, down = column / columns, row / rows
            fill = sin(pi * x) ** .7 * sin(pi * min(down * .9 + .05, 1)) ** .8
            return (x - .5) * width * (1 - .06 * down), 6.5 - 3.9 * down, .25 + 1.15 * fill
        cells = [(i, j) for i in range(columns) for j in range(rows)]
        cloth = quads([[at(i, j + 1), at(i + 1, j + 1), at(i + 1, j), at(i, j)] for i, j in cells])
        paints = np.array([colour(stripe if is_dyed(*cell) else linen) for cell in cells])
        # The mesh contains the first triangles of all cells, and then their second triangles.
        cloth.colours = np.repeat(np.concatenate([paints, paints])[:, None], 3, 1)
        ropes = [beam((side * width * .46, 2.7, .3), (side * 1.3, 1.2, -2.2), .035, paint="wall_dark")
                 for side in SIDES] + \
            [beam((0, 7., 0), (0, 2.3, end * self.length * .5), .035, paint="wall_dark") for end in SIDES]
        yard = beam((-width / 2 - .3, 6.6, .18), (width / 2 + .3, 6.6, .18), .16, paint="wood", count=5)
        cloth = cloth.with_back()
        return join(cloth.swaying(1.5 * (cloth.points[..., 2] - .5)), ropes, yard)

    def whole(self, head=True, hull=None, **sail):
        """`hull` replaces the ship's own."""
        return join(self.hull() if hull is None else hull, self.mast(), self.sail(**sail),
                    dragon("wood_light", 1.15).move(*self.head_position()) if head else None)


def boat(ship):
    """Returns a simple hull in the shape of the ship, for boats and ships that are only scenery."""
    stations = np.linspace(-.97, .97, 8)
    sides = [quads([[ship.section(a, low, side), ship.section(b, low, side), ship.section(b, high, side),
                     ship.section(a, high, side)] for a, b in zip(stations, stations[1:])
                    for low, high in ((0, .55), (.55, 1))], worn("wood_light")) for side in SIDES]
    return join(sides[0], sides[1].flipped()).with_back(.06).shade(0, 1.2, .7, 1.1)


def beached_ship():
    """A ship as scenery, for arenas where ships can't burn."""
    ship = Ship()
    stems = [tube(ship.stem(end)[1:], [.12, .17, .16, .12], 5, "wood_light", up=(1, 0, 0)) for end in SIDES]
    return ship.whole(hull=join(boat(ship), stems))


def pennant(cloth="team"):
    """A pennant for a mast whose top is at the origin."""
    def at(step, t):
        return 0., .45 * (1 - step / 6) * t - .22 * (1 - step / 6) + .1 * sin(step * 1.1), -step * .26
    sheet = quads([[at(i, 1), at(i, 0), at(i + 1, 0), at(i + 1, 1)] for i in range(5)], cloth).with_back()
    return sheet.swaying(-1.5 * sheet.points[..., 2])


def ship_look(level):
    """Returns one of three looks: the third level adds shields, and the seventh gold."""
    return 1 + (level > 2) + (level > 6)
