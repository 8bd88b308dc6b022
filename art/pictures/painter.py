"""Renders pictures of meshes with the passes of the game's renderer: shadow map, lighting, water, sky, glow."""
import functools
from pathlib import Path

import moderngl
import numpy as np
from PIL import Image, ImageFilter
from scipy.ndimage import maximum_filter

from kit.colours import linear
from kit.mesh import join, unit
from kit.sky import box_view, graphics, look_at, perspective, sky_share

TEAMS = dict(own=(.030, .159, .617), enemy=(.597, .034, .030), none=(.485, .485, .485), clan=(.05, .25, .24))

PASS_ON = """in vec3 place, normal; in vec4 colour; in vec2 surface; uniform mat4 view;
out vec3 world_position, world_normal; out vec4 shown_colour; out vec2 shown_surface;
void main() { world_position = place; world_normal = normal; shown_colour = colour; shown_surface = surface;
    gl_Position = view * vec4(place, 1); }"""
THINGS = """in vec3 world_position, world_normal; in vec4 shown_colour; in vec2 shown_surface; out vec4 result;
void main() {
    vec3 colour = lit(shown_colour.rgb, world_position, normalize(world_normal), shown_colour.a, shown_surface);
    result = vec4(in_fog(colour, world_position), 1); }"""
WAVES = """in vec3 place; in float depth; uniform mat4 view; uniform float time;
out vec3 world_position; out float shown_depth;
void main() { world_position = place; shown_depth = depth;
    world_position.y += 0.05 * sin(place.x * 0.35 + time) + 0.05 * sin(place.z * 0.45 + time * 1.3 + place.x * 0.2);
    gl_Position = view * vec4(world_position, 1); }"""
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
    result = vec4(tone_mapped(c, at), 1); }"""
SHAPES = "in vec3 place; uniform mat4 view; void main() { gl_Position = view * vec4(place, 1); }"
SOLID = "out vec4 result; void main() { result = vec4(1); }"
NOTHING = "void main() {}"
SHADOWS = 5  # the texture unit of the shadow map


def _shader(name):
    """Loads one of the game's shaders."""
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


class Scene:
    """Objects, water and fires, from which any number of pictures can be rendered."""

    def __init__(self, sky_directions=64):
        self._things, self._fires, self._water, self._directions = [], [], None, sky_directions

    def add(self, mesh, team="own", sky=None, is_figure=False):
        """`sky` is the share of open sky, if it is already known."""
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
                              mesh.surface.reshape(-1), np.full(corners, is_figure)])
        return np.concatenate(rows).astype("f4")

    @functools.cached_property
    def _buffer(self):
        return graphics().buffer(self._rows().tobytes())

    def _nearest_fires(self, place):
        """Returns the eight nearest fires, since only these emit light: their positions and ranges, and their
        colours."""
        nearest = sorted(self._fires, key=lambda fire: np.linalg.norm(np.subtract(fire[0][:3], place)))[:8]
        places, colours = np.zeros((8, 4)), np.zeros((8, 3))
        for i, (fire, colour) in enumerate(nearest):
            places[i], colours[i] = fire, colour
        return places, colours, max(len(nearest), 1)

    def shoot(self, eye, target, mood, size=(1280, 720), angle=45., sharpness=2, shadow_range=70., shadow_size=4096,
              time=1., near=.3, outline=0):
        """Renders a picture. `sharpness` is the number of rendered pixels for each pixel of the picture. With an
        `outline`, the background is transparent, and an ink line with this width in pixels surrounds the objects."""
        pixels = round(size[0] * sharpness), round(size[1] * sharpness)
        view = perspective(angle, pixels[0] / pixels[1], near) @ look_at(eye, target)
        with _Shot(self._buffer, view, pixels) as shot:
            shot.cast_shadows(mood["sun_direction"], target, shadow_range, shadow_size)
            shot.set_light(mood, self._nearest_fires(target), eye=eye, time=time)
            shot.draw(self._water, has_sky=not outline)
            image = shot.develop((size[0] // 2, size[1] // 2))
            if outline:
                image = shot.cut_out(image, outline * sharpness)
        return image.resize(size, Image.LANCZOS)


class _Shot:
    """The passes of a picture, in order. Their resources on the graphics card are released with it."""

    def __init__(self, triangles, view, pixels):
        self._context, self._triangles, self._view, self._pixels = graphics(), triangles, view, pixels
        self._resources, self._world, self._counts = [], {}, {}
        self._corners = self._keep(self._context.buffer(np.array([-1, -1, 1, -1, -1, 1, 1, 1], "f4").tobytes()))
        self._picture = self._texture(pixels)

    def __enter__(self):
        return self

    def __exit__(self, *_):
        for thing in reversed(self._resources):
            thing.release()

    def _keep(self, thing):
        self._resources.append(thing)
        return thing

    def _texture(self, size, channels=3, kind="f2"):
        return self._keep(self._context.texture(size, channels, dtype=kind))

    def _draw_into(self, *textures, depth=None):
        frame = self._keep(self._context.framebuffer(textures, depth))
        frame.use()
        return frame

    def _draw(self, program, corners, form, *names, way=moderngl.TRIANGLES):
        self._keep(self._context.vertex_array(program, [(corners, form, *names)])).render(way)

    def _draw_shapes(self, view, fragment=NOTHING):
        program = _program(SHAPES, fragment)
        _set(program, view=view)
        self._draw(program, self._triangles, "3f 36x", "place")

    def _lit(self, vertex, fragment):
        program = _program(vertex, fragment, True)
        _set(program, **self._world)
        for name, value in self._counts.items():
            if name in program:
                program[name].value = value
        return program

    def _fill(self, program, **textures):
        for number, (name, texture) in enumerate(textures.items()):
            texture.use(number)
            program[name].value = number
        self._draw(program, self._corners, "2f", "corner", way=moderngl.TRIANGLE_STRIP)

    def cast_shadows(self, sun_direction, target, reach, size):
        """Renders the shadow map around the target."""
        sun_direction = unit(sun_direction)
        away, reach = np.array([0, 0, -200.]), np.array([reach, reach, 200.])
        view = box_view(away - reach, away + reach) @ look_at(np.asarray(target) + sun_direction * 200, target)
        depth = self._keep(self._context.depth_texture((size, size)))
        depth.compare_func, depth.repeat_x, depth.repeat_y = "<=", False, False
        self._draw_into(depth=depth).clear(depth=1.)
        self._context.enable_only(moderngl.DEPTH_TEST)
        self._draw_shapes(view)
        depth.use(SHADOWS)
        self._world |= dict(sun_direction=sun_direction, sun_views=[view.T] * 4, sun_margins=[.09] * 4, texel=1 / size)

    def set_light(self, mood, fires, **others):
        places, colours, count = fires
        self._world = dict(mood, view=self._view, view_back=np.linalg.inv(self._view), fire_places=places,
                           fire_colours=colours * mood["fire"]) | others | self._world
        self._counts = dict(sun_depth=SHADOWS, sun_map_count=1, sun_samples=4, fire_count=count)

    def draw(self, water, has_sky):
        context = self._context
        frame = self._draw_into(self._picture, depth=self._keep(context.depth_renderbuffer(self._pixels)))
        frame.clear()
        if has_sky:
            context.enable_only(moderngl.NOTHING)
            self._fill(self._lit(BEHIND, SKY))
        context.enable_only(moderngl.DEPTH_TEST)
        frame.color_mask = False, False, False, False  # depths first: hidden pixels needn't be lit
        self._draw_shapes(self._view)
        frame.color_mask = True, True, True, True
        context.depth_func = "<="
        self._draw(self._lit(PASS_ON, THINGS), self._triangles, "3f 3f 4f 2f", "place", "normal", "colour", "surface")
        if water is not None:
            context.enable_only(moderngl.DEPTH_TEST | moderngl.BLEND)
            context.blend_func = moderngl.SRC_ALPHA, moderngl.ONE_MINUS_SRC_ALPHA
            surface = self._keep(context.buffer(water.tobytes()))
            self._draw(self._lit(WAVES, _shader("water.glsl")), surface, "3f 1f", "place", "depth")

    def _glow(self, size):
        """Blurs bright pixels a little and a lot."""
        near, far, between = (self._texture(size) for _ in range(3))
        for texture in (self._picture, near, far, between):
            texture.repeat_x = texture.repeat_y = False
        self._draw_into(near)
        self._fill(_program(FLAT, BRIGHT), picture=self._picture)
        blur = _program(FLAT, BLUR)
        for source, result, width in ((near, near, .8), (near, far, 4.)):
            for texture, target, step in ((source, between, (width / size[0], 0)),
                                          (between, result, (0, width / size[1]))):
                self._draw_into(target)
                _set(blur, step_size=step)
                self._fill(blur, picture=texture)
        return near, far

    def develop(self, glow_size):
        self._context.enable_only(moderngl.NOTHING)
        near, far = self._glow(glow_size)
        done = self._texture(self._pixels, kind="f1")
        self._draw_into(done)
        self._fill(self._lit(FLAT, DEVELOP), picture=self._picture, near_glow=near, far_glow=far)
        return Image.frombytes("RGB", self._pixels, done.read()).transpose(Image.FLIP_TOP_BOTTOM)

    def cut_out(self, image, line):
        silhouette = self._texture(image.size, 1, "f1")
        self._draw_into(silhouette).clear()
        self._draw_shapes(self._view, SOLID)
        inside = Image.frombytes("L", image.size, silhouette.read(alignment=1)).transpose(Image.FLIP_TOP_BOTTOM)
        shown = Image.new("RGB", image.size, "#1E2A38")
        shown.paste(image, (0, 0), inside)
        wider = Image.fromarray(maximum_filter(np.asarray(inside), 2 * int(line) + 1, mode="nearest"))
        shown.putalpha(wider.filter(ImageFilter.GaussianBlur(.8)))
        return shown


def portrait(scene, points, mood, size=(256, 256), turn=30., rise=24., outline=3, margin=1.06):
    """Renders all `points` from a distance, on a transparent background."""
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
