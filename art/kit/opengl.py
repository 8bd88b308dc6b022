"""The OpenGL context of the scripts, and the matrices of their cameras."""
import functools

import moderngl
import numpy as np

from kit.mesh import cross, unit

VERSION = "#version 330\n"
# Draws positions without any colours, for depth maps.
DEPTH_VERTEX_SHADER = VERSION + \
    "in vec3 position; uniform mat4 view; void main() { gl_Position = view * vec4(position, 1); }"
DEPTH_FRAGMENT_SHADER = VERSION + "void main() {}"


@functools.cache
def gl_context():
    """Returns an OpenGL context without a display or graphics card. Each process has one."""
    return moderngl.create_standalone_context(backend="egl", require=330)


def look_at(eye, target, up=(0, 1, 0)):
    """Returns the view matrix of a camera."""
    back = unit(np.subtract(eye, target))
    right = unit(cross(up, back))
    view = np.eye(4)
    view[:3, :3] = right, cross(back, right), back
    view[:3, 3] = -view[:3, :3] @ np.asarray(eye, float)
    return view


def perspective(degrees, aspect, near=.3, far=1500.):
    """Returns a perspective projection. `degrees` is the vertical field of view."""
    focus = 1 / np.tan(np.radians(degrees) / 2)
    matrix = np.zeros((4, 4))
    matrix[0, 0], matrix[1, 1], matrix[3, 2] = focus / aspect, focus, -1
    matrix[2, 2], matrix[2, 3] = (far + near) / (near - far), 2 * far * near / (near - far)
    return matrix


def orthographic(low, high):
    """Returns an orthographic projection of the box between two corners in view space."""
    size, middle = high - low, (high + low) / 2
    projection = np.diag([2 / size[0], 2 / size[1], -2 / size[2], 1.])
    projection[:3, 3] = -2 * middle / size * [1, 1, -1]
    return projection
