"""Creates the ground of arenas and of the village: heights from a function, converted to facets and painted by height,
slope and distance to the paths. Also creates the sea, and the mountains on the horizon."""
import numpy as np

from kit import rng
from kit.colours import colour, mix
from kit.mesh import WATER, Mesh, join, unit
from kit.shapes import loft, noise, ring, smooth_step


def terraces(past_edge, width, height, count):
    """Terraced cliffs: returns their height at a distance behind their edge in metres."""
    steps = np.clip(past_edge / width, 0, None)
    return height * np.minimum(np.floor(steps) + smooth_step(.25, .8, steps % 1), count)


class Land:
    """`height` returns y for arrays of x and z. `paths` are ([(x, z), ...], half width). `yards` are (x, z, radius).
    `sand` is the maximum height of sand. Calm cliffs are made of a few large planes."""

    def __init__(self, west, east, south, north, height, paths=(), yards=(), has_calm_cliffs=False, sand=1.62,
                 cell=1.25):
        self.height, self._paths, self._yards, self._sand, self._cell = height, paths, yards, sand, cell
        self._has_calm_cliffs = has_calm_cliffs
        x, z = np.meshgrid(np.arange(west, east + .01, cell), np.arange(south, north + .01, cell), indexing="ij")
        is_shifted = np.zeros_like(x, bool)
        is_shifted[1:-1, 1:-1] = True
        if has_calm_cliffs:
            is_shifted &= self.slope(x, z) < 1.2
        x, z = (line + rng.uniform(-.3 * cell, .3 * cell, x.shape) * is_shifted for line in (x, z))
        self._vertices = np.stack([x, height(x, z), z], -1)
        self.mesh = self._paint(Mesh.of(_cells(self._vertices)))

    def y(self, x, z):
        return float(self.height(np.array([float(x)]), np.array([float(z)]))[0])

    def profile(self, x):
        """Returns the vertices on the line that is nearest to this x, from south to north."""
        return self._vertices[np.abs(self._vertices[:, 0, 0] - x).argmin()]

    def put(self, mesh, x, z, yaw=0., size=1., sunk=0.):
        return mesh.put(x, self.y(x, z) - sunk, z, yaw, size)

    def slope(self, x, z):
        """Returns how many metres the ground rises or falls per metre."""
        here = self.height(x, z)
        return np.abs(self.height(x + 1, z) - here) + np.abs(self.height(x, z + 1) - here)

    def from_path(self, x, z):
        """Returns the distance to the edge of the nearest path or yard in metres, which is negative on it."""
        x, z = np.asarray(x, float), np.asarray(z, float)
        distance = np.full(np.shape(x), 99.)
        for points, half_width in self._paths:
            for (ax, az), (bx, bz) in zip(points, points[1:]):
                t = np.clip(((x - ax) * (bx - ax) + (z - az) * (bz - az)) / ((bx - ax) ** 2 + (bz - az) ** 2), 0, 1)
                distance = np.minimum(distance,
                                      np.hypot(x - ax - t * (bx - ax), z - az - t * (bz - az)) - half_width)
        for yard_x, yard_z, radius in self._yards:
            distance = np.minimum(distance, np.hypot(x - yard_x, z - yard_z) - radius)
        return distance

    def _paint(self, mesh):
        """Paints the grass, sand and paths by vertex, for soft transitions, and rock by facet."""
        x, y, z = mesh.points.reshape(-1, 3).T
        upwards = np.repeat(mesh.face_normals()[:, 1], 3)
        middle = np.repeat(mesh.centres()[:, 1], 3)
        broad, fine = noise(x * .13, z * .13, 3), noise(x * .42, z * .42, 2, 3)
        colours = np.broadcast_to(colour("grass"), (len(x), 4))

        def blend_in(paint, weight):
            nonlocal colours
            weight = np.clip(weight, 0, 1)[:, None]
            colours = colours * (1 - weight) + (colour(paint) if isinstance(paint, str) else paint) * weight
        blend_in("grass_dark", .45 + broad * .8)
        blend_in("grass_dry", np.clip((fine + broad * .8 - .35) * 1.1, 0, 1) * .75)
        blend_in("moss", np.clip((-fine - broad * .8 - .5) * 1.2, 0, 1) * .7)
        blend_in("sand", (self._sand + .3 * fine - y) / .3)
        blend_in("sand_wet", (.38 - y) / .28)
        blend_in("5F8A80", (-.3 - y) / 1.4)
        distance, dry = self.from_path(x, z) + .35 * fine, smooth_step(1.1, 2.4, y)
        blend_in("grass_dry", smooth_step(3.2, .4, distance) * dry * .6)
        blend_in(mix("path", "sand", .3), smooth_step(1.3, -1.5, distance) * dry)
        tone = (.95 + .1 * np.sin(middle * 1.7 + 2 * broad))[:, None]
        stone = mix("rock", "moss", .45) if self._has_calm_cliffs else mix("rock", "rock_light", .3)
        blend_in(stone * np.c_[tone, tone, tone, np.ones_like(tone)], (.80 - upwards) / .06)
        mesh.colours = np.clip(colours, 0, 1).reshape(-1, 3, 4)
        mesh = mesh.vary(.03)
        return _with_even_cliffs(mesh) if self._has_calm_cliffs else mesh

    def blocks(self, side=20):
        """Divides the ground into square blocks, `side` cells long. Returns the name of each, its triangles in the
        mesh, a simplified mesh to draw from afar, and the maximum error of that mesh in metres. The error includes half
        a cell, since the edges of paths are less precise, too."""
        columns, rows = (count - 1 for count in self._vertices.shape[:2])
        cells = np.indices((columns, rows)).reshape(2, -1) // side
        for i, j in np.ndindex(-(-columns // side), -(-rows // side)):
            vertices = self._vertices[i * side:(i + 1) * side + 1, j * side:(j + 1) * side + 1]
            is_inside = (cells[0] == i) & (cells[1] == j)
            error = _max_deviation(vertices[..., 1]) + self._cell / 2
            yield f"{i}_{j}", np.tile(is_inside, 2), self._paint(Mesh.of(_simplify(vertices))), error

    def collider(self):
        """A simplified mesh, for feet and arrows."""
        coarse = self._vertices[::2, ::2]
        return Mesh.of(_cells(coarse))


def _with_even_cliffs(mesh):
    """Lights the cliffs around a village nearly like a single wall, so that they look like a background for the
    houses."""
    inwards = unit(mesh.points * (-1, 0, -1))
    is_steep = (mesh.face_normals()[:, 1] < .8)[:, None, None]
    return mesh.replace(normals=np.where(is_steep, unit(mesh.normals * .45 + inwards * .55), mesh.normals))


def _simplify(vertices):
    """Halves the number of cells along each side, except at the edges, which must match those of the neighbours."""
    last = np.array(vertices.shape[:2]) - 1
    triangles = [_cells(vertices[2:-2:2, 2:-2:2])]
    for i, j in np.ndindex(*(last // 2)):
        i, j = 2 * i, 2 * j
        rim = [(i, j), (i, j + 1), (i, j + 2), (i + 1, j + 2), (i + 2, j + 2), (i + 2, j + 1), (i + 2, j), (i + 1, j)]
        at_edge = [i == 0, j + 2 == last[1], i + 2 == last[0], j == 0]
        if any(at_edge):
            rim = [vertices[index] for k, index in enumerate(rim) if k % 2 == 0 or at_edge[k // 2]]
            triangles.append([(vertices[i + 1, j + 1], *pair) for pair in zip(rim, rim[1:] + rim[:1])])
    return np.concatenate(triangles)


def _max_deviation(heights):
    """Returns the maximum error if every second row or column of heights is interpolated from its neighbours."""
    return max(np.abs(lines[1::2] - (lines[:-2:2] + lines[2::2]) / 2).max() for lines in (heights, heights.T))


def _cells(vertices):
    """Returns the first triangle of each cell of a grid, then the second of each. Cells are divided along the flatter
    diagonal."""
    a, b, c, d = vertices[:-1, :-1], vertices[1:, :-1], vertices[1:, 1:], vertices[:-1, 1:]
    along_ac = (np.abs(a[..., 1] - c[..., 1]) < np.abs(b[..., 1] - d[..., 1]))[..., None, None]
    first = np.where(along_ac, np.stack([a, d, c], -2), np.stack([a, d, b], -2))
    second = np.where(along_ac, np.stack([a, c, b], -2), np.stack([b, d, c], -2))
    return np.concatenate([first.reshape(-1, 3, 3), second.reshape(-1, 3, 3)])


def water(height, west, east, south, north, cell=1.25, horizon=900.):
    """Creates the sea. Returns the mesh, and the depth at each vertex. The mesh is detailed at the shore, and has a few
    large faces up to the horizon."""
    coarsest = 8  # the number of cells along the side of the largest squares
    columns, rows = (coarsest * int(np.ceil((high - low) / cell / coarsest))
                     for low, high in ((west, east), (south, north)))
    x, z = np.meshgrid(west + np.arange(columns + 1) * cell, south + np.arange(rows + 1) * cell, indexing="ij")
    vertices = np.stack([x, np.zeros_like(x), z, -height(x, z)], -1)
    squares = [square for i in range(0, columns, coarsest) for j in range(0, rows, coarsest)
               for square in _squares(vertices[..., 3], i, j, coarsest)]
    near = [[vertices[index] for index in triangle] for triangle in _triangles(squares)]
    overlap = .3  # otherwise the sky would be visible between long and short edges
    triangles = np.array(near + _open_sea(west + overlap, x[-1, 0] - overlap, south + overlap, z[0, -1] - overlap,
                                          horizon))
    return Mesh.of(triangles[..., :3], "2F8A97", WATER), triangles[..., 3]


def _squares(depths, i, j, side):
    """Returns the largest squares inside of which interpolation is precise enough. Shallow water must be more precise,
    since its colour changes most."""
    square_depths, t = depths[i:i + side + 1, j:j + side + 1], np.linspace(0, 1, side + 1)
    if square_depths.max() < -.6:  # on land
        return
    lines = square_depths[:1] + (square_depths[-1:] - square_depths[:1]) * t[:, None]
    interpolated = lines[:, :1] + (lines[:, -1:] - lines[:, :1]) * t
    if (np.abs(square_depths - interpolated) <= np.interp(square_depths, [0, .5, 2, 4.5], [.02, .03, .08, 2])).all():
        yield i, j, side
    else:
        half = side // 2
        for corner in ((i, j), (i + half, j), (i, j + half), (i + half, j + half)):
            yield from _squares(depths, *corner, half)


def _triangles(squares):
    """Returns the triangles of the squares. A square includes the corners of smaller neighbours at its edges.
    Otherwise, the ground would be visible through gaps."""
    corners = {(i + right * side, j + up * side) for i, j, side in squares for right in (0, 1) for up in (0, 1)}
    for i, j, side in squares:
        steps = range(side)
        border = [index for index in [*((i, j + n) for n in steps), *((i + n, j + side) for n in steps),
                                      *((i + side, j + side - n) for n in steps), *((i + side - n, j) for n in steps)]
                  if index in corners]
        if len(border) > 4:
            border = [(i + side // 2, j + side // 2), *border, border[0]]
        yield from ((border[0], *pair) for pair in zip(border[1:], border[2:]))


def _open_sea(west, east, south, north, horizon):
    """Returns the faces around the detailed part. Each corner consists of x, y, z and the depth."""
    triangles = []
    for left, right, low, high in ((-horizon, west, -horizon, horizon), (east, horizon, -horizon, horizon),
                                   (west, east, -horizon, south), (west, east, north, horizon)):
        columns, rows = np.linspace(left, right, 6), np.linspace(low, high, 6)
        for x0, x1 in zip(columns, columns[1:]):
            for z0, z1 in zip(rows, rows[1:]):
                corner = [(x0, 0, z0, 6), (x0, 0, z1, 6), (x1, 0, z1, 6), (x1, 0, z0, 6)]
                triangles += [[corner[0], corner[1], corner[2]], [corner[0], corner[2], corner[3]]]
    return triangles


SNOW_LINE = 17.


def mountains(count=30, near=360., far=520., low=35., high=90.):
    """Mountains around the whole horizon, with snow on top."""
    parts = []
    for i in range(count):
        angle = 2 * np.pi * (i + rng.uniform(-.3, .3)) / count
        away, tall = rng.uniform(near, far), rng.uniform(low, high)
        wide = tall * rng.uniform(.9, 1.5)
        rings = [ring(9, radius, radius, (0, y, 0), phase=rng.uniform(0, .5)) for radius, y in
                 ((wide, -2), (wide * .74, tall * .3), (wide * .42, tall * .64), (wide * .16, tall * .9), (.5, tall))]
        for line in rings[:-1]:
            line += rng.normal((9, 3)) * [wide * .07, tall * .045 * (line[0, 1] > 0), wide * .07]
        peak = loft(rings, mix("rock", "slate", .5)).vary(.05)
        y, upwards = peak.centres()[:, 1], peak.face_normals()[:, 1]
        peak = peak.paint((y > max(tall * .5, SNOW_LINE)) & (upwards > .3), "snow")
        peak = peak.paint(y < tall * .26, mix("pine", "moss", .5))
        parts.append(peak.move(away * np.cos(angle), 0, away * np.sin(angle)))
    return join(parts)


def in_blocks(mesh, side=24.):
    """Returns the triangles in each square of the ground, so that invisible ones can be skipped."""
    cells = np.floor(mesh.centres()[:, [0, 2]] / side).astype(int)
    for x, z in np.unique(cells, axis=0):
        yield f"{x}_{z}", (cells == (x, z)).all(1)
