"""Draws scenes in the style of the stories: flat colours in light and shade, strokes at the edges of shadows, and an
ink outline around everything."""
import functools

import moderngl
import numpy as np
from PIL import Image

from kit.mesh import unit
from kit.opengl import DEPTH_FRAGMENT_SHADER, DEPTH_VERTEX_SHADER, gl_context, look_at, orthographic, perspective

SOFT, THING, FIGURE, GHOST = range(4)  # the kinds of meshes, which determine the number of lines; ghosts glow
MATRICES = "view", "sun_view", "view_back"

NOISE_FUNCTIONS = """float chance(vec2 p) { return fract(sin(dot(p, vec2(127.1, 311.7))) * 43758.5453); }
float noise(vec2 p) {
    vec2 cell = floor(p), at = fract(p);
    at = at * at * (3.0 - 2.0 * at);
    return mix(mix(chance(cell), chance(cell + vec2(1, 0)), at.x),
               mix(chance(cell + vec2(0, 1)), chance(cell + vec2(1, 1)), at.x), at.y);
}
"""
# In the shaders for meshes, `look` and `kind` contain the number of the mesh, its kind (SOFT to GHOST) and its surface
# (see kit/mesh.py). The texture `numbers` contains the number of the mesh plus 1000 times its kind; for glowing
# surfaces, only the number.
MESH_VERTEX_SHADER = """#version 330
in vec3 position, normal, colour; in vec3 look; uniform mat4 view, sun_view;
out vec3 at, world_normal, paint, in_sun; flat out vec3 kind;
void main() { at = position; world_normal = normal; paint = colour; kind = look;
    in_sun = (sun_view * vec4(position + normal * 0.05, 1)).xyz * 0.5 + 0.5;
    gl_Position = view * vec4(position, 1); }"""
MESH_FRAGMENT_SHADER = """#version 330
in vec3 at, world_normal, paint, in_sun; flat in vec3 kind;
uniform vec3 eye, to_sun, sun, shade, air; uniform float far; uniform sampler2DShadow sun_depth;
uniform vec4 fires[4]; uniform vec3 fire;
layout(location = 0) out vec4 shown; layout(location = 1) out vec4 shape; layout(location = 2) out float number;
void main() {
    vec3 n = normalize(world_normal);
    float away = distance(at, eye), light = max(dot(n, to_sun), 0.0);
    if (all(lessThan(abs(in_sun - 0.5), vec3(0.498)))) light *= texture(sun_depth, vec3(in_sun.xy, in_sun.z - 0.0012));
    float warm = 0.0;
    for (int i = 0; i < 4; ++i) {
        vec3 to = fires[i].xyz - at;
        float turned = max(dot(n, normalize(to)) * 0.8 + 0.3, 0.0);
        warm = max(warm, turned * (1.0 - length(to) / max(fires[i].w, 0.01)));
    }
    float tone = smoothstep(0.24, 0.27, light);
    vec3 dark = kind.y > 1.5 ? mix(shade, sun, 0.22) : shade; // keeps faces visible
    vec3 colour = paint * mix(dark, sun, tone);
    colour = mix(colour, paint * fire, smoothstep(0.14, 0.17, warm) * 0.75);
    colour = mix(colour, paint * fire * 1.25, smoothstep(0.42, 0.45, warm));
    if (kind.z > 1.5 || kind.y > 2.5) colour = paint * (kind.z > 1.5 ? 1.15 : mix(0.80, 1.12, tone));
    float haze = floor(clamp((away - far * 0.25) / far, 0.0, 1.0) * 6.0 + 0.5) / 6.0;
    shown = vec4(mix(colour, air, haze * 0.85), kind.z > 1.5 ? 1.0 : max(light, warm * 1.6));
    shape = vec4(n, away);
    number = kind.x + (kind.z > 1.5 ? 0.0 : kind.y) * 1000.0;
}"""
SEA_FRAGMENT_SHADER = """#version 330
in vec3 at, world_normal, paint, in_sun; flat in vec3 kind;
uniform vec3 eye, sea, foam, air; uniform float far;
layout(location = 0) out vec4 shown; layout(location = 1) out vec4 shape; layout(location = 2) out float number;
{NOISE}void main() {
    float away = distance(at, eye), depth = paint.x;
    float waves = noise(at.xz * vec2(0.35, 1.5)) * 0.7 + noise(at.xz * vec2(0.9, 3.6)) * 0.3;
    vec3 colour = sea * (waves > 0.62 ? 1.35 : waves < 0.32 ? 0.72 : 1.0);
    float edge = depth * 2.2 + noise(at.xz * 1.3) * 0.7;
    if (edge < 0.75 || abs(edge - 1.5) < 0.1) colour = foam;
    float haze = floor(clamp((away - far * 0.25) / far, 0.0, 1.0) * 6.0 + 0.5) / 6.0;
    shown = vec4(mix(colour, air, haze * 0.85), 1);
    shape = vec4(0, 1, 0, away); number = -1.0;
}""".replace("{NOISE}", NOISE_FUNCTIONS)
SCREEN_VERTEX_SHADER = """#version 330
in vec2 corner; out vec2 at; void main() { at = corner; gl_Position = vec4(corner, 0, 1); }"""
INK_SHADER = """#version 330
in vec2 at; out vec4 result;
uniform sampler2D colours, shapes, numbers; uniform mat4 view_back;
uniform vec3 eye, to_sun, sky_low, sky_high, disc, ink; uniform vec2 size;
uniform float width, stars, aurora, disc_size;
{NOISE}vec3 sky(vec2 position) {
    vec4 far = view_back * vec4(position, 1, 1); vec3 way = normalize(far.xyz / far.w - eye);
    float high = clamp(way.y * 2.2, 0.0, 1.0);
    vec2 cloud = vec2(atan(way.x, way.z) * 3.0, way.y * 16.0);
    float drift = noise(cloud) * 0.65 + noise(cloud * vec2(2.3, 2.1) + 7.0) * 0.35;
    vec3 colour = mix(sky_low, sky_high, floor(high * 5.0 + drift * 0.9) / 5.0);
    float round = distance(way, to_sun);
    if (round < disc_size) return disc;
    if (round < disc_size * 1.6) colour = mix(colour, disc, 0.35);
    if (drift > 0.64 && way.y > 0.02) colour = mix(colour, disc, 0.30);
    float turn = atan(way.x, way.z), foot = 0.14 + 0.10 * noise(vec2(turn * 3.0, 1.0));
    float curtain = (way.y - foot) / (0.10 + 0.24 * noise(vec2(turn * 9.0, 5.0)));
    if (aurora > 0.0 && curtain > 0.0 && curtain < 1.0)
        colour = mix(colour, vec3(0.35, 0.95, 0.70), curtain < 0.35 ? 0.55 : curtain < 0.7 ? 0.35 : 0.18);
    vec2 grid = vec2(turn, way.y) * 60.0;
    bool is_star = chance(floor(grid)) > 0.965 && distance(fract(grid), vec2(0.5)) < 0.12;
    if (stars > 0.0 && is_star) colour = vec3(0.95, 0.97, 0.9);
    return colour;
}
float ink_in(float light) { return smoothstep(0.40, 0.24, light) * (0.85 - 0.45 * smoothstep(0.0, 0.24, light)); }
void main() {
    vec2 here = at * 0.5 + 0.5, step = 1.0 / size;
    vec4 shape = texture(shapes, here), colour = texture(colours, here);
    float number = texture(numbers, here).r;
    bool is_sky = shape.w <= 0.0;
    vec3 result_colour = is_sky ? sky(at) : colour.rgb;
    float near = is_sky ? 1e4 : shape.w, line = 0.0;
    vec2 pixel = here * size / width;
    if (!is_sky && number >= 1000.0 && number < 3000.0) { // strokes at the edges of shadows
        float stroke = abs(fract((pixel.x + pixel.y * 0.9) / 5.5) - 0.5) * 2.0;
        if (stroke < ink_in(colour.a)) line = 0.62;
    }
    float thick = width * clamp(7.0 / near, 0.55, 1.5);
    for (int i = 0; i < 8; ++i) {
        float turn = float(i) * 0.7854;
        for (int ring = 1; ring <= 2; ++ring) {
            vec2 other = here + vec2(cos(turn), sin(turn)) * step * (ring == 1 ? width * 0.5 : thick);
            vec4 other_shape = texture(shapes, other); float other_number = texture(numbers, other).r;
            float other_distance = other_shape.w <= 0.0 ? 1e4 : other_shape.w, closest = min(near, other_distance);
            float owner = other_distance < near ? other_number : number;
            bool is_figure = owner >= 2000.0, is_thing = owner >= 1000.0;
            if (ring == 2 && (!is_figure || closest > 12.0)) continue;
            float jump = abs(near - other_distance) / closest;
            float least = is_figure && ring == 1 ? 0.02 : is_thing ? 0.06 : 0.22;
            if (jump > least || (other_number != number && is_figure)) line = 1.0;
            bool is_edge = other_shape.w > 0.0 && !is_sky && dot(other_shape.xyz, shape.xyz) < 0.55;
            if (ring == 1 && is_thing && is_edge && closest < 30.0) line = max(line, is_figure ? 0.9 : 0.8);
        }
    }
    result = vec4(mix(result_colour, ink, line), 1);
}""".replace("{NOISE}", NOISE_FUNCTIONS)


@functools.cache
def _program(vertex, fragment):
    return gl_context().program(vertex_shader=vertex, fragment_shader=fragment)


def _set_uniforms(program, values):
    for name, value in values.items():
        if name in program:
            value = np.asarray(value, "f4")
            program[name].write((value.T if name in MATRICES else value).tobytes())


def view_of(eye, target, size, angle, lean=0.):
    """Returns the matrix from the world to the picture. `lean` is the camera's sideways tilt in degrees."""
    tilt, roll = np.eye(4), np.radians(lean)
    tilt[:2, :2] = (np.cos(roll), -np.sin(roll)), (np.sin(roll), np.cos(roll))
    return perspective(angle, size[0] / size[1], .12, 900.) @ tilt @ look_at(eye, target)


def apply_team_colour(mesh, team=(.16, .36, .66)):
    """Paints the parts of a mesh that have a team's colour."""
    team_weight, brightness = mesh.colours[..., 3:], mesh.colours[..., :3] @ np.array([.3, .6, .1])
    team_colours = np.array(team) * (.25 + 1.05 * brightness[..., None])
    paint = mesh.colours[..., :3] * (1 - team_weight) + team_colours * team_weight
    return mesh.replace(colours=np.concatenate([paint, np.zeros_like(team_weight)], -1))


class Things:
    """Meshes on the graphics card, ready for drawing."""
    LAYOUT, ATTRIBUTES = "3f 3f 3f 3f", ("position", "normal", "colour", "look")

    def __init__(self, meshes):
        """`meshes` are pairs of a mesh and its kind. Each one is a separate object with its own outline."""
        rows = []
        for i, (mesh, kind) in enumerate(meshes):
            vertex_count = len(mesh) * 3
            colours = apply_team_colour(mesh).colours.reshape(-1, 4)[:, :3]
            rows.append(np.c_[mesh.points.reshape(-1, 3), mesh.normals.reshape(-1, 3), colours,
                              np.full(vertex_count, i % 900 + 1),
                              np.full(vertex_count, kind), mesh.surface.reshape(-1)])
        self.buffer = gl_context().buffer(np.concatenate(rows).astype("f4").tobytes())


class _Resources:
    """The picture's resources on the graphics card, which are released after drawing."""

    def __enter__(self):
        self._resources = []
        return self

    def __exit__(self, *_):
        for resource in reversed(self._resources):
            resource.release()

    def keep(self, resource):
        self._resources.append(resource)
        return resource

    def texture(self, size, channels, dtype="f1"):
        texture = self.keep(gl_context().texture(size, channels, dtype=dtype))
        texture.filter, texture.repeat_x, texture.repeat_y = (moderngl.NEAREST, moderngl.NEAREST), False, False
        return texture

    def render(self, program, things, values, layout=Things.LAYOUT, attributes=Things.ATTRIBUTES):
        _set_uniforms(program, values)
        self.keep(gl_context().vertex_array(program, [(things.buffer, layout, *attributes)], skip_errors=True)).render()


def _shadows(resources, parts, view):
    """Draws the shadow map."""
    depth = resources.keep(gl_context().depth_texture((2048, 2048)))
    depth.compare_func, depth.repeat_x, depth.repeat_y = "<=", False, False
    resources.keep(gl_context().framebuffer(depth_attachment=depth)).use()
    gl_context().fbo.clear(depth=1.)
    for part in parts:
        resources.render(_program(DEPTH_VERTEX_SHADER, DEPTH_FRAGMENT_SHADER), part, dict(view=view), "3f 36x",
                         ("position",))
    return depth


def draw(parts, sea, lighting, eye, target, size, angle=40., fires=(), lean=0., reach=26., sharpness=1.75):
    """Draws a picture. `parts` are Things. `sea` are Things whose red channel is the depth, or None. `fires` are x, y,
    z and range. Shadows are drawn up to `reach` metres from the target."""
    context, resolution = gl_context(), tuple(round(side * sharpness) for side in size)
    view, to_sun = view_of(eye, target, size, angle, lean), unit(lighting["to_sun"])
    sun_view = orthographic(np.array([-reach, -reach, -300.]), np.array([reach, reach, 0.])) @ \
        look_at(np.asarray(target) + to_sun * 150, target)
    fire_positions = np.zeros((4, 4))
    fire_positions[:len(fires)] = np.reshape(fires, (-1, 4))
    uniforms = dict(lighting, to_sun=to_sun, view=view, sun_view=sun_view, eye=eye, fires=fire_positions,
                    size=resolution, view_back=np.linalg.inv(view), width=max(1., resolution[1] / 330))
    with _Resources() as resources:
        context.enable_only(moderngl.DEPTH_TEST)
        context.depth_func = "<="
        depth = _shadows(resources, parts, sun_view)
        layers = dict(colours=resources.texture(resolution, 4, "f2"), shapes=resources.texture(resolution, 4, "f4"),
                      numbers=resources.texture(resolution, 1, "f4"))
        depths = resources.keep(context.depth_renderbuffer(resolution))
        resources.keep(context.framebuffer([*layers.values()], depths)).use()
        context.fbo.clear()
        depth.use(5)
        _program(MESH_VERTEX_SHADER, MESH_FRAGMENT_SHADER)["sun_depth"].value = 5
        for part in parts:
            resources.render(_program(MESH_VERTEX_SHADER, MESH_FRAGMENT_SHADER), part, uniforms)
        if sea is not None:
            resources.render(_program(MESH_VERTEX_SHADER, SEA_FRAGMENT_SHADER), sea, uniforms)
        result, program = resources.texture(resolution, 3), _program(SCREEN_VERTEX_SHADER, INK_SHADER)
        resources.keep(context.framebuffer([result])).use()
        context.enable_only(moderngl.NOTHING)
        for texture_unit, (name, texture) in enumerate(layers.items()):
            texture.use(texture_unit)
            program[name].value = texture_unit
        _set_uniforms(program, uniforms)
        screen_corners = resources.keep(context.buffer(np.array([-1, -1, 1, -1, -1, 1, 1, 1], "f4").tobytes()))
        screen = resources.keep(context.vertex_array(program, [(screen_corners, "2f", "corner")]))
        screen.render(moderngl.TRIANGLE_STRIP)
        image = Image.frombytes("RGB", resolution, result.read(alignment=1)).transpose(Image.FLIP_TOP_BOTTOM)
    return image.resize(size, Image.LANCZOS)
