"""Triangles in metres. y points up, and the front is at +z. Each vertex has everything that the shaders need."""
import dataclasses

import numpy as np

from kit import chance
from kit.colours import colour

METAL = 1.
GLOW = 2.
WATER = 3.  # the vertices contain the depth instead of the share of open sky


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
    points: np.ndarray   # triangle, corner, xyz
    normals: np.ndarray  # triangle, corner, xyz
    colours: np.ndarray  # triangle, corner, red green blue team
    surface: np.ndarray  # triangle, corner: 0 (matt) to METAL, GLOW or WATER; negative: see swaying
    bones: np.ndarray    # triangle, corner, weight of each joint; None for rigid meshes

    @staticmethod
    def of(triangles, paint="bone", surface=0., normals=None, bones=None):
        points = np.asarray(triangles, float).reshape(-1, 3, 3)
        count = len(points)
        colours = np.array(paint if isinstance(paint, np.ndarray) and paint.ndim == 3 else
                           np.broadcast_to(colour(paint), (count, 3, 4)), float)
        if normals is None:
            normals = np.repeat(facets(points)[:, None], 3, 1)
        if bones is None:
            bones = np.zeros((count, 3, 0))
        return Mesh(points, normals, colours, np.full((count, 3), float(surface)), bones)

    def but(self, **changes):
        return dataclasses.replace(self, **changes)

    def __len__(self):
        return len(self.points)

    # ---- Position and shape

    def move(self, x=0., y=0., z=0.):
        return self.but(points=self.points + np.array([x, y, z], float))

    def turn(self, axis, degrees):
        return self.transform(rotation(axis, degrees))

    def transform(self, matrix, place=(0, 0, 0)):
        matrix = np.asarray(matrix, float)
        return self.but(points=self.points @ matrix.T + place, normals=self.normals @ matrix.T)

    def scale(self, x, y=None, z=None):
        factors = np.array([x, x if y is None else y, x if z is None else z], float)
        scaled = self.but(points=self.points * factors, normals=unit(self.normals / factors))
        return scaled.inside_out() if np.prod(factors) < 0 else scaled

    def put(self, x, y, z, turn=0., size=1.):
        return self.scale(size).turn("y", turn).move(x, y, z)

    def bend(self, function):
        """`function` returns new points for old ones, both in rows."""
        points = function(self.points.reshape(-1, 3)).reshape(-1, 3, 3)
        return self.but(points=points, normals=np.repeat(facets(points)[:, None], 3, 1))

    def inside_out(self):
        """Reverses the order of the corners, but keeps normals that were set."""
        return self.but(points=self.points[:, ::-1], normals=self.normals[:, ::-1], colours=self.colours[:, ::-1],
                        surface=self.surface[:, ::-1], bones=self.bones[:, ::-1])

    def flipped(self):
        """Returns the other side of a surface."""
        back = self.inside_out()
        return back.but(normals=-back.normals)

    def with_back(self, distance=.01):
        """Adds a second side close behind a cloth. Corners that meet stay together, since the sun would shine through
        gaps."""
        _, indices = np.unique(self.points.reshape(-1, 3).round(4) + 0., axis=0, return_inverse=True)
        normals = np.zeros((indices.max() + 1, 3))  # one for each position
        np.add.at(normals, indices, self.normals.reshape(-1, 3))
        back = self.points - unit(normals)[indices].reshape(self.points.shape) * distance
        return join(self, self.but(points=back).flipped())

    def only(self, chosen):
        return Mesh(self.points[chosen], self.normals[chosen], self.colours[chosen], self.surface[chosen],
                    self.bones[chosen])

    def centres(self):
        return self.points.mean(1)

    def facets(self):
        return facets(self.points)

    def size(self):
        return np.ptp(self.points.reshape(-1, 3), 0)

    # ---- Paint

    def paint(self, chosen, with_colour):
        colours = self.colours.copy()
        colours[chosen] = colour(with_colour)
        return self.but(colours=colours)

    def tint(self, factors):
        """`factors` can be for each triangle, corner or channel."""
        colours = self.colours.copy()
        colours[..., :3] = np.clip(colours[..., :3] * factors, 0, 1)
        return self.but(colours=colours)

    def shade(self, low, high, foot=.72, top=1.06):
        """Darker at the bottom and lighter at the top, so that objects seem to stand on the ground."""
        height = np.clip((self.points[..., 1] - low) / (high - low), 0, 1)[..., None]
        return self.tint(foot + (top - foot) * height)

    def vary(self, share=.04):
        """Slightly changes the tone of each facet."""
        return self.tint(chance.between(1 - share, 1 + share, (len(self), 1, 1)))

    def glowing(self):
        return self.but(surface=np.full((len(self), 3), GLOW))

    def swaying(self, shares):
        """Moves in the wind. `shares` of its strength are for the whole mesh or for each corner. Corners at the same
        position need the same share, or the mesh tears."""
        return self.but(surface=np.zeros((len(self), 3)) - np.maximum(shares, 0))

    # ---- Light

    def lit_as_ball(self, x, y, z, share=.6):
        """Lights foliage as a single round shape. With normals for each facet, it would look like a boulder."""
        outwards = unit(self.points - np.array([x, y, z], float))
        return self.but(normals=unit(outwards * share + self.normals * (1 - share)))

    def lit_from_above(self):
        """Lights grass like the ground below it."""
        return self.but(normals=np.broadcast_to((0., 1., 0.), self.normals.shape).copy())


def facets(points):
    return unit(cross(points[:, 1] - points[:, 0], points[:, 2] - points[:, 0]))


def join(*parts):
    """Returns one mesh of all parts, which may be in nested lists."""
    def flat(things):
        for thing in things:
            if isinstance(thing, Mesh):
                yield thing
            elif thing is not None:
                yield from flat(thing)
    meshes = list(flat(parts))
    joints = max(mesh.bones.shape[2] for mesh in meshes)
    bones = [mesh.bones if mesh.bones.shape[2] == joints else np.zeros((len(mesh), 3, joints)) for mesh in meshes]
    return Mesh(*(np.concatenate([getattr(mesh, name) for mesh in meshes])
                  for name in ("points", "normals", "colours", "surface")), np.concatenate(bones))
