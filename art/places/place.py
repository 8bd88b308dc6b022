"""What an arena and the village have in common: ground by the sea, things that grow on it, an edge that nobody
passes."""
import numpy as np

from kit import chance
from kit.mesh import Mesh, join
from places.land import Land, mountains, water

WEST, EAST, SOUTH, NORTH = -84, 84, -46, 74


class Place:
    """Who derives from it has `height` and `field`, the outline of the ground that people walk on, and fills `things`,
    `grass`, `flags` (by team), `crowns` (where a tree stands, and its leaves, which give way to the eye), `fires`
    (x, y, z, reach), `woods` (its distant trees, one by one) and `points` (by name: where, and how it is turned)."""

    def __init__(self, paths, yards):
        self.land = Land(WEST, EAST, SOUTH, NORTH, self.height, paths, yards)
        self.ground, self.mountains = self.land.mesh, mountains()
        self.flags, self.crowns, self.fires, self.woods, self.points = {}, [], [], [], {}

    def outside(self, x, z):
        """Metres outside the field; less than 0 in it."""
        points = np.stack([np.asarray(x, float), np.asarray(z, float)], -1)
        distance, inside = np.full(points.shape[:-1], 999.), np.zeros(points.shape[:-1], bool)
        for start, end in zip(self.field, np.roll(self.field, -1, 0)):
            along = end - start
            share = np.clip(((points - start) @ along) / (along @ along), 0, 1)
            distance = np.minimum(distance, np.linalg.norm(points - start - share[..., None] * along, axis=-1))
            if start[1] != end[1]:
                crossing = start[0] + along[0] * (points[..., 1] - start[1]) / along[1]
                inside ^= ((start[1] > points[..., 1]) != (end[1] > points[..., 1])) & (points[..., 0] < crossing)
        return np.where(inside, -distance, distance)

    def scattered(self, kinds, count, is_place, sizes=(.8, 1.15), sunk=0., west=-50, east=50, south=-18, north=46):
        """Any of `kinds` at chance places. `is_place` answers for many at once."""
        x, z = chance.between(west, east, count * 60), chance.between(south, north, count * 60)
        fitting = np.flatnonzero(is_place(x, z))[:count]
        x, z = x[fitting], z[fitting]
        return [chance.one_of(kinds).put(*place, chance.between(0, 360), chance.between(*sizes))
                for place in zip(x, self.height(x, z) - sunk, z)]

    def fence(self):
        """Round the field, too high to leap over."""
        walls = []
        for (x0, z0), (x1, z1) in zip(self.field, np.roll(self.field, -1, 0)):
            walls += [[(x0, -8, z0), (x1, -8, z1), (x1, 40, z1)], [(x0, -8, z0), (x1, 40, z1), (x0, 40, z0)]]
        sheet = Mesh.of(np.array(walls, float))
        return join(sheet, sheet.flipped())

    def sea(self):
        """The mesh, and the depth at each corner."""
        return water(self.height, WEST - 6, EAST + 6, SOUTH - 24, -6)
