"""Pictures of meshes, drawn in the same passes as the game's own: the sun's depth, one lit pass, water, sky, glow."""
import functools
from pathlib import Path

import moderngl
import numpy as np
from PIL import Image, ImageFilter
from scipy.ndimage import maximum_filter

from kit.colours import linear
from kit.mesh import join, unit
from kit.sky import box_view, graphics, look_at, sky_share

TEAMS = dict(own=(.030, .159, .617), enemy=(.597, .034, .030), none=(.485, .485, .485), clan=(.05, .25, .24))

PASS_ON = """in vec3 place, normal; in vec4 colour; in vec2 surface; uniform mat4 view;
out vec3 shown_place, shown_normal; out vec4 shown_colour; out vec2 shown_surface;
void main() { shown_place = place; shown_normal = normal; shown_colour = colour; shown_surface = surface;
    gl_Position = view * vec4(place, 1); }"""
THINGS = """in vec3 shown_place, shown_normal; in vec4 shown_colour; in vec2 shown_surface; out vec4 result;
void main() { vec3 colour = lit(shown_colour.rgb, shown_place, normalize(shown_normal), shown_colour.a, shown_surface);
    result = vec4(in_fog(colour, shown_place), 1); }"""
WAVES = """in vec3 place; in float depth; uniform mat4 view; uniform float time;
out vec3 shown_place; out float shown_depth;
void main() { shown_place = place; shown_depth = depth;
    shown_place.y += 0.05 * sin(place.x * 0.35 + time) + 0.05 * sin(place.z * 0.45 + time * 1.3 + place.x * 0.2);
    gl_Position = view * vec4(shown_place, 1); }"""
BEHIND = "in vec2 corner; out vec2 at; void main() { at = corner; gl_Position = vec4(corner, 0.99999, 1); }"
FLAT = "in vec2 corner; out vec2 at; void main() { at = corner * 0.5 + 0.5; gl_Position = vec4(corner, 0, 1); }"
SKY = """in vec2 at; out vec4 result; uniform mat4 view_back; void main() {
    vec4 far = view_back * vec4(at, 1, 1); result = vec4(sky(normalize(far.xyz / far.w - eye), true), 1); }"""
BRIGHT = """in vec2 at; out vec4 result; uniform sampler2D picture; void main() {
    vec3 c = min(texture(picture, at).rgb, vec3(6));
    result = vec4(c * smoothstep(1.5, 3.0, max(c.r, max(c.g, c.b))), 1); }"""
BLUR = """in vec2 at; out vec4 result; uniform sampler2D picture; uniform vec2 step_size; void main() {
    vec3 sum = vec3(0); float weights = 0.0;
    for (int i = -8; i <= 8; ++i) { float w = exp(-float(i * i) / 24.0); weights += w;
        sum += w * texture(picture, at + step_size * float(i)).rgb; }
    result = vec4(sum / weights, 1); }"""
DEVELOP = """in vec2 at; out vec4 result; uniform sampler2D picture, near_glow, far_glow; void main() {
    vec3 c = texture(picture, at).rgb + texture(near_glow, at).rgb * 0.35 + texture(far_glow, at).rgb * 0.25;
    result = vec4(developed(c, at), 1); }"""
SOLID = "out vec4 result; void main() { result = vec4(1); }"
NOTHING = "void main() {}"


def _shader(name):
    """One of the game's own."""
    return (Path(__file__).resolve().parents[2] / "content/shaders" / name).read_text()


@functools.cache
def _program(vertex, fragment, is_lit=False):
    light = _shader("light.glsl") if is_lit else ""
    return graphics().program(vertex_shader="#version 330\n" + vertex,
                              fragment_shader="#version 330\n" + light + fragment)


def _set(program, **values):
    for name, value in values.items():
        if name not in program:
            continue
        value = np.asarray(value, "f4")
        program[name].write((value.T if value.shape == (4, 4) else value).tobytes())


def perspective(degrees, aspect, near=.3, far=1500.):
    focus = 1 / np.tan(np.radians(degrees) / 2)
    matrix = np.zeros((4, 4))
    matrix[0, 0], matrix[1, 1], matrix[3, 2] = focus / aspect, focus, -1
    matrix[2, 2], matrix[2, 3] = (far + near) / (near - far), 2 * far * near / (near - far)
    return matrix


class Scene:
    """Things, water and fires; any number of pictures can be taken."""

    def __init__(self, sky_directions=64):
        self._things, self._fires, self._water, self._directions = [], [], None, sky_directions

    def add(self, mesh, team="own", sky=None, is_figure=False):
        """`sky`: the share of open sky, when it is known already."""
        self._things.append((mesh, team, sky, is_figure))
        self.__dict__.pop("_buffer", None)
        return self

    def add_fire(self, x, y, z, reach=9., strength=1.):
        self._fires.append(((x, y, z, reach), np.array([3.2, 1.35, .36]) * strength))

    def set_water(self, corners, depths):
        self._water = np.c_[corners, depths].astype("f4")

    def _rows(self):
        unknown = [mesh for mesh, _, sky, _ in self._things if sky is None]
        known = [mesh for mesh, _, sky, _ in self._things if sky is not None]
        shares = sky_share(join(unknown), known, directions=self._directions) if unknown else []
        rows, start = [], 0
        for i, (mesh, team, sky, is_figure) in enumerate(self._things):
            if sky is None:
                sky, start = shares[start:start + len(mesh)], start + len(mesh)
                self._things[i] = mesh, team, sky, is_figure
            corners = len(mesh) * 3
            colours = mesh.colours.reshape(-1, 4)
            own = linear(colours[:, :3])
            brightness = own @ (.3, .6, .1)
            dyed = np.array(TEAMS[team]) * (.15 + 1.75 * brightness[:, None])
            shown = own * (1 - colours[:, 3:]) + dyed * colours[:, 3:]
            rows.append(np.c_[mesh.points.reshape(-1, 3), mesh.normals.reshape(-1, 3), shown, np.reshape(sky, -1),
                              np.repeat(mesh.surface, 3), np.full(corners, is_figure)])
        return np.concatenate(rows).astype("f4")

    @functools.cached_property
    def _buffer(self):
        return graphics().buffer(self._rows().tobytes())

    def shoot(self, eye, target, mood, size=(1280, 720), angle=45., sharpness=2, shadow_range=70., shadow_size=4096,
              time=1., near=.3, outline=0):
        """`sharpness`: drawn pixels for each one. With an `outline`, the background is clear and an ink line that many
        pixels wide runs round the things."""
        context, triangles = graphics(), self._buffer
        width, height = round(size[0] * sharpness), round(size[1] * sharpness)
        view = perspective(angle, width / height, near) @ look_at(eye, target)
        sun_direction = unit(mood["sun_direction"])
        sun_view = look_at(np.asarray(target) + sun_direction * 200, target)
        reach = np.array([shadow_range, shadow_range, 200.])
        sun_view = box_view(np.array([0, 0, -200.]) - reach, np.array([0, 0, -200.]) + reach) @ sun_view
        made = []

        def keep(thing):
            made.append(thing)
            return thing
        depth = keep(context.depth_texture((shadow_size, shadow_size)))
        depth.compare_func, depth.repeat_x, depth.repeat_y = "<=", False, False
        shadow_frame = keep(context.framebuffer(depth_attachment=depth))
        shadow_frame.use()
        shadow_frame.clear(depth=1.)
        context.enable_only(moderngl.DEPTH_TEST)
        only_depth = _program("in vec3 place; uniform mat4 view; void main() { gl_Position = view * vec4(place, 1); }",
                              NOTHING)
        shape = keep(context.vertex_array(only_depth, [(triangles, "3f 36x", "place")]))
        _set(only_depth, view=sun_view)
        shape.render()

        picture = keep(context.texture((width, height), 3, dtype="f2"))
        frame = keep(context.framebuffer([picture], keep(context.depth_renderbuffer((width, height)))))
        frame.use()
        frame.clear()
        depth.use(5)
        places, colours = np.zeros((8, 4)), np.zeros((8, 3))
        nearest = sorted(self._fires, key=lambda fire: np.linalg.norm(np.subtract(fire[0][:3], target)))
        for i, (place, colour) in enumerate(nearest[:8]):
            places[i], colours[i] = place, colour * mood["fire"]
        world = dict(mood, view=view, view_back=np.linalg.inv(view), sun_views=[sun_view.T] * 4,
                     sun_margins=[.09] * 4, eye=eye, time=time, texel=1 / shadow_size, sun_direction=sun_direction,
                     fire_places=places, fire_colours=colours)

        def ready(vertex, fragment):
            program = _program(vertex, fragment, True)
            _set(program, **world)
            for name, value in dict(sun_depth=5, sun_map_count=1, sun_samples=4,
                                    fire_count=min(max(len(nearest), 1), 8)).items():
                if name in program:
                    program[name].value = value
            return program
        corners = keep(context.buffer(np.array([-1, -1, 1, -1, -1, 1, 1, 1], "f4").tobytes()))

        def fill(program, **textures):
            for unit_number, (name, texture) in enumerate(textures.items()):
                texture.use(unit_number)
                program[name].value = unit_number
            keep(context.vertex_array(program, [(corners, "2f", "corner")])).render(moderngl.TRIANGLE_STRIP)
        if not outline:
            context.enable_only(moderngl.NOTHING)
            fill(ready(BEHIND, SKY))
        context.enable_only(moderngl.DEPTH_TEST)
        frame.color_mask = False, False, False, False  # depths first: what is hidden later needs no light
        _set(only_depth, view=view)
        shape.render()
        frame.color_mask = True, True, True, True
        context.depth_func = "<="
        keep(context.vertex_array(ready(PASS_ON, THINGS),
                                  [(triangles, "3f 3f 4f 2f", "place", "normal", "colour", "surface")])).render()
        if self._water is not None:
            context.enable_only(moderngl.DEPTH_TEST | moderngl.BLEND)
            context.blend_func = moderngl.SRC_ALPHA, moderngl.ONE_MINUS_SRC_ALPHA
            surface = keep(context.buffer(self._water.tobytes()))
            water = ready(WAVES, _shader("water.glsl"))
            keep(context.vertex_array(water, [(surface, "3f 1f", "place", "depth")])).render()

        context.enable_only(moderngl.NOTHING)
        half = size[0] // 2, size[1] // 2
        near_glow, far_glow, between = (keep(context.texture(half, 3, dtype="f2")) for _ in range(3))
        for texture in (picture, near_glow, far_glow, between):
            texture.repeat_x = texture.repeat_y = False
        frames = {texture: keep(context.framebuffer([texture])) for texture in (near_glow, far_glow, between)}
        frames[near_glow].use()
        fill(_program(FLAT, BRIGHT), picture=picture)
        blur = _program(FLAT, BLUR)
        for source, target_texture, width_of_glow in ((near_glow, near_glow, .8), (near_glow, far_glow, 4.)):
            for texture, result, step in ((source, between, (width_of_glow / half[0], 0)),
                                          (between, target_texture, (0, width_of_glow / half[1]))):
                frames[result].use()
                _set(blur, step_size=step)
                fill(blur, picture=texture)
        done = keep(context.texture((width, height), 3))
        keep(context.framebuffer([done])).use()
        fill(ready(FLAT, DEVELOP), picture=picture, near_glow=near_glow, far_glow=far_glow)
        image = Image.frombytes("RGB", (width, height), done.read()).transpose(Image.FLIP_TOP_BOTTOM)
        if outline:
            image = self._cut_out(image, view, outline * sharpness, keep)
        for thing in reversed(made):
            thing.release()
        return image.resize(size, Image.LANCZOS)

    def _cut_out(self, image, view, line, keep):
        context = graphics()
        silhouette = keep(context.texture(image.size, 1))
        frame = keep(context.framebuffer([silhouette]))
        frame.use()
        frame.clear()
        program = _program("in vec3 place; uniform mat4 view; void main() { gl_Position = view * vec4(place, 1); }",
                           SOLID)
        _set(program, view=view)
        keep(context.vertex_array(program, [(self._buffer, "3f 36x", "place")])).render()
        inside = Image.frombytes("L", image.size, silhouette.read(alignment=1)).transpose(Image.FLIP_TOP_BOTTOM)
        shown = Image.new("RGB", image.size, "#1E2A38")
        shown.paste(image, (0, 0), inside)
        wider = Image.fromarray(maximum_filter(np.asarray(inside), 2 * int(line) + 1, mode="nearest"))
        shown.putalpha(wider.filter(ImageFilter.GaussianBlur(.8)))
        return shown


def portrait(scene, points, mood, size=(256, 256), turn=30., rise=24., outline=3, margin=1.06):
    """The whole of `points` from a distance, on clear ground."""
    around, up = np.radians([turn, rise])
    direction = np.array([np.sin(around) * np.cos(up), np.sin(up), np.cos(around) * np.cos(up)])
    view = look_at(direction, (0, 0, 0))[:3, :3]
    seen = points.reshape(-1, 3) @ view.T
    low, high = seen.min(0), seen.max(0)
    target = view.T @ ((low + high) / 2)
    half = (high - low)[:2] / 2 * margin
    reach = max(half[1], half[0] / (size[0] / size[1]))
    distance = reach / np.tan(np.radians(6)) + (high - low)[2] / 2
    return scene.shoot(target + direction * distance, target, mood, size, 12., shadow_range=max(2., reach * 2.5),
                       shadow_size=1024, near=1., outline=outline)
