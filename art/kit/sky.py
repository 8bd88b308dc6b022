"""Calculates how much open sky each vertex of a mesh sees. This ambient occlusion is half of the game's look."""
import functools

import moderngl
import numpy as np

from kit.mesh import cross, join, unit

GOLDEN_ANGLE = 2.39996
FINEST = 1536  # the resolution of the sky's view, in pixels


@functools.cache
def graphics():
    """Returns an OpenGL context without a display or graphics card. Each process has one."""
    return moderngl.create_standalone_context(backend="egl", require=330)


def look_at(eye, target, up=(0, 1, 0)):
    back = unit(np.subtract(eye, target))
    right = unit(cross(up, back))
    view = np.eye(4)
    view[:3, :3] = right, cross(back, right), back
    view[:3, 3] = -view[:3, :3] @ np.asarray(eye, float)
    return view


def perspective(degrees, aspect, near=.3, far=1500.):
    focus = 1 / np.tan(np.radians(degrees) / 2)
    matrix = np.zeros((4, 4))
    matrix[0, 0], matrix[1, 1], matrix[3, 2] = focus / aspect, focus, -1
    matrix[2, 2], matrix[2, 3] = (far + near) / (near - far), 2 * far * near / (near - far)
    return matrix


def box_view(low, high):
    """Returns an orthographic projection of the box between two corners in view space."""
    size, middle = high - low, (high + low) / 2
    projection = np.diag([2 / size[0], 2 / size[1], -2 / size[2], 1.])
    projection[:3, 3] = -2 * middle / size * [1, 1, -1]
    return projection


DRAW = "in vec3 place; uniform mat4 view; void main() { gl_Position = view * vec4(place, 1); }"
# For one direction of the sky, adds two values to the sums of the previous directions: the light that reaches a vertex,
# and the light that would reach it without obstacles.
LOOK = """in vec3 place, normal; in vec2 before; out vec2 after;
uniform mat4 view; uniform vec3 direction; uniform sampler2D depths; uniform float range, gap, reach;
void main() {
    vec3 at = (view * vec4(place, 1)).xyz * 0.5 + 0.5;
    float distance = (at.z - texture(depths, at.xy).r) * range, weight = max(dot(normal, direction), 0.0) + 0.04;
    float open = distance > gap ? clamp((distance - reach) / reach, 0.0, 0.85) : 1.0;
    after = before + weight * vec2(open, 1);
}"""


@functools.cache
def _programs():
    return (graphics().program(vertex_shader="#version 330\n" + DRAW, fragment_shader="#version 330\nvoid main() {}"),
            graphics().program(vertex_shader="#version 330\n" + LOOK, varyings=["after"]))


def _directions(count, from_below):
    """Directions that are evenly distributed over the upper hemisphere, or over the whole sphere."""
    steps = (np.arange(count) + .5) / count
    y = 1 - steps * (2 if from_below else .97)
    angle, radius = np.arange(count) * GOLDEN_ANGLE, np.sqrt(1 - y * y)
    return np.stack([radius * np.cos(angle), y, radius * np.sin(angle)], 1)


def _around(points):
    """Returns the corners of the bounding box of all of them."""
    low, high = points.min(0) - .2, points.max(0) + .2
    return np.array([[(low, high)[i][0], (low, high)[j][1], (low, high)[k][2]] for i in (0, 1) for j in (0, 1)
                     for k in (0, 1)])


def sky_share(mesh, around=None, reach=6., lift=.12, gap=.05, from_below=False, directions=64):
    """Returns a value from 0 to 1 for each vertex. Things up to `reach` metres away block the light, and farther ones
    count less. `around` blocks the light as well. Rays start `lift` metres above the surface, so that it doesn't block
    itself. With `from_below`, light comes from all sides, as for characters, who can turn."""
    context = graphics()
    drawing, looking = _programs()
    blockers = (join(mesh, around) if around else mesh).points.reshape(-1, 3)
    normals = mesh.normals.reshape(-1, 3)
    corners = mesh.points.reshape(-1, 3) + normals * lift
    box = _around(np.concatenate([blockers, corners]))
    size = int(np.clip(1.5 * np.linalg.norm(box[-1] - box[0]) / gap, 64, FINEST))

    depth = context.depth_texture((size, size))
    depth.compare_func, depth.filter = "", (moderngl.NEAREST, moderngl.NEAREST)
    frame = context.framebuffer(depth_attachment=depth)
    shapes, corner_data = (context.buffer(rows.astype("f4").tobytes()) for rows in (blockers, np.c_[corners, normals]))
    sums = [context.buffer(reserve=len(corners) * 8), context.buffer(reserve=len(corners) * 8)]
    sums[0].clear()
    triangles = context.vertex_array(drawing, [(shapes, "3f", "place")])
    looks = [context.vertex_array(looking, [(corner_data, "3f 3f", "place", "normal"), (before, "2f", "before")])
             for before in sums]
    looking["gap"].value, looking["reach"].value = gap, reach
    for i, direction in enumerate(_directions(directions, from_below)):
        view = look_at(direction, (0, 0, 0), (0, 1, 0) if abs(direction[1]) < .99 else (1, 0, 0))
        inside = box @ view[:3, :3].T + view[:3, 3]
        low, high = inside.min(0), inside.max(0)
        projection = (box_view(low, high) @ view).T.astype("f4").tobytes()
        drawing["view"].write(projection)
        looking["view"].write(projection)
        looking["direction"].value, looking["range"].value = tuple(direction), high[2] - low[2]
        frame.use()
        frame.clear(depth=1.)
        context.enable_only(moderngl.DEPTH_TEST | moderngl.CULL_FACE)  # hidden surfaces needn't be drawn
        triangles.render()
        depth.use(0)
        looks[i % 2].transform(sums[1 - i % 2], moderngl.POINTS)
    shares = np.frombuffer(sums[directions % 2].read(), "f4").reshape(-1, 2)
    for thing in (triangles, *looks, shapes, corner_data, *sums, frame, depth):
        thing.release()
    return (shares[:, 0] / shares[:, 1]).reshape(-1, 3)
