"""Finds the parts of a mesh that are visible from certain places."""
import moderngl
import numpy as np

from kit.sky import graphics

DRAW = """in vec3 place; uniform mat4 view; flat out int triangle;
void main() { triangle = gl_VertexID / 3 + 1; gl_Position = view * vec4(place, 1); }"""
TRIANGLE_SHADER = "flat in int triangle; out int result; void main() { result = triangle; }"


def is_visible(mesh, views, least=3):
    """Returns for each triangle whether it covers at least this many pixels in one of the views. A view is a matrix
    from the mesh to a picture, and the picture's size."""
    context, pixels = graphics(), np.zeros(len(mesh) + 1, int)
    program = context.program(vertex_shader="#version 330\n" + DRAW, fragment_shader="#version 330\n" + TRIANGLE_SHADER)
    corners = context.buffer(mesh.points.astype("f4").tobytes())
    triangles = context.vertex_array(program, [(corners, "3f", "place")])
    context.enable_only(moderngl.DEPTH_TEST | moderngl.CULL_FACE)
    for size in {size for _, size in views}:
        picture, depths = context.texture(size, 1, dtype="i4"), context.depth_renderbuffer(size)
        frame = context.framebuffer([picture], depths)
        frame.use()
        for view in [view for view, view_size in views if view_size == size]:
            program["view"].write(view.T.astype("f4").tobytes())
            frame.clear()
            triangles.render()
            pixels = np.maximum(pixels, np.bincount(np.frombuffer(picture.read(), "i4"), minlength=len(pixels)))
        for thing in (frame, picture, depths):
            thing.release()
    for thing in (triangles, corners):
        thing.release()
    return pixels[1:] >= least
