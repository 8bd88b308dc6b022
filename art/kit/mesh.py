"""The triangle mesh that all scripts build, paint and deform. Lengths are in metres, y points up, and the front is at
+z. Each vertex has everything that the shaders need."""
import dataclasses

import numpy as np

from kit import rng
from kit.colours import colour

METAL = 1.
GLOW = 2.
WATER = 3.  # in models, its vertices contain the water's depth instead of the ambient occlusion


def unit(vectors):
    vectors = np.asarray(vectors, float)
    return vectors / np.maximum(np.linalg.norm(vectors, axis=-1, keepdims=True), 1e-12)


def cross(first, second):
    """Like numpy's function, which takes four times as long for a few vectors."""
    first, second, yzx = np.asarray(first), np.asarray(second), (1, 2, 0)
    return (first * second.take(yzx, -1) - first.take(yzx, -1) * second).take(yzx, -1)


def rotation(axis, degrees):
    """Returns the matrix for a counter-clockwise rotation, seen from the end of the axis. Several angles give several
    matrices."""
    cosine, sine = np.cos(np.radians(degrees)), np.sin(np.radians(degrees))
    fixed, first, second = dict(x=(0, 1, 2), y=(1, 2, 0), z=(2, 0, 1))[axis]
    matrix = np.zeros((*np.shape(degrees), 3, 3))
    matrix[..., fixed, fixed] = 1
    matrix[..., first, first] = matrix[..., second, second] = cosine
    matrix[..., first, second], matrix[..., second, first] = -sine, sine
    return matrix


@dataclasses.dataclass
class Mesh:
    """All operations return a new mesh."""
    points: np.ndarray   # triangle, vertex, xyz
    normals: np.ndarray  # triangle, vertex, xyz
    colours: np.ndarray  # triangle, vertex, red green blue and the fraction of the team's colour
    surface: np.ndarray  # triangle, vertex: 0 (matt) to METAL, GLOW or WATER; negative: see swaying
    weights: np.ndarray  # triangle, vertex, the weight of each bone; rigid meshes have no bones

    @staticmethod
    def of(triangles, paint="bone", surface=0., normals=None, weights=None):
        points = np.asarray(triangles, float).reshape(-1, 3, 3)
        count = len(points)
        colours = np.array(paint if isinstance(paint, np.ndarray) and paint.ndim == 3 else
                           np.broadcast_to(colour(paint), (count, 3, 4)), float)
        if normals is None:
            normals = np.repeat(face_normals(points)[:, None], 3, 1)
        if weights is None:
            weights = np.zeros((count, 3, 0))
        return Mesh(points, normals, colours, np.full((count, 3), float(surface)), weights)

    def replace(self, **changes):
        return dataclasses.replace(self, **changes)

    def __len__(self):
        return len(self.points)

    # ---- Position and shape

    def move(self, x=0., y=0., z=0.):
        return self.replace(points=self.points + np.array([x, y, z], float))

    def rotate(self, axis, degrees):
        return self.transform(rotation(axis, degrees))

    def transform(self, matrix, offset=(0, 0, 0)):
        matrix = np.asarray(matrix, float)
        return self.replace(points=self.points @ matrix.T + offset, normals=self.normals @ matrix.T)

    def scale(self, x, y=None, z=None):
        factors = np.array([x, x if y is None else y, x if z is None else z], float)
        scaled = self.replace(points=self.points * factors, normals=unit(self.normals / factors))
        return scaled.reverse_winding() if np.prod(factors) < 0 else scaled

    def put(self, x, y, z, yaw=0., size=1.):
        """Scales the mesh, rotates it around y by `yaw` degrees, and moves it."""
        return self.scale(size).rotate("y", yaw).move(x, y, z)

    def deform(self, function):
        """`function` gets the positions of all vertices in rows, and returns new ones."""
        points = function(self.points.reshape(-1, 3)).reshape(-1, 3, 3)
        return self.replace(points=points, normals=np.repeat(face_normals(points)[:, None], 3, 1))

    def reverse_winding(self):
        """Reverses the order of the vertices in each triangle. The normals keep their directions."""
        return self.replace(points=self.points[:, ::-1], normals=self.normals[:, ::-1], colours=self.colours[:, ::-1],
                            surface=self.surface[:, ::-1], weights=self.weights[:, ::-1])

    def flipped(self):
        """Returns the other side of a surface."""
        back = self.reverse_winding()
        return back.replace(normals=-back.normals)

    def with_back(self, distance=.01):
        """Adds a second side close behind a cloth. Vertices at the same position stay together, since the sun would
        shine through gaps."""
        _, indices = np.unique(self.points.reshape(-1, 3).round(4), axis=0, return_inverse=True)
        normals = np.zeros((indices.max() + 1, 3))  # one for each position
        np.add.at(normals, indices, self.normals.reshape(-1, 3))
        back = self.points - unit(normals)[indices].reshape(self.points.shape) * distance
        return join(self, self.replace(points=back).flipped())

    def select(self, mask):
        """Returns the triangles for which `mask` is true."""
        return Mesh(self.points[mask], self.normals[mask], self.colours[mask], self.surface[mask],
                    self.weights[mask])

    def centres(self):
        return self.points.mean(1)

    def face_normals(self):
        return face_normals(self.points)

    def size(self):
        return np.ptp(self.points.reshape(-1, 3), 0)

    # ---- Paint

    def paint(self, mask, new_colour):
        colours = self.colours.copy()
        colours[mask] = colour(new_colour)
        return self.replace(colours=colours)

    def tint(self, factors):
        """Multiplies the colours. `factors` can be for each triangle, vertex or channel."""
        colours = self.colours.copy()
        colours[..., :3] = np.clip(colours[..., :3] * factors, 0, 1)
        return self.replace(colours=colours)

    def shade(self, bottom, top, bottom_tone=.72, top_tone=1.06):
        """Makes the mesh darker at the bottom and lighter at the top, so that it seems to stand on the ground."""
        height = np.clip((self.points[..., 1] - bottom) / (top - bottom), 0, 1)[..., None]
        return self.tint(bottom_tone + (top_tone - bottom_tone) * height)

    def vary(self, amount=.04):
        """Slightly changes the tone of each facet at random."""
        return self.tint(rng.uniform(1 - amount, 1 + amount, (len(self), 1, 1)))

    def glowing(self):
        return self.replace(surface=np.full((len(self), 3), GLOW))

    def swaying(self, strengths):
        """Lets the wind move the mesh. `strengths` are for the whole mesh or for each vertex. Vertices at the same
        position need the same strength, or the mesh tears."""
        return self.replace(surface=np.zeros((len(self), 3)) - np.maximum(strengths, 0))

    # ---- Light

    def with_spherical_normals(self, x, y, z, weight=.6):
        """Lights foliage like a single ball around this point. With normals for each facet, it would look like a
        boulder."""
        outwards = unit(self.points - np.array([x, y, z], float))
        return self.replace(normals=unit(outwards * weight + self.normals * (1 - weight)))

    def with_upward_normals(self):
        """Lights grass like the ground below it."""
        return self.replace(normals=np.broadcast_to((0., 1., 0.), self.normals.shape).copy())


def face_normals(points):
    return unit(cross(points[:, 1] - points[:, 0], points[:, 2] - points[:, 0]))


def join(*parts):
    """Returns one mesh of all parts, which may be in nested lists."""
    def flatten(items):
        for item in items:
            if isinstance(item, Mesh):
                yield item
            elif item is not None:
                yield from flatten(item)
    meshes = list(flatten(parts))
    bone_count = max(mesh.weights.shape[2] for mesh in meshes)
    weights = [mesh.weights if mesh.weights.shape[2] == bone_count else np.zeros((len(mesh), 3, bone_count))
               for mesh in meshes]
    return Mesh(*(np.concatenate([getattr(mesh, name) for mesh in meshes])
                  for name in ("points", "normals", "colours", "surface")), np.concatenate(weights))
