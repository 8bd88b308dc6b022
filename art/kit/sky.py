"""How much open sky each corner of a mesh sees. Half of the look comes from this."""
import functools

import moderngl
import numpy as np

from kit.mesh import join, unit

GOLDEN_ANGLE = 2.39996


@functools.cache
def graphics():
    """OpenGL without a display or a card, one for each process."""
    return moderngl.create_standalone_context(backend="egl", require=330)


def look_at(eye, target, up=(0, 1, 0)):
    back = unit(np.subtract(eye, target))
    right = unit(np.cross(up, back))
    view = np.eye(4)
    view[:3, :3] = right, np.cross(back, right), back
    view[:3, 3] = -view[:3, :3] @ np.asarray(eye, float)
    return view


def box_view(low, high):
    """An orthographic projection of the box between two corners in view space."""
    size, middle = high - low, (high + low) / 2
    projection = np.diag([2 / size[0], 2 / size[1], -2 / size[2], 1.])
    projection[:3, 3] = -2 * middle / size * [1, 1, -1]
    return projection


@functools.cache
def _depth_program():
    return graphics().program(
        vertex_shader="#version 330\nin vec3 place; uniform mat4 view; void main() { gl_Position = view * vec4(place, 1); }",
        fragment_shader="#version 330\nvoid main() {}")


def _directions(count, from_below):
    """Evenly over the upper half of a ball, or over the whole."""
    steps = (np.arange(count) + .5) / count
    y = 1 - steps * (2 if from_below else .97)
    angle, radius = np.arange(count) * GOLDEN_ANGLE, np.sqrt(1 - y * y)
    return np.stack([radius * np.cos(angle), y, radius * np.sin(angle)], 1)


def sky_share(mesh, around=None, reach=6., lift=.12, gap=.05, from_below=False, size=1024, directions=64):
    """From 0 to 1 for each corner. Things up to `reach` metres away block the light, others count less and less.
    `around` stands in the way too. Corners start `lift` metres off the surface, so that it doesn't block itself.
    `from_below`: light comes from all sides, as for figures that turn."""
    context = graphics()
    blockers = (join(mesh, around) if around else mesh).points.reshape(-1, 3)
    normals = mesh.normals.reshape(-1, 3)
    corners = mesh.points.reshape(-1, 3) + normals * lift
    buffer = context.buffer(blockers.astype("f4").tobytes())
    program = _depth_program()
    triangles = context.vertex_array(program, [(buffer, "3f", "place")])
    depth = context.depth_texture((size, size))
    frame = context.framebuffer(depth_attachment=depth)
    context.enable_only(moderngl.DEPTH_TEST)

    seen, total = np.zeros(len(corners)), np.zeros(len(corners))
    for direction in _directions(directions, from_below):
        view = look_at(direction, (0, 0, 0), (0, 1, 0) if abs(direction[1]) < .99 else (1, 0, 0))
        inside = np.concatenate([blockers, corners]) @ view[:3, :3].T + view[:3, 3]
        low, high = inside.min(0) - .1, inside.max(0) + .1
        projection = box_view(low, high) @ view
        program["view"].write(projection.T.astype("f4").tobytes())
        frame.use()
        frame.clear(depth=1.)
        triangles.render()
        depths = np.frombuffer(depth.read(), "f4").reshape(size, size)
        place = corners @ projection[:3, :3].T + projection[:3, 3]
        column, row = (np.clip(((place[:, axis] + 1) / 2 * size).astype(int), 0, size - 1) for axis in (0, 1))
        distance = ((place[:, 2] + 1) / 2 - depths[row, column]) * (high[2] - low[2])
        open_share = np.where(distance > gap, np.clip((distance - reach) / reach, 0, .85), 1)
        weight = np.maximum(normals @ direction, 0) + .04
        seen += weight * open_share
        total += weight
    for thing in (triangles, buffer, frame, depth):
        thing.release()
    return (seen / total).reshape(-1, 3)
