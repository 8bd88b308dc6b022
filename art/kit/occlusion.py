"""Calculates ambient occlusion: how much light from the sky reaches each vertex of a mesh, from 0 (none) to 1 (all).
Names and comments shorten it to "AO"."""
import functools

import moderngl
import numpy as np

from kit.mesh import join
from kit.opengl import DEPTH_FRAGMENT_SHADER, DEPTH_VERTEX_SHADER, VERSION, gl_context, look_at, orthographic

GOLDEN_ANGLE = 2.39996
MAX_RESOLUTION = 1536  # of the depth maps, in pixels

# For one direction of the light, adds two values to the sums of the previous directions: the light that reaches a
# vertex, and the light that would reach it without obstacles.
LIGHT_VERTEX_SHADER = VERSION + """in vec3 position, normal; in vec2 previous_sum; out vec2 sum;
uniform mat4 view; uniform vec3 direction; uniform sampler2D depths; uniform float range, gap, reach;
void main() {
    vec3 at = (view * vec4(position, 1)).xyz * 0.5 + 0.5;
    float distance = (at.z - texture(depths, at.xy).r) * range, weight = max(dot(normal, direction), 0.0) + 0.04;
    float open = distance > gap ? clamp((distance - reach) / reach, 0.0, 0.85) : 1.0;
    sum = previous_sum + weight * vec2(open, 1);
}"""


@functools.cache
def _programs():
    """Returns two GPU programs: one draws a depth map, the other adds the light from the same direction."""
    return (gl_context().program(vertex_shader=DEPTH_VERTEX_SHADER, fragment_shader=DEPTH_FRAGMENT_SHADER),
            gl_context().program(vertex_shader=LIGHT_VERTEX_SHADER, varyings=["sum"]))


def _directions(count, from_below):
    """Returns directions that are evenly distributed over the upper hemisphere, or over the whole sphere."""
    steps = (np.arange(count) + .5) / count
    y = 1 - steps * (2 if from_below else .97)
    angle, radius = np.arange(count) * GOLDEN_ANGLE, np.sqrt(1 - y * y)
    return np.stack([radius * np.cos(angle), y, radius * np.sin(angle)], 1)


def _bounding_box(positions):
    """Returns the eight corners of a box that is slightly larger than necessary."""
    low, high = positions.min(0) - .2, positions.max(0) + .2
    return np.array([[(low, high)[i][0], (low, high)[j][1], (low, high)[k][2]] for i in (0, 1) for j in (0, 1)
                     for k in (0, 1)])


def ambient_occlusion(mesh, blockers=None, reach=6., lift=.12, gap=.05, from_below=False, directions=64):
    """Returns the AO of each vertex. Obstacles are the mesh itself and the `blockers`, which are other meshes. Those up
    to `reach` metres away block light completely, and those farther away only partly. Rays start `lift` metres above
    the surface, so that it doesn't block its own light. `gap` is the precision of the depth maps in metres: nearer
    obstacles don't count. With `from_below`, light comes from all sides, as for characters, who turn and bend."""
    context = gl_context()
    depth_program, light_program = _programs()
    triangles = (join(mesh, blockers) if blockers else mesh).points.reshape(-1, 3)
    normals = mesh.normals.reshape(-1, 3)
    vertices = mesh.points.reshape(-1, 3) + normals * lift
    box = _bounding_box(np.concatenate([triangles, vertices]))
    resolution = int(np.clip(1.5 * np.linalg.norm(box[-1] - box[0]) / gap, 64, MAX_RESOLUTION))

    depth_map = context.depth_texture((resolution, resolution))
    depth_map.compare_func, depth_map.filter = "", (moderngl.NEAREST, moderngl.NEAREST)
    framebuffer = context.framebuffer(depth_attachment=depth_map)
    triangle_buffer, vertex_buffer = (context.buffer(rows.astype("f4").tobytes())
                                      for rows in (triangles, np.c_[vertices, normals]))
    # Each direction reads the sums from one of these buffers, and writes the new ones into the other.
    sums = [context.buffer(reserve=len(vertices) * 8), context.buffer(reserve=len(vertices) * 8)]
    sums[0].clear()
    depth_pass = context.vertex_array(depth_program, [(triangle_buffer, "3f", "position")])
    light_passes = [context.vertex_array(light_program, [(vertex_buffer, "3f 3f", "position", "normal"),
                                                         (previous, "2f", "previous_sum")]) for previous in sums]
    light_program["gap"].value, light_program["reach"].value = gap, reach
    for i, direction in enumerate(_directions(directions, from_below)):
        view = look_at(direction, (0, 0, 0), (0, 1, 0) if abs(direction[1]) < .99 else (1, 0, 0))
        box_in_view = box @ view[:3, :3].T + view[:3, 3]
        low, high = box_in_view.min(0), box_in_view.max(0)
        projection = (orthographic(low, high) @ view).T.astype("f4").tobytes()
        depth_program["view"].write(projection)
        light_program["view"].write(projection)
        light_program["direction"].value, light_program["range"].value = tuple(direction), high[2] - low[2]
        framebuffer.use()
        framebuffer.clear(depth=1.)
        context.enable_only(moderngl.DEPTH_TEST | moderngl.CULL_FACE)  # hidden surfaces needn't be drawn
        depth_pass.render()
        depth_map.use(0)
        light_passes[i % 2].transform(sums[1 - i % 2], moderngl.POINTS)
    light = np.frombuffer(sums[directions % 2].read(), "f4").reshape(-1, 2)
    for resource in (depth_pass, *light_passes, triangle_buffer, vertex_buffer, *sums, framebuffer, depth_map):
        resource.release()
    return (light[:, 0] / light[:, 1]).reshape(-1, 3)
