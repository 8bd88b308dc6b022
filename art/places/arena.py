"""Creates the model of a whole arena from the layout file that the battle uses as well. Models are in a right-handed
space, where the arena's x points to the left, so the layout's x and `Turn` change their signs."""
import json
from itertools import combinations
from pathlib import Path

import numpy as np
from scipy.spatial import ConvexHull

from kit import rng
from kit.mesh import join, rotation
from kit.shapes import box, lathe, loft, noise, ring, rock, smooth_step
from places import plants, props
from places.coasts import COASTS, flagstones
from places.houses import GATE_TOWERS, GATE_WIDTH, House, gate_frame, gate_leaf, wall_pieces
from places.land import terraces
from places.landscape import Landscape
from places.regions import COVERS, REGIONS
from places.ships import Ship

ARENAS = Path(__file__).resolve().parents[2] / "content/arenas"
WALKER_RADIUS = .4  # the radius of characters: their centre stays this far away from obstacles
HALF_WALL = .5  # half the thickness of walls
FIRES = dict(lantern=(2.2, 5.5), bonfire=(1.2, 10.))  # the height of the flames, and the range of their light


def layout_file(name):
    """Returns the file with the positions of all objects in an arena."""
    return ARENAS / f"{name}.json"


def rock_positions(field):
    """Returns positions every few metres along the field's edge, except at the sea, and the directions outwards."""
    positions, along = [], 0.
    for start, end in zip(field, np.roll(field, -1, 0)):
        length = np.linalg.norm(end - start)
        outwards = np.array([(end - start)[1], -(end - start)[0]]) / length
        if np.dot(outwards, start - field.mean(0)) < 0:
            outwards = -outwards
        while along < length and outwards[1] > -.7:
            positions.append((start + (end - start) * along / length, outwards))
            along += 4.3
        along = max(along - length, 0)
    return positions


def close_gap(outline, start, end):
    """Closes the gap between an object and a wall if it is too narrow for characters. The slanted ends let them slide
    past."""
    length = np.hypot(*(end - start))
    x, z = (end - start) / length
    along, distances = (outline - start) @ (x, z), np.abs((outline - start) @ (-z, x))
    if distances.min() < HALF_WALL + 2 * WALKER_RADIUS and along.max() > 0 and along.min() < length:
        feet = np.clip([(along - distances).min(), (along + distances).max()], 0, length) / length
        yield np.concatenate([outline, start + np.outer(feet, end - start)])


class Arena(Landscape):
    """`ground` is another arena whose layout is used instead of its own."""

    def __init__(self, name, ground=None):
        self.layout = json.loads(layout_file(ground or name).read_text())
        self.region, self.coast = REGIONS[name], COASTS[name]
        self.sand, self.horizon = self.coast.sand, self.coast.mountains
        terrain = self.layout["Ground"]
        # The points of the shoreline, and the height of the ground by its distance from there.
        self._shoreline, self._heights = (np.array(terrain[key], float) for key in ("Shore", "Heights"))
        self.shore = max(self.shore, self._shoreline[:, 1].max() + 2)  # the northern end of the water
        self.field = np.array(terrain["Field"], float) * [-1, 1]
        rng.seed(name)
        self._plateaus = ()  # for `height`, which _flatten calls
        self._plateaus = self._flatten()
        self._roads = [(road["Points"], road["HalfWidth"]) for road in terrain["Ways"]]
        paths = [([(-x, z) for x, z in points], half_width) for points, half_width in self._roads]
        yards = [(-yard["At"][0], yard["At"][1], yard["Radius"]) for yard in terrain["Yards"]]
        super().__init__(paths, yards)
        self.flags = self._flags()
        trees = self._trees()
        self.walls, props = self._walls(), self._props()
        self.covers = trees + self._rocks()
        self.woods = [tree for kind in self._woods() for tree in kind]
        self.things = join(props, self._strewn(), self._landmarks(), self._afloat(), *self._paving())
        self.grass = join(self._grass())
        burning = [(entry["Kind"], x, z) for entry in self.layout["Props"] if entry["Kind"] in FIRES
                   for x, z, _ in entry["Places"]]
        burning += [("bonfire", *entry["At"]) for entry in self.layout["Interactives"]
                    if entry["InteractiveType"] == "Fireplace" and entry.get("IsBurning", True)]
        self.fires = [(*self._ground_position(x, z, FIRES[kind][0]), FIRES[kind][1]) for kind, x, z in burning]

    # ---- The ground

    def inland(self, x, z):
        """Returns the distance from the shore in metres."""
        return z - np.interp(-np.asarray(x), *self._shoreline.T)

    def height(self, x, z):
        """Returns the height of the ground. On the field, it matches the heights that the battle uses, except for a few
        centimetres."""
        inland, outside = self.inland(x, z), self.outside(x, z)
        broad, fine = noise(x * .09, z * .09, 3), noise(x * .3, z * .3, 2, 5)
        level = np.interp(inland, *self._heights.T) + .02 * fine + .12 * fine * smooth_step(0, 4, outside)
        cliffs = terraces(outside - 1.2 - 1.2 * broad, *self.coast.cliffs) * smooth_step(-9, 2, inland)
        height = level + cliffs * (1 + .12 * broad)
        end = smooth_step(self.coast.ends, self.coast.ends + 9, outside)
        height = height * (1 - end) + np.minimum(height, -4) * end
        for centre, top in self._plateaus:
            weight = smooth_step(6.5, 3.8, np.hypot(x - centre[0], z - centre[1])) * smooth_step(.4, 2.4, outside)
            height = height * (1 - weight) + top * weight
        return height

    def _flatten(self):
        """Levels the ground below landmarks."""
        plateaus = []
        for _, x, z, _ in self.region.landmarks:
            samples = np.array([-x, z]) + 2.5 * np.array([(0, 0), (1, 0), (-1, 0), (0, 1), (0, -1)])
            plateaus.append(((-x, z), float(np.median(self.height(*samples.T)))))
        return plateaus

    def _ground_position(self, x, z, above=0.):
        return -x, self.land.y(-x, z) + above, z

    def put(self, mesh, x, z, yaw=0., size=1., sunk=0.):
        """Takes a position and rotation from the layout."""
        return self.land.put(mesh, -x, z, -yaw, size, sunk)

    # ---- Objects from the layout

    def _walls(self):
        """Returns the pieces of the walls, each with the lowest part, which remains when the piece blocks the view."""
        return [[self.region.wall((-x0, z0), (-x1, z1), tall, self.land.y) for tall in (height, .7)]
                for height, (x0, z0), (x1, z1) in wall_pieces(self.layout["Walls"])]

    def _props(self):
        return [self.put(self.region.thing(entry["Kind"])(), x, z, yaw) for entry in self.layout["Props"]
                if entry["Kind"] not in COVERS and "Team" not in entry for x, z, yaw in entry["Places"]]

    def _trees(self):
        """Creates the field's trees, and its houses that nobody can enter. Trees are hidden as a whole when they block
        the camera, since a bare trunk looks odd. Houses keep their lowest part."""
        covers = [(self.region.cover(entry["Kind"]), placement)
                  for entry in self.layout["Props"] if entry["Kind"] in COVERS for placement in entry["Places"]]
        return [(self._ground_position(x, z), self.put(join(cover.make()), x, z, yaw),
                 cover.foot and self.put(cover.foot(), x, z, yaw)) for cover, (x, z, yaw) in covers]

    def _flags(self):
        return [(entry["Team"], self.put(self.region.thing(entry["Kind"])(), *placement))
                for entry in self.layout["Props"] if "Team" in entry for placement in entry["Places"]]

    # Houses, ships, hearths and gates are separate files in the game. These functions are for pictures and lightmaps.

    def houses(self):
        return [self.put(House(length=house["Length"], width=house["Width"],
                               **self.region.house(house["Look"])).whole(),
                         *house["At"], house["Turn"]) for house in self.layout["Houses"]]

    def ships(self, team):
        ship = Ship().whole()
        return [self.put(ship, *entry["At"], entry["Turn"]) for entry in self.layout["Drakkars"]
                if entry["Team"] == team]

    def hearths(self):
        hearth = join(self.region.thing("fireplace")(), props.hearth_fire())
        return [self.put(hearth, *entry["At"]) for entry in self.layout["Interactives"]
                if entry["InteractiveType"] == "Fireplace"]

    def gates(self):
        gate = join(gate_frame(), [gate_leaf(side, 0).move(side * GATE_WIDTH / 2) for side in props.SIDES])
        return [self.put(gate, *entry["At"], entry["Turn"]) for entry in self.layout["Breakables"]
                if entry["BreakableType"] == "Gate"]

    # ---- Plants, and things on the ground

    def _from_houses(self, x, z):
        """Returns the distance from the nearest house in metres."""
        return np.min([np.hypot(x + house["At"][0], z - house["At"][1]) - house["Length"] / 2
                       for house in self.layout["Houses"]] or [np.full_like(x, 99.)], 0)

    def _rocks(self):
        """Large stones at the foot of the cliffs. They reach into the field, so the game hides those that block the
        camera."""
        paint, top, tall = self.coast.boulder
        kinds = [rock(rng.uniform(4, 6), tall * rng.uniform(4, 6.5), rng.uniform(3.2, 5), 18, paint, top)
                 for _ in range(5)]
        rocks = []
        for edge, outwards in rock_positions(self.field):
            x, z = edge + outwards * rng.uniform(2.2, 3.4)
            position = x, self.land.y(*(np.array([x, z]) - outwards * 2.6)) - .9, z
            rocks.append((position, rng.choice(kinds).put(*position, rng.uniform(0, 360), rng.uniform(.75, 1.1)),
                          None))
        return rocks

    def _landmarks(self):
        """Large objects above the field that help players to find their way."""
        return [self.put(build(), x, z, yaw, sunk=.6) for build, x, z, yaw in self.region.landmarks]

    def _woods(self):
        """The trees on the heights."""
        def is_height(x, z):
            outside = self.outside(x, z)
            distance = np.min([np.hypot(x - centre[0], z - centre[1]) for centre, _ in self._plateaus] or
                              [np.full_like(x, 99.)], 0)
            return (outside > 4.5) & (outside < 32) & (self.height(x, z) > 2.4) & (self.land.slope(x, z) < 1.1) & \
                (noise(x * .1, z * .1, 2, 9) > -.35) & (distance > 5)
        return [self.scattered([build(rng.uniform(low, high)) for _ in range(5)], count, is_height, west=-80,
                               east=80, north=72, sunk=.15) for build, low, high, count in self.region.woods]

    def _strewn(self):
        """Small things on the beach and in shallow water."""
        def is_there(low, high):
            return lambda x, z: (low < self.inland(x, z)) & (self.inland(x, z) < high) & \
                (noise(x * .35, z * .35, 2, 1) > .1)
        return [self.scattered([build() for _ in range(6)], count, is_there(low, high), (.5, 1.3), sunk=.03, west=-80,
                               east=80, south=-48, north=-8, lowest=lowest)
                for build, count, low, high, lowest in self.coast.strewn]

    def _afloat(self):
        return [build().put(-x, 0, z, -yaw) for build, x, z, yaw in self.coast.afloat]

    def _paving(self):
        """A slab for each metre of the roads, except where another road has one already."""
        previous_slabs = np.empty((0, 2))
        for points, half_width in self._roads if self.coast.is_paved else ():
            slabs = []
            for start, end in zip(points, points[1:]):
                along = np.subtract(end, start)
                for slab in start + along * np.arange(0, 1, 1 / np.hypot(*along))[:, None]:
                    if (np.hypot(*(previous_slabs - slab).T) > half_width + .4).all():
                        slabs.append(slab)
                        yield self._drape(flagstones(2 * half_width).put(
                            -slab[0], 0, slab[1], -np.degrees(np.arctan2(*along))))
            previous_slabs = np.concatenate([previous_slabs, np.reshape(slabs, (-1, 2))])

    def _drape(self, mesh):
        """Moves the vertices of a flat mesh to the height of the ground."""
        return mesh.deform(lambda points: points + np.outer(self.height(points[:, 0], points[:, 2]), (0, 1, 0)))

    def _grass(self):
        """Grass in clumps, and along the edges of paths."""
        blades = [plants.grass(paint, height) for paint, height in
                  (("grass", .34), ("grass_dark", .42), ("grass_dry", .3), ("grass", .38))]
        flowers = [plants.flower(paint) for paint in self.region.flowers]
        litter = [self.region.litter() for _ in range(5)] if self.region.litter else []
        bushes = [plants.bush(rng.uniform(.4, .6), paint) for paint in ("grass_dark", "moss", "rowan")]

        def is_meadow(x, z):
            edge = self.land.from_path(x, z)
            return (self.height(x, z) > self.coast.sand) & (edge > .35) & (self.outside(x, z) < 1) & \
                ((edge < 1.3) | (noise(x * .3, z * .3, 2, 4) > .25))

        def is_border(x, z):
            return is_meadow(x, z) & (np.abs(self.outside(x, z) + 2.5) < 2) & (self._from_houses(x, z) > 1.5)
        return self.scattered(blades, 1650, is_meadow, (.7, 1.25)) + \
            self.scattered(flowers, 130, is_meadow, (.7, 1.25)) + \
            self.scattered(bushes, 26, is_border, (.7, 1.15), sunk=.05) + \
            (self.scattered(litter, 60, is_meadow, (.7, 1.25)) if litter else [])

    # ---- Obstacles

    def obstacles(self):
        """Returns boxes for walls, and round obstacles for props and trees, so that characters slide past them. Only
        the walls also stop melee hits."""
        walls = []
        for wall in self.layout["Walls"]:
            tall, points = wall["Height"], wall["Points"]
            for (x0, z0), (x1, z1) in zip(points, points[1:]):
                length, yaw = np.hypot(x1 - x0, z1 - z0), np.degrees(np.arctan2(-(x1 - x0), z1 - z0))
                walls.append(self.land.put(box(2 * HALF_WALL, tall + 1, length).move(y=-1), -(x0 + x1) / 2,
                                           (z0 + z1) / 2, yaw))
            walls += [self.put(lathe([(HALF_WALL, -1), (HALF_WALL, tall)], 16), *corner) for corner in points[1:-1]]
        return dict(location=join(walls), props=join([self._block(outline) for outline in self._outlines()]))

    def _outlines(self):
        """Returns the outlines of props, and of the gaps next to them that are too narrow, where characters would get
        stuck."""
        outlines = [np.add((x, z), ring(16, entry["Radius"], entry["Radius"])[:, [0, 2]])
                    for entry in self.layout["Props"] for x, z, _ in entry["Places"]]
        yield from outlines
        for first, second in combinations(outlines, 2):
            if np.hypot(*(first[:, None] - second).T).min() < 2 * WALKER_RADIUS:
                yield np.concatenate([first, second])
        # Gates bring their own obstacles. Their towers only matter for the gaps between them and walls.
        away, wide = GATE_TOWERS
        outlines += [np.add(entry["At"], [(side * away + x * wide / 2, z * wide / 2) for x in props.SIDES
                                          for z in props.SIDES] @ rotation("y", -entry["Turn"])[::2, ::2])
                     for entry in self.layout["Breakables"] if entry["BreakableType"] == "Gate" for side in props.SIDES]
        for wall in self.layout["Walls"]:
            for ends in zip(wall["Points"], wall["Points"][1:]):
                for outline in outlines:
                    yield from close_gap(outline, *np.array(ends))

    def _block(self, outline):
        """Returns a block with this outline from the layout. It is too high to step on."""
        around = -outline[ConvexHull(-outline).vertices]  # changes both signs; the [1, -1] below changes z back
        x, z = outline.mean(0)
        return loft([np.insert(around * [1, -1], 1, self._ground_position(x, z, above)[1], 1) for above in (-.5, 2.1)])
