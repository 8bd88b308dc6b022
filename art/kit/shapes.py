"""The basic shapes from which all models are made: connected rings, bars, boxes, boards, stones and tufts. Their
additional `options` are those of `shell`."""
from math import cos, pi, sin

import numpy as np
from scipy.spatial import ConvexHull

from kit import rng
from kit.colours import colour
from kit.mesh import Mesh, cross, unit

UP = np.array([0., 1., 0.])


# ---- Closed shells

def shell(points, faces, paint="bone", smooth=0, surface=0., weights=None, vary=0.):
    """Builds a mesh from points. `faces` are lists of point indices, counter-clockwise from outside. `paint` may be a
    list with a colour for each face. Neighbours whose normals differ by less than `smooth` degrees are shaded smoothly.
    `surface` is between 0 (matt) and METAL, or it is GLOW or WATER (see `Mesh`). `weights` are the weights of the bones
    for each point. `vary` is how much the tones of the faces differ at random."""
    points = np.asarray(points, float)
    triangles, face_indices = [], []
    for i, face in enumerate(faces):
        for second, third in zip(face[1:], face[2:]):
            triangles.append((face[0], second, third))
            face_indices.append(i)
    triangles, face_indices = np.array(triangles), np.array(face_indices)
    colours = np.array([colour(face_paint) for face_paint in paint]) if isinstance(paint, list) else \
        np.broadcast_to(colour(paint), (len(faces), 4))
    if vary:
        tones = rng.uniform(1 - vary, 1 + vary, (len(faces), 1)) * [1, 1, 1, 0] + [0, 0, 0, 1]
        colours = np.clip(colours * tones, 0, 1)
    vertices = points[triangles]
    normals = _smoothed(vertices, triangles, face_indices, len(faces), smooth) if smooth else None
    mesh = Mesh.of(vertices, np.repeat(colours[face_indices][:, None], 3, 1), surface, normals,
                   None if weights is None else np.asarray(weights)[triangles])
    return mesh.select(np.linalg.norm(cross(vertices[:, 1] - vertices[:, 0], vertices[:, 2] - vertices[:, 0]),
                                      axis=1) > 1e-10)


def _smoothed(vertices, triangles, face_indices, face_count, degrees):
    """Returns for each vertex the mean normal of the adjacent faces that point in nearly the same direction."""
    weighted_normals = np.zeros((face_count, 3))
    np.add.at(weighted_normals, face_indices, cross(vertices[:, 1] - vertices[:, 0], vertices[:, 2] - vertices[:, 0]))
    face_normals = unit(weighted_normals)
    is_adjacent = np.zeros((triangles.max() + 1, face_count), bool)
    is_adjacent[triangles, face_indices[:, None]] = True
    is_similar = face_normals @ face_normals.T > cos(np.radians(degrees))
    is_smooth = is_adjacent[triangles] & is_similar[face_indices][:, None]
    return unit(is_smooth @ weighted_normals)


# ---- Rings, and shapes made of them

def ring(count, width, height, centre=(0, 0, 0), width_axis=(1, 0, 0), height_axis=(0, 0, -1), power=2., phase=0.,
         height_behind=None):
    """Returns points around `centre`, starting in the direction of `width_axis`. They are counter-clockwise seen from
    the side to which "width_axis x height_axis" points. `width` and `height` are radii. A `power` above 2 makes the
    ring squarer. `height_behind` is a different radius for the half opposite to `height_axis`."""
    angles = (np.arange(count) + phase) * 2 * pi / count
    x, y = (np.sign(v) * np.abs(v) ** (2 / power) for v in (np.cos(angles), np.sin(angles)))
    radius = np.where(y < 0, height if height_behind is None else height_behind, height)
    return np.asarray(centre, float) + np.outer(x * width, width_axis) + np.outer(y * radius, height_axis)


def loft(rings, paint="bone", caps=(True, True), bands=None, weights=None, **options):
    """Connects rings with the same number of points, which are counter-clockwise seen from the side of the last ring.
    `bands` contains an entry for each step between two rings: a colour, or a list of colours that repeat around the
    shape."""
    rings = np.asarray(rings, float)
    steps, count = len(rings) - 1, len(rings[0])
    faces, colours = [], []
    for step in range(steps):
        band = bands[step] if bands else paint
        for i in range(count):
            j = (i + 1) % count
            faces.append((step * count + i, step * count + j, (step + 1) * count + j, (step + 1) * count + i))
            colours.append(band[i % len(band)] if isinstance(band, list) else band)
    if caps[0]:
        faces.append(tuple(reversed(range(count))))
        colours.append(colours[0])
    if caps[1]:
        faces.append(tuple(steps * count + i for i in range(count)))
        colours.append(colours[-1])
    return shell(rings.reshape(-1, 3), faces, colours, weights=weights, **options)


def lathe(profile, count=8, paint="wood", phase=.5, **options):
    """Rotates a profile around y. `profile` contains (radius, height) from the bottom."""
    return loft([ring(count, max(radius, 1e-4), max(radius, 1e-4), (0, y, 0), phase=phase) for radius, y in profile],
                paint, **options)


def path_rings(points, radii, count=6, up=(0, 0, 1), flat=1., power=2., phase=0.):
    """Returns rings along a path, for `loft`. `flat` is the ratio of height to width, and `up` the direction of the
    height."""
    points = np.asarray(points, float)
    radii = np.broadcast_to(np.asarray(radii, float), len(points))
    rings = []
    for i, point in enumerate(points):
        along = unit(points[min(i + 1, len(points) - 1)] - points[max(i - 1, 0)])
        across = unit(cross(up, along))
        if np.linalg.norm(across) < .5:
            across = unit(cross((1, 0, 0), along))
        radius = max(radii[i], 1e-4)
        rings.append(ring(count, radius, radius * flat, point, across, cross(along, across), power, phase))
    return rings


def tube(points, radii, count=6, paint="wood", up=(0, 0, 1), flat=1., power=2., phase=0., **options):
    return loft(path_rings(points, radii, count, up, flat, power, phase), paint, **options)


def beam(start, end, width=.2, height=None, paint="wood", count=4, taper=1., **options):
    """A straight bar with four or more sides."""
    along = unit(np.subtract(end, start))
    up = (1., 0, 0) if abs(along[1]) > .95 else UP
    across = unit(cross(up, along))
    above = cross(along, across)
    half_width, half_height = width / 2, (width if height is None else height) / 2
    if count == 4:
        outline = [(-1, -1), (1, -1), (1, 1), (-1, 1)]
    else:
        outline = [(cos(angle), sin(angle)) for angle in np.arange(count) * 2 * pi / count]
    rings = [[np.asarray(centre) + (across * x * half_width + above * y * half_height) * size for x, y in outline]
             for centre, size in ((start, 1.), (end, taper))]
    return loft(rings, paint, **options)


def box(width, height, depth, paint="wood", low=0., taper=1., cut=0., **options):
    """A box that stands on `low`. `taper` narrows the top. `cut` bevels the vertical edges and the upper border."""
    def outline(y, size, edge):
        x, z = width / 2 * size, depth / 2 * size
        if not cut:
            return [(-x, y, z), (x, y, z), (x, y, -z), (-x, y, -z)]
        return [(-x + edge, y, z), (x - edge, y, z), (x, y, z - edge), (x, y, -z + edge),
                (x - edge, y, -z), (-x + edge, y, -z), (-x, y, -z + edge), (-x, y, z - edge)]
    if not cut:
        return loft([outline(low, 1, 0), outline(low + height, taper, 0)], paint, **options)
    rim = 1 - 2 * cut / max(width, depth)
    return loft([outline(low, 1, cut), outline(low + height - cut, taper, cut),
                 outline(low + height, taper * rim, cut * .6)], paint, **options)


# ---- Boards, stones, tufts

def board(outline, thickness, paint="wood", bevel=0., edge=None, **options):
    """Extrudes an outline in x and y along z. `bevel` slants its border. `edge` is the colour of the border."""
    outer = np.array(outline, float)
    if np.cross(outer, np.roll(outer, -1, 0)).sum() < 0:
        outer = outer[::-1]
    count = len(outer)
    inner = _inset(outer, bevel) if bevel else outer
    layers = [(inner, -.5), (outer, -.125), (outer, .125), (inner, .5)] if bevel else [(outer, -.5), (outer, .5)]
    points = np.concatenate([np.c_[flat, np.full(count, z * thickness)] for flat, z in layers])
    faces, colours = [], []
    for layer in range(len(layers) - 1):
        for i in range(count):
            j = (i + 1) % count
            faces.append((layer * count + i, layer * count + j, (layer + 1) * count + j, (layer + 1) * count + i))
            colours.append(edge or paint)
    for triangle in _triangulate(inner):
        faces += [tuple((len(layers) - 1) * count + i for i in triangle), tuple(reversed(triangle))]
        colours += [paint, paint]
    return shell(points, faces, colours, **options)


def _inset(outline, distance):
    inset_points = []
    for previous, point, following in zip(np.roll(outline, 1, 0), outline, np.roll(outline, -1, 0)):
        first, second = unit(point - previous), unit(following - point)
        inwards = np.array([-first[1], first[0]])
        middle = unit(inwards + [-second[1], second[0]])
        inset_points.append(point + middle * min(distance / max(middle @ inwards, .35), distance * 2.2))
    return np.array(inset_points)


def _triangulate(outline):
    """Triangulates the outline by ear clipping."""
    def cross_product(a, b, c):
        return (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0])

    def is_ear(i):
        a, b, c = (outline[remaining[(i + k) % len(remaining)]] for k in (-1, 0, 1))
        others = [outline[k] for k in remaining
                  if k not in (remaining[i - 1], remaining[i], remaining[(i + 1) % len(remaining)])]
        return cross_product(a, b, c) > 1e-12 and not any(
            cross_product(a, b, p) >= 0 and cross_product(b, c, p) >= 0 and cross_product(c, a, p) >= 0 for p in others)

    remaining, triangles = list(range(len(outline))), []
    while len(remaining) > 3:
        ear = next((i for i in range(len(remaining)) if is_ear(i)), None)
        if ear is None:
            raise ValueError("The outline crosses itself.")
        triangles.append((remaining[ear - 1], remaining[ear], remaining[(ear + 1) % len(remaining)]))
        remaining.pop(ear)
    return triangles + [tuple(remaining)]


def rock(width, height, depth, corners=16, paint="rock", top="rock_light", flat=.25):
    """A stone with flat faces. Those that point upwards have the colour of `top`, for lichen, moss or light. `flat` is
    how far the stone reaches below y = 0, as a fraction of its height."""
    directions = unit(rng.normal((corners * 2, 3)))
    directions = np.sign(directions) * np.abs(directions) ** .72 * rng.uniform(.82, 1.05, (len(directions), 1))
    directions[:, 1] = np.maximum(directions[:, 1], -flat)
    points = directions * [width / 2, height, depth / 2]
    hull = ConvexHull(points)
    triangles = points[hull.simplices]
    inwards = (cross(triangles[:, 1] - triangles[:, 0], triangles[:, 2] - triangles[:, 0]) *
               hull.equations[:, :3]).sum(1) < 0
    triangles[inwards] = triangles[inwards][:, ::-1]
    stone = Mesh.of(triangles, paint).vary(.05)
    weight = np.clip(stone.face_normals()[:, 1] * 1.4 - .35, 0, 1)[:, None, None]
    stone.colours = stone.colours * (1 - weight) + colour(top) * weight
    return stone.shade(0, height, .8, 1.05)


def tuft(base, along, length, width, paint="bone", up=(0, 1, 0), thick=.5, weights=None, **options):
    """A lock of fur or hair, or a feather: nine points."""
    base, along = np.asarray(base, float), unit(along)
    across = unit(cross(up, along))
    above = cross(along, across)
    middle = base + along * length * .38
    points = [base - across * width * .7, base + above * width * thick, base + across * width * .7,
              base - above * width * thick, middle - across * width, middle + above * width * thick * 1.5,
              middle + across * width, middle - above * width * thick, base + along * length - above * length * .12]
    faces = [(0, 1, 2, 3), (0, 4, 5, 1), (1, 5, 6, 2), (2, 6, 7, 3), (3, 7, 4, 0), (4, 8, 5), (5, 8, 6), (6, 8, 7),
             (7, 8, 4)]
    return shell(points, faces, paint, weights=weights, **{"smooth": 20, **options})


def quads(corners, paint="bone", surface=0.):
    """Open surfaces with four corners each, counter-clockwise from the visible side."""
    corners = np.asarray(corners, float).reshape(-1, 4, 3)
    return Mesh.of(np.concatenate([corners[:, [0, 1, 2]], corners[:, [0, 2, 3]]]), paint, surface)


def orient_outwards(mesh):
    """Makes the faces of a closed mesh point outwards, whatever their winding order."""
    centred = mesh.points - mesh.points.mean((0, 1))
    volume = (cross(centred[:, 0], centred[:, 1]) * centred[:, 2]).sum()
    return mesh.flipped() if volume < 0 else mesh


def cull_buried_triangles(parts, depth=.03):
    """Removes the triangles of closed, convex parts that are deep inside another part."""
    def is_inside(mesh, other):
        normals, plane_points = other.face_normals(), other.points[:, 0]
        above = mesh.points.reshape(-1, 3) @ normals.T - (normals * plane_points).sum(1)
        return (above < -depth).all(1).reshape(-1, 3).all(1)
    return [mesh.select(~np.any([is_inside(mesh, other) for other in parts if other is not mesh], 0)) for mesh in parts]


def noise(x, z, octaves=4, offset=0.):
    """Returns smooth noise between about -1 and 1."""
    total, strength, frequency = 0., 1., 1.
    for i in range(octaves):
        total = total + strength * (
            np.sin(x * frequency * 1.1 + offset + i * 1.7 + 1.3 * np.sin(z * frequency * .7 + i)) *
            np.cos(z * frequency * .9 - offset * 1.3 + i * 2.1 + 1.1 * np.sin(x * frequency * .8)))
        strength, frequency = strength * .5, frequency * 2.03
    return total / 1.7


def smooth_step(low, high, value):
    """Returns 0 up to `low`, and 1 from `high` on. `high` may be the smaller one."""
    t = np.clip((value - low) / (high - low), 0, 1)
    return t * t * (3 - 2 * t)
