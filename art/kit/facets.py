"""Lets the facets of a mesh share vertices, since fewer vertices are faster to draw. As engine/render/Mesh.h explains,
the last vertex of a triangle determines the normal and tone (brightness) of the whole facet. The other two only provide
positions and colours."""
import numpy as np

from kit.mesh import unit

# Differences that are invisible: in brightness (as its logarithm), two hues, team colour, and ambient occlusion.
STEPS = np.array([.04, .03, .03, .03, .1])
GREY = np.array([.3, .59, .11])
TRIANGLES_PER_DRAW = 341  # software renderers split draw calls after 1024 vertex indices


def _unique_ids(*columns):
    """Returns an ID for each row, counted from 0. Equal rows have the same ID."""
    rows = np.ascontiguousarray(np.column_stack(columns), float)
    return np.unique(rows.view([("", float)] * rows.shape[1]), return_inverse=True)[1].reshape(-1)


def _group_means(values, groups):
    """Returns the mean of the rows in each group. `groups` contains the group of each row."""
    counts = np.maximum(np.bincount(groups), 1)
    return np.column_stack([np.bincount(groups, column) for column in values.T]) / counts[:, None]


def _facet_tones(brightness, position_ids, iterations=8):
    """Returns the brightness of each facet relative to its shared vertices, as a logarithm."""
    tones = brightness.reshape(-1, 3).mean(1)
    for _ in range(iterations):
        vertex_brightness = _group_means((brightness - tones.repeat(3))[:, None], position_ids)[:, 0]
        tones = (brightness - vertex_brightness[position_ids]).reshape(-1, 3).mean(1)
    return tones


def _similar_groups(attributes, position_ids):
    """Returns groups of vertices at the same position with nearly the same attributes."""
    groups = position_ids
    for _ in range(3):
        difference = np.round((attributes - _group_means(attributes, groups)[groups]) / 2)
        if not difference.any():
            break
        groups = _unique_ids(groups, difference)
    return groups


def _provoking_vertices(triangles, facet_ids):
    """Returns for each triangle which of its vertices (0 to 2) determines its normal and brightness, or -1 if all three
    already do so for other facets."""
    facet_of_vertex = np.full(triangles.max() + 1, -1)
    pair_ids = _unique_ids(triangles.reshape(-1), facet_ids.repeat(3))
    same_count = np.bincount(pair_ids)[pair_ids].reshape(-1, 3)  # triangles at the vertex with the same facet ID
    provoking = np.full(len(triangles), -1)
    while True:
        is_match = facet_of_vertex[triangles] == facet_ids[:, None]
        has_match = (provoking < 0) & is_match.any(1)
        provoking[has_match] = is_match[has_match].argmax(1)
        open_triangles = np.flatnonzero((provoking < 0) & (facet_of_vertex[triangles] < 0).any(1))
        if not len(open_triangles):
            return provoking
        vertices = triangles[open_triangles]
        # Prefers vertices that few other triangles need, and that many triangles with the same facet ID share.
        demand = np.bincount(vertices.reshape(-1), minlength=len(facet_of_vertex))
        cost = np.where(facet_of_vertex[vertices] < 0, demand[vertices] - 4 * same_count[open_triangles], np.inf)
        cheapest = triangles[open_triangles, cost.argmin(1)]
        vertices, first_indices = np.unique(cheapest, return_index=True)
        facet_of_vertex[vertices] = facet_ids[open_triangles[first_indices]]


def _draw_order(triangles, centres):
    """Returns an order in which neighbouring triangles follow each other, so that few vertices are in several draw
    calls. Tries four orders: the original one, by lowest vertex number, by highest, and along a space-filling curve."""
    def cost(order):
        draw_calls = np.arange(len(order)).repeat(3) // TRIANGLES_PER_DRAW
        return len(np.unique(draw_calls * (triangles.max() + 1) + triangles[order].reshape(-1)))
    numbered = _number_by_first_use(triangles.reshape(-1))[0].reshape(-1, 3)
    cells = ((centres - centres.min(0)) * 1023 / max(np.ptp(centres, 0).max(), 1e-9)).astype(int)
    morton_codes = sum((cells[:, axis] >> bit & 1) << (3 * bit + axis) for bit in range(10) for axis in range(3))
    orders = [key.argsort(kind="stable") for key in (numbered.min(1), numbered.max(1), morton_codes)]
    return min(np.arange(len(triangles)), *orders, key=cost)


def _number_by_first_use(vertices):
    """Numbers the vertices in the order of their first use. Returns the numbers and their count."""
    _, first_uses, numbers = np.unique(vertices, return_index=True, return_inverse=True)
    return first_uses.argsort().argsort()[numbers], len(first_uses)


def share_vertices(mesh, colours, ao):
    """`colours` are linear, and their fourth channel is the fraction of the team's colour. `ao` is the ambient
    occlusion. Returns the vertex indices of the triangles, and a row for each vertex: its position, colour (four
    channels), ambient occlusion and surface, then the normal and tone of the facet whose last vertex it is."""
    points, surface, rgb = mesh.points.reshape(-1, 3), mesh.surface.reshape(-1), colours[:, :3]
    position_ids = _unique_ids(points.round(4), surface)
    brightness = np.log(np.maximum(rgb @ GREY, .002))
    tones = _facet_tones(brightness, position_ids)
    tones += max((np.log(np.maximum(rgb.max(1), .002)) - tones.repeat(3)).max(), 0)  # keeps all colours below 1
    rgb = rgb / np.exp(tones.repeat(3))[:, None]
    hues = rgb / np.maximum(rgb @ GREY, 1e-4)[:, None]
    attributes = np.column_stack([brightness - tones.repeat(3), hues[:, [0, 2]], colours[:, 3], ao])
    vertex_ids, normals = _similar_groups(attributes / STEPS, position_ids).reshape(-1, 3), unit(mesh.normals.mean(1))
    facet_ids = _unique_ids(normals.round(2), (2 * tones / STEPS[0]).round())
    provoking = _provoking_vertices(vertex_ids, facet_ids)
    is_missing = provoking < 0  # these triangles get a copy of their last vertex
    vertex_ids[is_missing, 2] = vertex_ids.max() + 1 + _unique_ids(vertex_ids[is_missing, 2], facet_ids[is_missing])
    provoking[is_missing] = 2

    order = _draw_order(vertex_ids, mesh.centres())
    # Rotates the vertices of each triangle, so that the provoking vertex is the last.
    rows = (3 * order[:, None] + (provoking[order, None] + [1, 2, 3]) % 3).reshape(-1)
    triangles, count = _number_by_first_use(vertex_ids.reshape(-1)[rows])
    facets = np.zeros((count, 4))
    facets[triangles[2::3]] = np.column_stack([normals, np.exp(tones)])[order]
    vertices = np.column_stack([points, rgb, colours[:, 3], ao, surface])[rows]
    return triangles, np.column_stack([_group_means(vertices, triangles), facets])


def index_vertices(rows, centres):
    """Like `share_vertices`, for meshes without facets. `rows` contains the attributes of each triangle's vertices.
    Returns the vertex indices, and each different row once."""
    vertex_ids = _unique_ids(rows)
    order = _draw_order(vertex_ids.reshape(-1, 3), centres)
    ordered_rows = (3 * order[:, None] + [0, 1, 2]).reshape(-1)
    triangles, count = _number_by_first_use(vertex_ids[ordered_rows])
    vertices = np.empty((count, rows.shape[1]))
    vertices[triangles] = rows[ordered_rows]
    return triangles, vertices
