"""What an arena and the village have in common: ground by the sea, things that grow on it, an edge that nobody
passes."""
import numpy as np

from kit import chance
from kit.mesh import Mesh, join
from places.land import Land, mountains, water

WEST, EAST, SOUTH, NORTH = -84, 84, -46, 74


class Place:
    """Who derives from it has `height` and `field`, the outline of the ground that people walk on, and fills `things`,
    `grass`, `flags` (each with its team), `covers` (trees, rocks and houses that give way to the eye: where each stands,
    its mesh, and the foot that is left of it, if any), `fires` (x, y, z, reach), `walls` (pieces that give way to the
    eye, each with the foot that is left of it), `woods` (its distant trees, one by one) and `points` (by name: where,
    and how it is turned)."""

    def __init__(self, paths, yards):
        self.land = Land(WEST, EAST, SOUTH, NORTH, self.height, paths, yards, self.has_calm_cliffs, self.sand)
        self.ground, self.mountains = self.land.mesh, mountains(**self.horizon)
        self.flags, self.covers, self.fires, self.walls, self.woods, self.points = [], [], [], [], [], {}

    def outside(self, x, z):
        """Metres outside the field; less than 0 in it."""
        x, z = np.asarray(x, float), np.asarray(z, float)
        edges = np.concatenate([self.field, np.roll(self.field, -1, 0)], 1).T.reshape(4, -1, *[1] * x.ndim)
        left, low, right, high = edges  # beside each point
        along_x, along_z, way_x, way_z = right - left, high - low, x - left, z - low
        share = np.clip((way_x * along_x + way_z * along_z) / (along_x ** 2 + along_z ** 2), 0, 1)
        distance = np.sqrt(((way_x - share * along_x) ** 2 + (way_z - share * along_z) ** 2).min(0))
        slope = along_x / np.where(along_z == 0, 1, along_z)  # nobody passes a level edge
        passed = ((low > z) != (high > z)) & (way_x < slope * way_z)
        return np.where(passed.sum(0) % 2 == 1, -distance, distance)

    def scattered(self, kinds, count, is_place, sizes=(.8, 1.15), sunk=0., west=-50, east=50, south=-18, north=46,
                  lowest=-99.):
        """Any of `kinds` at chance places. `is_place` answers for many at once. `lowest`: of all, where some float."""
        x, z = chance.between(west, east, count * 60), chance.between(south, north, count * 60)
        fitting = np.flatnonzero(is_place(x, z))[:count]
        x, z = x[fitting], z[fitting]
        return [chance.one_of(kinds).put(*place, chance.between(0, 360), chance.between(*sizes))
                for place in zip(x, np.maximum(self.height(x, z), lowest) - sunk, z)]

    def fence(self):
        """Round the field, too high to leap over."""
        walls = []
        for (x0, z0), (x1, z1) in zip(self.field, np.roll(self.field, -1, 0)):
            walls += [[(x0, -8, z0), (x1, -8, z1), (x1, 40, z1)], [(x0, -8, z0), (x1, 40, z1), (x0, 40, z0)]]
        sheet = Mesh.of(np.array(walls, float))
        return join(sheet, sheet.flipped())

    has_calm_cliffs = False  # of few large planes
    sand = 1.62  # up to this height it lies
    horizon = {}  # what its mountains differ in
    shore = -6  # no water lies farther north

    def sea(self):
        """The mesh, and the depth at each corner."""
        return water(self.height, WEST - 6, EAST + 6, SOUTH - 24, self.shore)
