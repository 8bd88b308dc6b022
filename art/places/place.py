"""What arenas and the village have in common: ground by the sea, plants, and an edge that nobody can cross."""
import numpy as np

from kit import chance
from kit.mesh import Mesh, join
from places.land import Land, mountains, water

WEST, EAST, SOUTH, NORTH = -84, 84, -46, 74


class Place:
    """Derived classes have `height` and `field`, the outline of the walkable ground. They fill `things`, `grass`,
    `flags` (each with its team), `covers` (trees, rocks and houses that are hidden when they block the view: the
    position, the mesh, and the lowest part that remains, if any), `fires` (x, y, z, range), `walls` (pieces that are
    hidden when they block the view, each with the lowest part that remains), `woods` (distant trees, one by one) and
    `points` (the positions and rotations, by name)."""

    def __init__(self, paths, yards):
        self.land = Land(WEST, EAST, SOUTH, NORTH, self.height, paths, yards, self.has_calm_cliffs, self.sand)
        self.ground, self.mountains = self.land.mesh, mountains(**self.horizon)
        self.flags, self.covers, self.fires, self.walls, self.woods, self.points = [], [], [], [], [], {}

    def outside(self, x, z):
        """Returns the distance from the field in metres, which is negative inside."""
        x, z = np.asarray(x, float), np.asarray(z, float)
        edges = np.concatenate([self.field, np.roll(self.field, -1, 0)], 1).T.reshape(4, -1, *[1] * x.ndim)
        left, low, right, high = edges  # relative to each point
        along_x, along_z, way_x, way_z = right - left, high - low, x - left, z - low
        share = np.clip((way_x * along_x + way_z * along_z) / (along_x ** 2 + along_z ** 2), 0, 1)
        distance = np.sqrt(((way_x - share * along_x) ** 2 + (way_z - share * along_z) ** 2).min(0))
        slope = along_x / np.where(along_z == 0, 1, along_z)  # prevents characters from crossing a flat edge
        passed = ((low > z) != (high > z)) & (way_x < slope * way_z)
        return np.where(passed.sum(0) % 2 == 1, -distance, distance)

    def scattered(self, kinds, count, is_place, sizes=(.8, 1.15), sunk=0., west=-50, east=50, south=-18, north=46,
                  lowest=-99.):
        """Places `kinds` at random positions. `is_place` checks many positions at once. `lowest` is the minimum height,
        for floating things."""
        x, z = chance.between(west, east, count * 60), chance.between(south, north, count * 60)
        fitting = np.flatnonzero(is_place(x, z))[:count]
        x, z = x[fitting], z[fitting]
        return [chance.one_of(kinds).put(*place, chance.between(0, 360), chance.between(*sizes))
                for place in zip(x, np.maximum(self.height(x, z), lowest) - sunk, z)]

    def fence(self):
        """An invisible wall around the field, too high to jump over."""
        walls = []
        for (x0, z0), (x1, z1) in zip(self.field, np.roll(self.field, -1, 0)):
            walls += [[(x0, -8, z0), (x1, -8, z1), (x1, 40, z1)], [(x0, -8, z0), (x1, 40, z1), (x0, 40, z0)]]
        sheet = Mesh.of(np.array(walls, float))
        return join(sheet, sheet.flipped())

    has_calm_cliffs = False  # made of a few large planes
    sand = 1.62  # the maximum height of sand
    horizon = {}  # the differences of its mountains
    shore = -6  # there is no water farther north

    def sea(self):
        """Returns the mesh, and the depth at each vertex."""
        return water(self.height, WEST - 6, EAST + 6, SOUTH - 24, self.shore)
