"""Finds the triangles of a mesh that are visible in at least one of several views, so that the others can be
removed."""
import moderngl
import numpy as np

from kit.opengl import VERSION, gl_context

VERTEX_SHADER = VERSION + """in vec3 position; uniform mat4 view; flat out int triangle;
void main() { triangle = gl_VertexID / 3 + 1; gl_Position = view * vec4(position, 1); }"""
FRAGMENT_SHADER = VERSION + "flat in int triangle; out int result; void main() { result = triangle; }"


def visible_triangles(mesh, views, min_pixels=3):
    """Returns for each triangle whether it covers at least `min_pixels` in one of the views. A view is a matrix from
    the mesh to a picture, and the picture's size."""
    context, pixel_counts = gl_context(), np.zeros(len(mesh) + 1, int)
    program = context.program(vertex_shader=VERTEX_SHADER, fragment_shader=FRAGMENT_SHADER)
    vertices = context.buffer(mesh.points.astype("f4").tobytes())
    triangles = context.vertex_array(program, [(vertices, "3f", "position")])
    context.enable_only(moderngl.DEPTH_TEST | moderngl.CULL_FACE)
    context.depth_func = "<"  # renderers of pictures in the same process use another one
    for size in {size for _, size in views}:
        picture, depths = context.texture(size, 1, dtype="i4"), context.depth_renderbuffer(size)
        framebuffer = context.framebuffer([picture], depths)
        framebuffer.use()
        for matrix in [matrix for matrix, view_size in views if view_size == size]:
            program["view"].write(matrix.T.astype("f4").tobytes())
            framebuffer.clear()
            triangles.render()
            pixel_counts = np.maximum(pixel_counts,
                                      np.bincount(np.frombuffer(picture.read(), "i4"), minlength=len(pixel_counts)))
        for resource in (framebuffer, picture, depths):
            resource.release()
    for resource in (triangles, vertices):
        resource.release()
    return pixel_counts[1:] >= min_pixels
