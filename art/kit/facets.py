"""Lets the facets of a mesh share vertices, in the format of engine/render/Mesh.h: the last vertex of a triangle
determines the normal and brightness of the whole facet, and the others only their position and colour. Fewer vertices
are faster to draw."""
import numpy as np

from kit.mesh import unit

# Differences that are invisible: in brightness (as its logarithm), colour and open sky.
STEPS = np.array([.04, .03, .03, .03, .1])
GREY = np.array([.3, .59, .11])
TRIANGLES_PER_DRAW = 341  # triangles per draw call


def _row_numbers(*columns):
    """Returns a number for each row, starting at 0. Equal rows have the same number."""
    rows = np.ascontiguousarray(np.column_stack(columns), float)
    return np.unique(rows.view([("", float)] * rows.shape[1]), return_inverse=True)[1].reshape(-1)


def _means(values, groups):
    """Returns the mean of each group."""
    counts = np.maximum(np.bincount(groups), 1)
    return np.column_stack([np.bincount(groups, column) for column in values.T]) / counts[:, None]


def _tones(light, places, rounds=8):
    """Returns the brightness of each facet relative to its shared vertices, as a logarithm."""
    tones = light.reshape(-1, 3).mean(1)
    for _ in range(rounds):
        corners = _means((light - tones.repeat(3))[:, None], places)[:, 0]
        tones = (light - corners[places]).reshape(-1, 3).mean(1)
    return tones


def _similar_groups(attributes, places):
    """Returns groups of vertices at the same place with nearly the same values."""
    groups = places
    for _ in range(3):
        away = np.round((attributes - _means(attributes, groups)[groups]) / 2)
        if not away.any():
            break
        groups = _row_numbers(groups, away)
    return groups


def _provoking_vertices(corners, looks):
    """Returns for each triangle the vertex that determines its normal and brightness, or -1 if all of its vertices
    already do so for other triangles."""
    owner = np.full(corners.max() + 1, -1)
    pair = _row_numbers(corners.reshape(-1), looks.repeat(3))
    same = np.bincount(pair)[pair].reshape(-1, 3)  # triangles at this vertex with the same normal and brightness
    chosen = np.full(len(corners), -1)
    while True:
        fits = owner[corners] == looks[:, None]
        found = (chosen < 0) & fits.any(1)
        chosen[found] = fits[found].argmax(1)
        left = np.flatnonzero((chosen < 0) & (owner[corners] < 0).any(1))
        if not len(left):
            return chosen
        wanted = np.bincount(corners[left].reshape(-1), minlength=len(owner))
        price = np.where(owner[corners[left]] < 0, wanted[corners[left]] - 4 * same[left], np.inf)
        best = corners[left, price.argmin(1)]
        taken, first = np.unique(best, return_index=True)
        owner[taken] = looks[left[first]]


def _order(corners, centres):
    """Sorts triangles so that neighbours follow each other: in their original order by the first or last shared vertex,
    or along a space-filling curve."""
    def cost(order):
        pieces = np.arange(len(order)).repeat(3) // TRIANGLES_PER_DRAW
        return len(np.unique(pieces * (corners.max() + 1) + corners[order].reshape(-1)))
    made = _numbered_by_use(corners.reshape(-1))[0].reshape(-1, 3)
    cells = ((centres - centres.min(0)) * 1023 / max(np.ptp(centres, 0).max(), 1e-9)).astype(int)
    along = sum((cells[:, axis] >> bit & 1) << (3 * bit + axis) for bit in range(10) for axis in range(3))
    return min(np.arange(len(corners)), *(key.argsort(kind="stable") for key in (made.min(1), made.max(1), along)), key=cost)


def _numbered_by_use(corners):
    """Numbers the vertices in the order of their first use. Returns the numbers and their count."""
    _, first, numbers = np.unique(corners, return_index=True, return_inverse=True)
    return first.argsort().argsort()[numbers], len(first)


def shared(mesh, colours, skies):
    """`colours` are linear, and include the team's share. Returns the triangles, and a row for each vertex: its
    position, colour, team's share, open sky and surface, then the normal and tone of the facets whose last vertex it
    is."""
    points, surface, paint = mesh.points.reshape(-1, 3), mesh.surface.reshape(-1), colours[:, :3]
    places = _row_numbers(points.round(4), surface)
    light = np.log(np.maximum(paint @ GREY, .002))
    tones = _tones(light, places)
    tones += max((np.log(np.maximum(paint.max(1), .002)) - tones.repeat(3)).max(), 0)  # keeps all colours below 1
    paint = paint / np.exp(tones.repeat(3))[:, None]
    hues = paint / np.maximum(paint @ GREY, 1e-4)[:, None]
    attributes = np.column_stack([light - tones.repeat(3), hues[:, [0, 2]], colours[:, 3], skies])
    corners, normals = _similar_groups(attributes / STEPS, places).reshape(-1, 3), unit(mesh.normals.mean(1))
    looks = _row_numbers(normals.round(2), (2 * tones / STEPS[0]).round())
    provoking = _provoking_vertices(corners, looks)
    is_missing = provoking < 0  # triangles without one get a copy of their last vertex
    corners[is_missing, 2] = corners.max() + 1 + _row_numbers(corners[is_missing, 2], looks[is_missing])
    provoking[is_missing] = 2

    order = _order(corners, mesh.centres())
    rows = (3 * order[:, None] + (provoking[order, None] + [1, 2, 3]) % 3).reshape(-1)
    triangles, count = _numbered_by_use(corners.reshape(-1)[rows])
    facets = np.zeros((count, 4))
    facets[triangles[2::3]] = np.column_stack([normals, np.exp(tones)])[order]
    looks = np.column_stack([points, paint, colours[:, 3], skies, surface])[rows]
    return triangles, np.column_stack([_means(looks, triangles), facets])


def in_order(rows, centres):
    """Like `shared`, for meshes without facets: returns the triangles, and each different row once."""
    numbers = _row_numbers(rows)
    order = _order(numbers.reshape(-1, 3), centres)
    chosen = (3 * order[:, None] + [0, 1, 2]).reshape(-1)
    triangles, count = _numbered_by_use(numbers[chosen])
    corners = np.empty((count, rows.shape[1]))
    corners[triangles] = rows[chosen]
    return triangles, corners
