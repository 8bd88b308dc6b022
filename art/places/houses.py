"""Creates houses, towers, walls, gates and piers. Doors and gate leaves are separate meshes, since they move."""
import dataclasses

import numpy as np

from kit.colours import mix, toned
from kit.mesh import METAL, join
from kit.rng import choice, uniform
from kit.shapes import beam, board, box, lathe, loft, quads, rock, tube
from places.props import SIDES, dragon, lump, shield, worn


@dataclasses.dataclass
class Roof:
    """A roof over a box of `length` along z and `width` along x. Its origin is at the top of the walls. The ridge rises
    towards the gables."""
    length: float
    width: float
    height: float
    paint: tuple = ("slate", "slate_dark")
    overhang: float = .55
    rows: int = 7
    rise: float = .2  # of the ridge at the gables
    bulge: float = .12  # how much narrower the roof is at the gables
    shingle: float = .5  # the width of a shingle
    curve: float = 1.2  # above 1, the slopes sag
    has_horns: bool = True  # boards that cross above the gables

    def at(self, along, down, lift=0., side=1):
        """Returns a point of the roof. `along` goes from gable to gable, -1 to 1. `down` goes from the ridge, 0, to the
        eave, 1. `lift` is the distance above the surface."""
        ridge = self.height * (1 + self.rise * along ** 2)
        half = (self.width / 2 + self.overhang) * (1 - self.bulge * along ** 2)
        y = ridge * max(1 - down, 0) ** self.curve - self.overhang * .75 * down ** 2
        return [side * (half * down + lift * .55), y + lift * .8, along * (self.length / 2 + self.overhang)]

    def mesh(self):
        return join([self._side(side) for side in SIDES], self._ridge(), [self._gable(end, side) for end in SIDES
                                                                          for side in SIDES])

    def _side(self, side):
        columns = int((self.length + 2 * self.overhang) / self.shingle)
        corners, paints = [], []
        for row in range(self.rows):
            upper, lower = row / self.rows, min((row + 1.12) / self.rows, 1.03)
            for column in range(columns):
                start = (column + .5 * (row % 2)) / columns * 2 - 1
                end = min(start + 2 / columns + .02, 1)  # overlaps the next one: a gap would look like a dotted line
                start = -1 if column == 0 else start
                if end - start < .01:
                    continue
                edge, lift = lower + uniform(-.02, .025), .1 + uniform(0, .05)
                paint = toned(mix(*self.paint, uniform(0, 1)), 1.04 - .03 * (row % 2))
                a, b = self.at(start, upper, .04, side), self.at(end, upper, .04, side)
                c, d = self.at(end, edge, lift, side), self.at(start, edge, lift, side)
                e, f = self.at(end, edge, -.03, side), self.at(start, edge, -.03, side)
                corners += [[a, d, c, b], [d, f, e, c]]
                paints += [paint, paint]
        steps = np.linspace(-1, 1, 9)  # a closed surface under the shingles in the same colour, which hides gaps
        for start, end in zip(steps, steps[1:]):
            for upper in (0, .25, .5, .75):
                corners.append([self.at(start, upper, -.05, side), self.at(end, upper, -.05, side),
                                self.at(end, upper + .25, -.05, side), self.at(start, upper + .25, -.05, side)])
                paints.append(mix(*self.paint, .5))
        sheet = quads(corners)
        # Each surface consists of two triangles, and all first ones come before all second ones.
        sheet.colours = np.repeat(np.concatenate([paints, paints])[:, None], 3, 1)
        return sheet.flipped() if side > 0 else sheet

    def _ridge(self):
        return tube([[0, self.at(along, 0)[1] + .1, along * (self.length / 2 + self.overhang + .12)]
                     for along in np.linspace(-1, 1, 9)], .16, 5, "wood_dark", up=(1, 0, 0))

    def _gable(self, end, side):
        """Boards that may cross above the ridge."""
        points = [self.at(end, down, .1, side) for down in (1.05, .75, .5, .25, 0)]
        top = np.array(points[-1])
        if not self.has_horns:
            return tube(np.array(points) + [0, 0, end * .1], [.1, .15, .15, .15, .15], 4, "wood_light")
        points += [top + [-side * .34, .42, 0], top + [-side * .5, .85, 0]]
        return tube(np.array(points) + [0, 0, end * .1], [.1, .15, .15, .15, .15, .12, .02], 4, "wood_light")


# The materials of walls: paint, how much of its width a board fills, and how much its tone varies.
WALLS = dict(boards=("wood", .97, .13), stone=("stone", 1.01, .03), plaster=("wall", 1.01, .02))


@dataclasses.dataclass
class House:
    """A house whose door is in the gable at +z. The door is a separate mesh that rotates around its hinge."""
    length: float = 7.
    width: float = 4.6
    walls: float = 2.1  # their height
    roof: float = 2.5  # its height above the walls
    roof_paint: tuple = ("slate", "slate_dark")
    door: str = "rowan"  # its colour
    rows: int = 7  # of shingles
    overhang: float = .55
    emblem: str = "gold"  # a colour of the shield above the door
    chimney: bool = True
    masonry: str = "boards"  # a key of WALLS
    has_horns: bool = True
    belfry: float = 0.  # its height above the ridge; 0 if there is none

    DOOR_WIDTH, DOOR_HEIGHT = 1.35, 2.05

    def cover(self):
        return Roof(self.length, self.width, self.roof, self.roof_paint, self.overhang, self.rows,
                    has_horns=self.has_horns)

    def hinge(self):
        return -self.DOOR_WIDTH / 2, 0, self.length / 2 + .06

    def body(self):
        front = self.length / 2
        frame = [box(.24, self.DOOR_HEIGHT + .3, .34, "wood_light", cut=.04)
                 .move(side * (self.DOOR_WIDTH / 2 + .08), .12, front + .1) for side in SIDES]
        lintel = beam((-self.DOOR_WIDTH / 2 - .4, self.DOOR_HEIGHT + .42, front + .12),
                      (self.DOOR_WIDTH / 2 + .4, self.DOOR_HEIGHT + .42, front + .12), .28, .3, "wood_light")
        smoke_hole = box(.7, .5, .8, "wood_dark", taper=.8).move(0, self.walls + self.roof + .05, -self.length * .12)
        return join(self._long_walls(), self._gable_walls(), self._stones(), frame, lintel, self._timber(),
                    self._belfry(), self._room(),
                    self.cover().mesh().move(y=self.walls + .2), smoke_hole if self.chimney else None,
                    box(2.1, .2, 1., "rock_light", taper=.94).move(z=front + .55),
                    shield(self.emblem, "white",
                           .42).rotate("x", 90).move(0, self.walls + self.roof * .38 + .1, front + .22))

    def foot(self, height=1.):
        """A house that blocks the view is hidden, except for this lowest part of the walls."""
        walls = [wall for wall in [*sum(self._long_walls(), []), *self._gable_walls()]
                 if wall.points[..., 1].min() < height]
        return join([wall.deform(lambda points: np.minimum(points, [np.inf, height, np.inf])) for wall in walls],
                    self._stones(), self._foot_floor(height))

    def _foot_floor(self, height):
        """Boards nearly as high as the walls, since the floor would be as dark as a pit otherwise."""
        boards = int(self.length / .7)
        middles = (np.arange(boards) + .5) * self.length / boards - self.length / 2
        return [box(2 * self._half_width(z) - .16, height - .12, self.length / boards, worn(mix("wood", "rock", .5)))
                .move(z=z) for z in middles]

    def door_leaf(self):
        """A closed door, with its hinge at the origin."""
        width, height = self.DOOR_WIDTH, self.DOOR_HEIGHT
        boards = [box(width / 4 * .97, height, .12, toned(self.door, 1.08 if i % 2 else .92))
                  .move(width / 4 * (i + .5), .2) for i in range(4)]
        return join(boards, [box(width * .96, .12, .16, "tar").move(width / 2, y) for y in (.5, 1.6)],
                    lathe([(.09, 0), (.09, .05)], 6, "gold").rotate("x", 90).move(width * .82, 1.1, .07))

    def whole(self):
        return join(self.body(), self.door_leaf().move(*self.hinge()))

    def _room(self):
        """Creates the interior that is visible through an open door: a floor and things at the back."""
        back, half_width = -self.length / 2, self.width / 2 - .25
        return [box(2 * half_width, .14, self.length - .3, "wood_dark").move(y=.06),
                box(.9, .6, .6, "wood").move(-half_width * .45, .2, back + .8),
                lathe([(.3, 0), (.36, .4), (.3, .8)], 8, "wood_light").move(half_width * .4, .2, back + .8)]

    def _half_width(self, z):
        return self.width / 2 * (1 - self.cover().bulge * (z / (self.length / 2)) ** 2)

    def _tone(self):
        paint, _, tones = WALLS[self.masonry]
        return worn(paint, .99 - tones, .99 + tones)

    def _long_walls(self):
        planks = int(self.length / .55)
        middles = (np.arange(planks) + .5) * self.length / planks - self.length / 2
        fill = WALLS[self.masonry][1]
        return [[box(.16, self.walls - .1, self.length / planks * fill, self._tone()).shade(0, self.walls, .72, 1.05)
                 .move(side * self._half_width(z), .25, z) for z in middles] +
                [box(.3, self.walls + .02, .3, "wood_dark", cut=.05).move(side * (self._half_width(z) + .06), 0, z)
                 for z in np.linspace(-self.length / 2, self.length / 2, 4)] for side in SIDES]

    def _gable_walls(self):
        cover = self.cover()
        along = self.length / (self.length + 2 * self.overhang)
        reach, fill = cover.at(along, 1)[0], WALLS[self.masonry][1]
        parts = []
        for end in SIDES:
            half_width = self._half_width(end * self.length / 2)
            planks = int(2 * half_width / .48)
            for x in (np.arange(planks) + .5) * 2 * half_width / planks - half_width:
                top = self.walls + .04 + cover.at(along, min((abs(x) + .12) / reach, 1))[1]
                low = self.DOOR_HEIGHT + .25 if end > 0 and abs(x) < self.DOOR_WIDTH / 2 else .25
                if top - low > .1:
                    foot, tip = (-low, top - low) if self.masonry == "boards" else (-low, self.walls + self.roof - low)
                    parts.append(box(2 * half_width / planks * fill, top - low, .16, self._tone())
                                 .shade(foot, tip, .74, 1.05).move(x, low, end * self.length / 2))
            parts.append(beam((-half_width - .2, self.walls + .1, end * (self.length / 2 + .1)),
                              (half_width + .2, self.walls + .1, end * (self.length / 2 + .1)), .22, paint="wood_dark"))
        return parts

    def _timber(self):
        """Details of walls that aren't made of boards: a frame of beams, or single stones."""
        parts, front = [], self.length / 2
        if self.masonry == "plaster":
            for side in SIDES:
                wall_x = [side * (self._half_width(z) + .10) for z in (-front, -front / 3, front / 3, front)]
                posts = np.linspace(-front, front, 4)
                parts += [beam((x0, low, z0 + .2), (x1, high, z1 - .2), .13, paint="wood_dark")
                          for x0, x1, z0, z1, low, high in zip(wall_x, wall_x[1:], posts, posts[1:], (.5, .5, 1.9),
                                                               (1.9, 1.9, .5))]
                parts.append(beam((wall_x[0], 1.2, -front), (wall_x[-1], 1.2, front), .13, paint="wood_dark"))
            for end in SIDES:
                half_width, z = self._half_width(front), end * (front + .10)
                parts += [beam((side * (self.DOOR_WIDTH / 2 + .35), .4, z), (side * (half_width - .1), self.walls, z),
                               .13, paint="wood_dark") for side in SIDES]
                parts += [beam((x, self.walls, z), (x * .2, self.walls + self.roof * .62, z), .13, paint="wood_dark")
                          for x in (-half_width * .62, half_width * .62)]
        if self.masonry == "stone":
            for side in SIDES:
                for _ in range(int(self.length * 2.2)):
                    z = uniform(-front * .92, front * .92)
                    parts.append(box(.12, uniform(.2, .34), uniform(.35, .62), worn("stone", .78, 1.18))
                                 .move(side * (self._half_width(z) + .05), uniform(.3, self.walls - .35), z))
                for _ in range(int(self.width * 3)):
                    x, y = uniform(self.DOOR_WIDTH / 2 + .4, self.width / 2 - .3), uniform(.3, self.walls + .2)
                    parts.append(box(uniform(.35, .6), uniform(.2, .32), .1, worn("stone", .78, 1.18))
                                 .move(side * x, y, choice(SIDES) * (front + .06)))
                for end in SIDES:
                    parts += [box(.44 + .12 * (row % 2), .34, .56 - .12 * (row % 2), worn("stone_dark", 1., 1.25))
                              .move(side * self._half_width(front), .2 + row * .36, end * front)
                              for row in range(int((self.walls - .2) / .36))]
        return parts

    def _belfry(self):
        """A small tower on the front half of the roof, with a cross."""
        if not self.belfry:
            return None
        z, low = self.length * .22, self.walls + self.roof * .72
        top = self.walls + self.roof + self.belfry
        posts = [beam((side * .62, top - 1.5, z + end * .62), (side * .62, top, z + end * .62), .22, paint="stone")
                 for side in SIDES for end in SIDES]
        bell = lathe([(.34, top - 1.15), (.26, top - .85), (.18, top - .5), (.04, top - .42)], 8, "gold", surface=METAL)
        cross = [beam((0, top + 1.5, z), (0, top + 2.7, z), .11, paint="gold"),
                 beam((-.34, top + 2.25, z), (.34, top + 2.25, z), .11, paint="gold")]
        return [box(1.55, top - 1.5 - low, 1.55, "stone", low=low, cut=.05).move(z=z), posts, bell.move(z=z), cross,
                lathe([(1.25, top - .05), (1.2, top + .06), (.05, top + 1.6)], 4, self.roof_paint[0]).move(z=z)]

    def _stones(self):
        back = -self.length / 2
        return [[rock(uniform(.5, .9), uniform(.35, .5), .5, 9).move(side * (self._half_width(z) + .05), 0, z)
                 for side in SIDES for z in np.linspace(back, -back, int(self.length / .75))],
                [rock(.7, .42, .5, 9).move(x, 0, back - .05)
                 for x in np.linspace(-self.width / 2 + .3, self.width / 2 - .3, 5)]]


def town_house():
    """A terraced house that nobody can enter. It has two floors, and the upper one is a little wider."""
    roof = choice((("slate", "slate_dark"), ("slate", "slate_dark"), ("56708A", "435A73")))
    wall, half = toned("wall", uniform(.86, 1.06)), 2.2
    corners = [(-half, -half), (half, -half), (half, half), (-half, half)]
    beams = [beam((x, 2.2, z), (x, 4.6, z), .2, paint="wood_dark") for x, z in corners]
    beams += [beam((x, 2.4, z), (x / half * .9, 4.4, z), .14, paint="wood_dark") for x, z in corners]
    beams += [beam((a, y, b), (c, y, d), .2, paint="wood_dark") for y in (2.3, 4.5)
              for (a, b), (c, d) in zip(corners, corners[1:] + corners[:1])]
    windows = [box(.62, .8, .1, paint, low=low).move(x, 0, 2.2 - .15 * (low < 2)) for x, low, paint in (
        (-.75, 3.1, "tar"), (.75, 3.1, "tar"), (1.1, 1., "tar"))]
    cloth = choice(("clan", "rowan", "oak"))
    shutters = [box(.26, .84, .08, cloth, low=3.08).move(x, 0, 2.26) for x in (-1.2, 1.2)]
    tall = uniform(2.3, 3.1)
    gable = board([(-half, 0), (half, 0), (0, tall)], 4.3, wall).move(y=4.6)
    slopes = [quads([[(0, tall + 4.75, -2.5), (0, tall + 4.75, 2.5), (side * 2.6, 4.35, 2.5),
                      (side * 2.6, 4.35, -2.5)]], mix(*roof, uniform(0, 1))).with_back(.14) for side in SIDES]
    slopes = [slope if side < 0 else slope.flipped() for side, slope in zip(SIDES, slopes)]
    return join(box(4., 2.7, 4., worn("stone"), low=-.4), box(2 * half, 2.3, 2 * half, wall, low=2.3), gable, beams,
                windows, shutters, box(.9, 1.8, .12, "wood").move(-.7, 0, 2.), box(.5, 1.5, .5, "stone_dark").move(
                    1.1, 4.5 + tall * .5, -.9), slopes).shade(-.4, 7, .8, 1.06)


def town_house_foot():
    """A town house that blocks the view is hidden, except for this lowest part: stones around a wooden floor. The floor
    is nearly as high as the stones, since it would be as dark as a pit otherwise."""
    sill = [box(4., .72, .3, worn("stone"), low=-.4).move(z=side * 1.85) for side in SIDES] + \
        [box(.3, .72, 3.4, worn("stone"), low=-.4).move(side * 1.85) for side in SIDES]
    return join(sill, [box(.66, .66, 3.4, worn("wood_light"), low=-.4).move((i - 2) * .68) for i in range(5)])


# ---- Towers, walls, gates and piers

def stepped_cap(width, height, tiers=4, paint=("slate", "slate_dark"), overhang=1.08):
    """The roof of a tower: square tiers."""
    parts = []
    for tier in range(tiers):
        wide = width * overhang * (1 - tier / tiers)
        narrow = width * overhang * max(1 - (tier + 1) / tiers, .02)
        y = height * tier / tiers
        parts.append(lathe([(wide, y - .12), (wide, y), (narrow, y + height / tiers + .12)], 4,
                           mix(*paint, tier % 2 * .7)).vary(.06))
    return join(parts)


def tower(height=5.2, width=2.3):
    half, floor = width / 2, height * .62
    legs = [beam((x * half * 1.12, -.4, z * half * 1.12), (x * half, height, z * half), .32, paint="wood_dark", count=6)
            for x in SIDES for z in SIDES]
    braces = [[beam((side * half, .6, -half), (side * half, height * .58, half), .15, paint="wood"),
               beam((-half, .6, side * half), (half, height * .58, side * half), .15, paint="wood")] for side in SIDES]
    rail = [[box(.3, uniform(.85, 1.), .1, worn("wood")).move(along * width * 1.3, floor + .1, side * width * .66),
             box(.1, uniform(.85, 1.), .3, worn("wood")).move(side * width * .66, floor + .1, along * width * 1.3)]
            for along in (np.arange(7) + .5) / 7 - .5 for side in SIDES]
    return join(legs, braces, rail, box(width * 1.34, .18, width * 1.34, "wood_light").move(y=floor),
                stepped_cap(width, 2.).move(y=height), lathe([(.1, height + 1.9), (.02, height + 2.7)], 4, "gold"))


def tower_foot(width=2.3):
    """A tower that blocks the view is hidden, except for this lowest part."""
    return join([beam((x * width * .56, -.4, z * width * .56), (x * width * .55, .7, z * width * .55), .32,
                      paint="wood_dark", count=6) for x in SIDES for z in SIDES])


def palisade(start, end, height=3.1, ground=lambda x, z: 0.):
    """Pointed logs between two points on the ground."""
    start, end = np.array(start, float), np.array(end, float)
    length = np.linalg.norm(end - start)
    along = (end - start) / length
    across = np.array([along[1], -along[0]])
    parts, logs = [], round(length / .48)
    for i in range(logs):
        x, z = start + along * (i + .5) * length / logs + across * uniform(-.04, .04)
        tall, radius = height * uniform(.92, 1.08), uniform(.22, .28)
        log = lathe([(radius * 1.05, -.5), (radius, tall - .45), (.03, tall)], 5, worn("wood"), phase=uniform(0, 1))
        log = log.paint(log.centres()[:, 1] > tall - .4, "wood_light").shade(0, tall, .7, 1.1)
        parts.append(log.rotate("x", uniform(-2, 2)).rotate("z", uniform(-2, 2)).move(x, ground(x, z), z))
    rail_ends = [start + (end - start) * i / (1 + int(length / 3)) - across * .27 for i in range(2 + int(length / 3))]
    for fraction in (.34, .72):
        parts += [beam((a[0], ground(*a) + height * fraction, a[1]), (b[0], ground(*b) + height * fraction, b[1]), .15,
                       paint="wood_dark") for a, b in zip(rail_ends, rail_ends[1:])]
    return join(parts)


def _split_wall(start, end, step):
    """Divides a wall into pieces of about `step` metres, so that it can follow a slope. Returns both ends of each."""
    points = np.linspace(start, end, max(2, int(np.linalg.norm(np.subtract(end, start)) / step) + 1))
    return list(zip(points, points[1:]))


def wall_pieces(walls):
    """Divides the walls of an arena's layout into short pieces, so that only those that block the view are hidden.
    Returns the height and both ends of each."""
    return [(wall["Height"], a, b) for wall in walls for start, end in zip(wall["Points"], wall["Points"][1:])
            for a, b in _split_wall(start, end, 4)]


WALL_OVERLAP = .18  # how far a part of a stone wall continues inside the next one, which closes gaps at corners


def _stone_row(start, end, width, bottom, stones, ground):
    """A row of stones that share their edges, since gaps and steps between them would look like dark cracks. `stones`
    contains for each how far its first edge is shifted at the bottom and at the top, its top, and its paint."""
    along = (end - start) / np.linalg.norm(end - start)
    across = np.array([along[1], -along[0]])

    def ring(point, low, high, top, size=1.):
        places = [(*(point + across * side * width / 2 * size + along * shift), y) for side, shift, y in
                  ((-1, low, bottom), (1, low, bottom), (1, high, top), (-1, high, top))]
        return [(x, ground(*point) + y, z) for x, z, y in places]

    top, paints = min(stone[2] for stone in stones), [stone[3] for stone in stones]
    joints = np.linspace(start, end, len(stones) + 1)
    inner = [ring(point, *stone[:3]) for point, stone in zip(joints[1:], stones[1:])]
    return loft([ring(start, 0, 0, top - .05, .85), ring(start + along * WALL_OVERLAP, 0, 0, top), *inner,
                 ring(end - along * WALL_OVERLAP, 0, 0, top), ring(end, 0, 0, top - .05, .85)],
                bands=[paints[0], *paints, paints[-1]])


def stone_wall(start, end, height=3.1, ground=lambda x, z: 0., crenels=True):
    """Three rows of stones with staggered joints."""
    overlap = np.subtract(end, start) / np.hypot(*np.subtract(end, start)) * WALL_OVERLAP
    start, end, parts = start - overlap, end + overlap, []
    for row, length in enumerate((1.4, 1.05, 1.3)):
        bottom, top = (height * edge / 3.3 - .12 for edge in (row, row + 1))
        stones = [(uniform(-.08, .08), uniform(-.08, .08), top + .08, worn("stone", .84, 1.1))
                  for _ in _split_wall(start, end, length)]
        # Each row is slightly wider than the one below, whose top it hides. The lowest reaches into the ground.
        parts.append(_stone_row(start, end, .7 + .006 * row, bottom - (0 if row else .5), stones, ground))
    pieces, foot = _split_wall(start, end, .95), height * .9 - .15  # slightly into the upper row
    width = .7 + .006 * 3  # like another row; the underside of a wider one would look like a dotted line
    if crenels:
        crown = [beam(*((x, ground(x, z) + (foot + height + .25) / 2, z) for x, z in piece), width, height + .25 - foot,
                      worn("stone_dark", 1., 1.2)) for piece in pieces[1::2]]
    else:
        crown = _stone_row(start, end, width, foot, [(0, 0, height * .93 + uniform(.09, .15), worn("moss", 1., 1.2))
                                                     for _ in pieces], ground)
    # A low wall is the foot of a hidden one, and the top stones would seem to float.
    return join(parts, crown if height > 1 else None).shade(0, height + 2, .8, 1.06)


def boulder_wall(start, end, height=3.1, ground=lambda x, z: 0.):
    """Huge stones, with tusks on top."""
    parts = []
    for course, (long, thick) in enumerate(((1.9, 1.35), (1.45, 1.15))):
        for a, b in _split_wall(start, end, long):
            (x, z), along = np.add(a, b) / 2, np.subtract(b, a)
            stone = rock(np.hypot(*along) * uniform(1.35, 1.6), height * uniform(.52, .62), thick, 12)
            parts.append(stone.put(x, ground(x, z) + height * (.42 * course + .04), z,
                                   np.degrees(np.arctan2(-along[1], along[0]))))
            if course:
                tusk = lathe([(.17, 0), (.13, .5), (.01, uniform(.9, 1.2))], 5, "bone")
                parts.append(tusk.rotate("x", uniform(-16, 16)).rotate("z", uniform(-16, 16)).move(
                    a[0], ground(*a) + height * .8, a[1]))
        if height < 1:  # one row is enough for the lowest part of a hidden wall
            return join(parts)
    low, high = ((x, ground(x, z) + height * .3, z) for x, z in (start, end))
    return join(parts, beam(low, high, .6, height * .7, "rock_dark"))  # closes the gaps between the stones


def field_wall(start, end, height=3.1, ground=lambda x, z: 0.):
    """A wall of field stones, with moss on top."""
    return stone_wall(start, end, height * .92, ground, crenels=False)


def wattle(start, end, height=3.1, ground=lambda x, z: 0.):
    """Branches woven between posts, overgrown with ivy."""
    parts, along = [], np.subtract(end, start) / np.linalg.norm(np.subtract(end, start))
    across = np.array([along[1], -along[0]])
    for i, (a, b) in enumerate(_split_wall(start, end, 1.15)):
        tall = height * uniform(.94, 1.1)
        post = lathe([(.17, -.4), (.14, tall - .25), (.02, tall)], 5, worn("wood_dark"))
        parts.append(post.move(a[0], ground(*a), a[1]))
        for row in range(4):
            bow = across * .13 * (1 if (i + row) % 2 else -1)
            middle = (a + b) / 2 + bow
            y = [ground(*point) + .38 + height * row / 4.6 for point in (a, middle, b)]
            parts.append(tube([(a[0], y[0], a[1]), (middle[0], y[1], middle[1]), (b[0], y[2], b[1])], .25, 4,
                              worn("wood", .72, 1.)))
        if uniform(0, 1) < .5:
            point = (a + b) / 2
            parts.append(lump(uniform(.45, .75), "oak_dark", 11).move(
                point[0], ground(*point) + height * uniform(.62, .95), point[1]))
    return join(parts).shade(0, height + 2, .72, 1.08)


GATE_WIDTH, GATE_HEIGHT = 4.2, 3.9
GATE_TOWERS = GATE_WIDTH / 2 + 1.4, 2.4  # as obstacles: their distance from the gate's middle, and their width


def _gate_fence(side, height):
    return palisade((side * (GATE_WIDTH / 2 + .1), -.1), (side * (GATE_WIDTH / 2 + 2.6), -.1), height)


def gate_tower(side):
    return join(tower(5.6).move(side * (GATE_WIDTH / 2 + 1.35)), _gate_fence(side, 3.2))


def gate_tower_foot(side):
    return join(tower_foot().move(side * (GATE_WIDTH / 2 + 1.35)), _gate_fence(side, .7))


def gate_beam():
    """The beam above the gate."""
    half = GATE_WIDTH / 2
    return join(beam((-half - .4, GATE_HEIGHT, 0), (half + .4, GATE_HEIGHT, 0), .5, paint="wood_dark"),
                beam((-half - .4, GATE_HEIGHT + .75, 0), (half + .4, GATE_HEIGHT + .75, 0), .3, paint="wood"),
                [box(.34, .7, .34, "wood").move(x, GATE_HEIGHT) for x in np.linspace(-half, half, 7)],
                dragon("wood_light", 1.25).move(0, GATE_HEIGHT + 1.35, .35),
                [shield(radius=.5).rotate("x", 90).move(x, GATE_HEIGHT + .05, .34) for x in (-1.35, 1.35)])


def gate_frame():
    return join([gate_tower(side) for side in SIDES], gate_beam())


def gate_leaf(side, stage, for_outline=False):
    """One of the gate's two leaves, with its hinge at the origin. `stage` is the damage, from 0 to 2: more and more
    boards break off, and the others tilt. With `for_outline`, returns a shape without gaps between the boards. The
    game draws the gate's outline around it."""
    half, height = GATE_WIDTH / 2, GATE_HEIGHT - .2
    lost_fraction, tilt = (0, .2, .55)[stage], (0, 3.2, 6.4)[stage]
    boards, shape = [], []
    for i in range(4):
        # All stages must use the same random numbers, so that only the damage differs. A broken board doesn't tilt, so
        # `lean` determines its length instead.
        chance, lean, tone = uniform(0, 1), uniform(-1, 1), uniform(.9, 1.15)
        is_lost = chance < lost_fraction
        tall = height * uniform(.95, 1.) * (.375 + .125 * lean if is_lost else 1)
        shape.append(box(half / 4, tall, .24).move((i + .5) * half / 4, .05))
        plank = box(half / 4 * .95, tall, .24, toned("wood", tone)).shade(0, height, .76, 1.08)
        if is_lost:
            plank = plank.paint(plank.centres()[:, 1] > tall - .2, "wood_light")
        elif stage:
            plank = plank.rotate("z", lean * tilt).move(z=lean * .05 * tilt / 3.2)
        boards.append(plank.move((i + .5) * half / 4, .05))
    irons = [] if stage == 2 and side < 0 else [
        [beam((.08, y, .15), (half - .08, y - .1 * stage * (y > 1), .15), .1, .2, "iron") for y in (.8, 2.7)],
        beam((half - .15, .95, .14), (.1, 2.55, .14), .1, .18, "wood_dark")]
    knob = lathe([(.16, 0), (.05, .12)], 6, "gold").rotate("x", 90).move(half - .3, 1.75, .18) if stage == 0 else None
    leaf = join(shape) if for_outline else join(boards, irons, knob)
    return leaf if side < 0 else leaf.scale(-1, 1, 1)


def gate_rubble(stage):
    """Broken boards on the ground near the gate. They slope down away from it, since the ground may be lower there.
    Each board tilts in another direction, so that snow doesn't cover all of them."""
    return join([box(.42, uniform(1, 1.8), .16, worn("wood"), low=-.7).rotate("x", 90).rotate("z", 5 * i - 15)
                 .rotate("y", uniform(50, 130)).move(uniform(-1.4, 1.4), .07, uniform(.2, .8))
                 for i in range(3 * stage)]).rotate("x", 10)


def key_gate_frame():
    """Posts of cut stones, with a long stone on top."""
    posts = [box(uniform(.44, .54), .62, uniform(.44, .54), worn("rock"), low=row * .6, cut=.05)
             .rotate("y", uniform(-4, 4)).move(side * 1.32) for side in SIDES for row in range(5)]
    lintel = box(3.5, .46, .62, "rock_light", low=2.95, taper=.94, cut=.06)
    crest = join(shield("gold", "rowan", .3, 8).rotate("x", 90),
                 lathe([(.07, 0), (.03, .07)], 6, "iron").rotate("x", 90))
    return join(posts, [box(.72, .2, .72, worn("rock"), cut=.05).move(side * 1.32) for side in SIDES], lintel,
                crest.move(0, 3.2, .33)).shade(0, 3.5, .8, 1.06)


def key_gate_foot():
    return join([box(.72, .5, .72, worn("rock"), cut=.05).move(side * 1.32) for side in SIDES])


def key_gate_grille():
    """It sinks into the ground when the key turns. If it rose, it would cover characters behind the gate."""
    return join([beam((x, 0, 0), (x, 2.9, 0), .11, paint="tar", count=5) for x in np.arange(-1, 1.1, .33)],
                [beam((-1.2, y, 0), (1.2, y, 0), .12, .14, "iron") for y in (.6, 1.5, 2.4)],
                box(.5, .6, .25, "gold").move(0, 1.2, .05), box(.1, .24, .28, "tar").move(0, 1.38, .05))


def pier(length=11., width=2.4):
    """A pier over the water, towards -z."""
    planks = [box(width * uniform(.95, 1.04), .13, .42,
                  worn("wood_light", .78, 1.)).move(uniform(-.05, .05), .95, -i * .46)
              for i in range(int(length / .46))]
    piles = [beam((side * width * .46, -3, -z), (side * width * .46, 1.5 + uniform(-.1, .2), -z), .26,
                  paint="wood_dark", count=6) for side in SIDES for z in np.arange(.6, length, 2.4)]
    return join(planks, piles,
                [beam((side * width * .42, .88, 0), (side * width * .42, .88, -length), .16, paint="wood_dark")
                 for side in SIDES])
