"""Creates what arenas and the village have in common: ground by the sea, plants, and an edge that nobody can cross."""
import numpy as np

from kit import rng
from kit.mesh import Mesh, join
from places.land import Land, mountains, water

WEST, EAST, SOUTH, NORTH = -84, 84, -46, 74


class Landscape:
    """Derived classes have the function `height(x, z)` of the ground, and `field`, the outline of its walkable part.
    They fill `things` (all objects that aren't in the other members), `grass`, `flags` (each with its team), `covers`
    (trees, rocks and houses that are hidden when they block the view: the position, the mesh, and the lowest part that
    remains, if any), `fires` (x, y, z, range), `walls` (pieces that are hidden when they block the view, each with the
    lowest part that remains), `woods` (distant trees, one by one) and `points` (the positions and rotations, by
    name)."""

    def __init__(self, paths, yards):
        self.land = Land(WEST, EAST, SOUTH, NORTH, self.height, paths, yards, self.has_calm_cliffs, self.sand)
        self.ground, self.mountains = self.land.mesh, mountains(**self.horizon)
        self.flags, self.covers, self.fires, self.walls, self.woods, self.points = [], [], [], [], [], {}

    def outside(self, x, z):
        """Returns the distance from the field in metres, which is negative inside."""
        x, z = np.asarray(x, float), np.asarray(z, float)
        edges = np.concatenate([self.field, np.roll(self.field, -1, 0)], 1).T
        start_x, start_z, end_x, end_z = edges.reshape(4, -1, *[1] * x.ndim)  # each edge is compared with each point
        edge_x, edge_z, offset_x, offset_z = end_x - start_x, end_z - start_z, x - start_x, z - start_z
        t = np.clip((offset_x * edge_x + offset_z * edge_z) / (edge_x ** 2 + edge_z ** 2), 0, 1)
        distance = np.sqrt(((offset_x - t * edge_x) ** 2 + (offset_z - t * edge_z) ** 2).min(0))
        # A ray along X from inside crosses an odd number of edges. It crosses none that are parallel to it, so their
        # `slope` can have any value.
        slope = edge_x / np.where(edge_z == 0, 1, edge_z)
        is_crossed = ((start_z > z) != (end_z > z)) & (offset_x < slope * offset_z)
        return np.where(is_crossed.sum(0) % 2 == 1, -distance, distance)

    def scattered(self, kinds, count, is_place, sizes=(.8, 1.15), sunk=0., west=-50, east=50, south=-18, north=46,
                  lowest=-99.):
        """Places `kinds` at random positions. `is_place` takes arrays of x and z, and returns for each position whether
        it is suitable. `lowest` is the minimum height, for floating things."""
        x, z = rng.uniform(west, east, count * 60), rng.uniform(south, north, count * 60)
        fitting = np.flatnonzero(is_place(x, z))[:count]
        x, z = x[fitting], z[fitting]
        return [rng.choice(kinds).put(*position, rng.uniform(0, 360), rng.uniform(*sizes))
                for position in zip(x, np.maximum(self.height(x, z), lowest) - sunk, z)]

    def fence(self):
        """An invisible wall around the field, too high to jump over."""
        walls = []
        for (x0, z0), (x1, z1) in zip(self.field, np.roll(self.field, -1, 0)):
            walls += [[(x0, -8, z0), (x1, -8, z1), (x1, 40, z1)], [(x0, -8, z0), (x1, 40, z1), (x0, 40, z0)]]
        sheet = Mesh.of(np.array(walls, float))
        return join(sheet, sheet.flipped())

    has_calm_cliffs = False  # made of a few large planes
    sand = 1.62  # the maximum height of sand
    horizon = {}  # arguments for `mountains`
    shore = -6  # there is no water farther north

    def sea(self):
        """Returns the mesh, and the depth at each vertex."""
        return water(self.height, WEST - 6, EAST + 6, SOUTH - 24, self.shore)
