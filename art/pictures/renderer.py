"""Renders pictures of meshes with the passes of the game's renderer: shadow map, lighting, water, sky, glow."""
import functools
from pathlib import Path

import moderngl
import numpy as np
from PIL import Image, ImageFilter
from scipy.ndimage import maximum_filter

from kit.colours import to_linear
from kit.mesh import join, unit
from kit.occlusion import ambient_occlusion
from kit.opengl import VERSION, gl_context, look_at, orthographic, perspective

TEAMS = dict(own=(.030, .159, .617), enemy=(.597, .034, .030), none=(.485, .485, .485), clan=(.05, .25, .24))

MESH_VERTEX_SHADER = """in vec3 position, normal; in vec4 colour; in vec2 surface; uniform mat4 view;
out vec3 world_position, world_normal; out vec4 shown_colour; out vec2 shown_surface;
void main() { world_position = position; world_normal = normal; shown_colour = colour; shown_surface = surface;
    gl_Position = view * vec4(position, 1); }"""
MESH_FRAGMENT_SHADER = """in vec3 world_position, world_normal; in vec4 shown_colour; in vec2 shown_surface;
out vec4 result;
void main() {
    vec3 colour = lit(shown_colour.rgb, world_position, normalize(world_normal), shown_colour.a, shown_surface);
    result = vec4(in_fog(colour, world_position), 1); }"""
WATER_VERTEX_SHADER = """in vec3 position; in float depth; uniform mat4 view; uniform float time;
out vec3 world_position; out float shown_depth;
void main() { world_position = position; shown_depth = depth;
    world_position.y +=
        0.05 * sin(position.x * 0.35 + time) + 0.05 * sin(position.z * 0.45 + time * 1.3 + position.x * 0.2);
    gl_Position = view * vec4(world_position, 1); }"""
BACKGROUND_VERTEX_SHADER = """in vec2 corner; out vec2 at; void main() {
    at = corner; gl_Position = vec4(corner, 0.99999, 1); }"""
SCREEN_VERTEX_SHADER = """in vec2 corner; out vec2 at; void main() {
    at = corner * 0.5 + 0.5; gl_Position = vec4(corner, 0, 1); }"""
SKY_SHADER = """in vec2 at; out vec4 result; uniform mat4 view_back; void main() {
    vec4 far = view_back * vec4(at, 1, 1); result = vec4(sky(normalize(far.xyz / far.w - eye), true), 1); }"""
BRIGHT_PIXELS_SHADER = """in vec2 at; out vec4 result; uniform sampler2D picture; void main() {
    vec3 c = min(texture(picture, at).rgb, vec3(6));
    result = vec4(c * smoothstep(1.5, 3.0, max(c.r, max(c.g, c.b))), 1); }"""
BLUR_SHADER = """in vec2 at; out vec4 result; uniform sampler2D picture; uniform vec2 step_size; void main() {
    vec3 sum = vec3(0); float weights = 0.0;
    for (int i = -8; i <= 8; ++i) { float w = exp(-float(i * i) / 24.0); weights += w;
        sum += w * texture(picture, at + step_size * float(i)).rgb; }
    result = vec4(sum / weights, 1); }"""
TONE_MAPPING_SHADER = """in vec2 at; out vec4 result; uniform sampler2D picture, near_glow, far_glow; void main() {
    vec3 c = texture(picture, at).rgb + texture(near_glow, at).rgb * 0.35 + texture(far_glow, at).rgb * 0.25;
    result = vec4(tone_mapped(c, at), 1); }"""
POSITION_VERTEX_SHADER = "in vec3 position; uniform mat4 view; void main() { gl_Position = view * vec4(position, 1); }"
WHITE_SHADER = "out vec4 result; void main() { result = vec4(1); }"
EMPTY_SHADER = "void main() {}"
SHADOW_MAP_UNIT = 5  # the texture unit of the shadow map


def _shader(name):
    """Loads one of the game's shaders."""
    return (Path(__file__).resolve().parents[2] / "content/shaders" / name).read_text()


@functools.cache
def _program(vertex_shader, fragment_shader, is_lit=False):
    lighting = _shader("light.glsl") if is_lit else ""
    return gl_context().program(vertex_shader=VERSION + vertex_shader,
                                fragment_shader=VERSION + lighting + fragment_shader)


def _set_uniforms(program, **values):
    for name, value in values.items():
        if name not in program:
            continue
        value = np.asarray(value, "f4")
        program[name].write((value.T if value.shape == (4, 4) else value).tobytes())  # OpenGL stores matrices by column


class Scene:
    """Objects, water and fires, from which any number of pictures can be rendered."""

    def __init__(self, ao_directions=64):
        self._meshes, self._fires, self._water, self._ao_directions = [], [], None, ao_directions

    def add(self, mesh, team="own", ao=None, is_figure=False):
        """`ao` is the ambient occlusion of the mesh. It is calculated if it isn't given."""
        self._meshes.append((mesh, team, ao, is_figure))
        self.__dict__.pop("_buffer", None)  # will be created again with the new mesh
        return self

    def add_fire(self, x, y, z, reach=9., strength=1.):
        self._fires.append(((x, y, z, reach), np.array([3.2, 1.35, .36]) * strength))

    def set_water(self, corners, depths):
        self._water = np.c_[corners, depths].astype("f4")

    def _vertex_data(self):
        """Returns the position, normal, colour, ambient occlusion and material of each vertex, and whether it belongs
        to a figure."""
        without_ao = [mesh for mesh, _, ao, _ in self._meshes if ao is None]
        with_ao = [mesh for mesh, _, ao, _ in self._meshes if ao is not None]
        computed_ao = ambient_occlusion(join(without_ao), with_ao, directions=self._ao_directions) if without_ao else []
        rows, start = [], 0
        for i, (mesh, team, ao, is_figure) in enumerate(self._meshes):
            if ao is None:
                ao, start = computed_ao[start:start + len(mesh)], start + len(mesh)
                self._meshes[i] = mesh, team, ao, is_figure
            vertex_count = len(mesh) * 3
            colours = mesh.colours.reshape(-1, 4)
            base_colours = to_linear(colours[:, :3])
            brightness = base_colours @ (.3, .6, .1)
            team_colours = np.array(TEAMS[team]) * (.15 + 1.75 * brightness[:, None])
            final_colours = base_colours * (1 - colours[:, 3:]) + team_colours * colours[:, 3:]
            rows.append(np.c_[mesh.points.reshape(-1, 3), mesh.normals.reshape(-1, 3), final_colours,
                              np.reshape(ao, -1), mesh.surface.reshape(-1), np.full(vertex_count, is_figure)])
        return np.concatenate(rows).astype("f4")

    @functools.cached_property
    def _buffer(self):
        return gl_context().buffer(self._vertex_data().tobytes())

    def _nearest_fires(self, target):
        """Returns the eight nearest fires, since only these emit light: their positions and ranges, their colours,
        and their number."""
        nearest = sorted(self._fires, key=lambda fire: np.linalg.norm(np.subtract(fire[0][:3], target)))[:8]
        fire_positions, colours = np.zeros((8, 4)), np.zeros((8, 3))
        for i, (fire, colour) in enumerate(nearest):
            fire_positions[i], colours[i] = fire, colour
        return fire_positions, colours, max(len(nearest), 1)  # the shader reads at least one, which may be dark

    def render(self, eye, target, lighting, size=(1280, 720), angle=45., sharpness=2, shadow_range=70.,
               shadow_size=4096, time=1., near=.3, outline=0):
        """Renders a picture `sharpness` times as wide and high as `size`, and then reduces it to that size. With an
        `outline`, the background is transparent, and an ink line with this width in pixels surrounds the objects."""
        resolution = round(size[0] * sharpness), round(size[1] * sharpness)
        view = perspective(angle, resolution[0] / resolution[1], near) @ look_at(eye, target)
        with _RenderPasses(self._buffer, view, resolution) as passes:
            passes.cast_shadows(lighting["sun_direction"], target, shadow_range, shadow_size)
            passes.set_light(lighting, self._nearest_fires(target), eye=eye, time=time)
            passes.draw(self._water, has_sky=not outline)
            image = passes.to_image((size[0] // 2, size[1] // 2))
            if outline:
                image = passes.cut_out(image, outline * sharpness)
        return image.resize(size, Image.LANCZOS)


class _RenderPasses:
    """The passes of a picture, in order. The object releases their resources on the graphics card at the end."""

    def __init__(self, triangles, view, resolution):
        self._context, self._triangles, self._view, self._resolution = gl_context(), triangles, view, resolution
        self._resources, self._uniforms, self._integer_uniforms = [], {}, {}
        self._screen_corners = self._keep(self._context.buffer(np.array([-1, -1, 1, -1, -1, 1, 1, 1], "f4").tobytes()))
        self._picture = self._texture(resolution)

    def __enter__(self):
        return self

    def __exit__(self, *_):
        for resource in reversed(self._resources):
            resource.release()

    def _keep(self, resource):
        self._resources.append(resource)
        return resource

    def _texture(self, size, channels=3, dtype="f2"):
        return self._keep(self._context.texture(size, channels, dtype=dtype))

    def _render_into(self, *textures, depth=None):
        framebuffer = self._keep(self._context.framebuffer(textures, depth))
        framebuffer.use()
        return framebuffer

    def _draw(self, program, vertices, layout, *names, mode=moderngl.TRIANGLES):
        self._keep(self._context.vertex_array(program, [(vertices, layout, *names)])).render(mode)

    def _draw_positions(self, view, fragment_shader=EMPTY_SHADER):
        program = _program(POSITION_VERTEX_SHADER, fragment_shader)
        _set_uniforms(program, view=view)
        self._draw(program, self._triangles, "3f 36x", "position")

    def _lit_program(self, vertex_shader, fragment_shader):
        program = _program(vertex_shader, fragment_shader, True)
        _set_uniforms(program, **self._uniforms)
        for name, value in self._integer_uniforms.items():
            if name in program:
                program[name].value = value
        return program

    def _fill_screen(self, program, **textures):
        for texture_unit, (name, texture) in enumerate(textures.items()):
            texture.use(texture_unit)
            program[name].value = texture_unit
        self._draw(program, self._screen_corners, "2f", "corner", mode=moderngl.TRIANGLE_STRIP)

    def cast_shadows(self, sun_direction, target, reach, size):
        """Renders the shadow map around the target."""
        sun_direction = unit(sun_direction)
        centre, reach = np.array([0, 0, -200.]), np.array([reach, reach, 200.])
        view = orthographic(centre - reach, centre + reach) @ look_at(np.asarray(target) + sun_direction * 200, target)
        depth = self._keep(self._context.depth_texture((size, size)))
        depth.compare_func, depth.repeat_x, depth.repeat_y = "<=", False, False
        self._render_into(depth=depth).clear(depth=1.)
        self._context.enable_only(moderngl.DEPTH_TEST)
        self._draw_positions(view)
        depth.use(SHADOW_MAP_UNIT)
        # The shader expects four views, but only uses the first. _set_uniforms doesn't transpose matrices in a list.
        self._uniforms |= dict(sun_direction=sun_direction, sun_views=[view.T] * 4, sun_margins=[.09] * 4,
                               texel=1 / size)

    def set_light(self, lighting, fires, **uniforms):
        positions, colours, count = fires
        self._uniforms = dict(lighting, view=self._view, view_back=np.linalg.inv(self._view), fire_places=positions,
                              fire_colours=colours * lighting["fire"]) | uniforms | self._uniforms
        self._integer_uniforms = dict(sun_depth=SHADOW_MAP_UNIT, sun_map_count=1, sun_samples=4, fire_count=count)

    def draw(self, water, has_sky):
        context = self._context
        framebuffer = self._render_into(self._picture, depth=self._keep(context.depth_renderbuffer(self._resolution)))
        framebuffer.clear()
        if has_sky:
            context.enable_only(moderngl.NOTHING)
            self._fill_screen(self._lit_program(BACKGROUND_VERTEX_SHADER, SKY_SHADER))
        context.enable_only(moderngl.DEPTH_TEST)
        framebuffer.color_mask = False, False, False, False  # depths first: hidden pixels needn't be lit
        self._draw_positions(self._view)
        framebuffer.color_mask = True, True, True, True
        context.depth_func = "<="
        self._draw(self._lit_program(MESH_VERTEX_SHADER, MESH_FRAGMENT_SHADER), self._triangles, "3f 3f 4f 2f",
                   "position", "normal", "colour", "surface")
        if water is not None:
            context.enable_only(moderngl.DEPTH_TEST | moderngl.BLEND)
            context.blend_func = moderngl.SRC_ALPHA, moderngl.ONE_MINUS_SRC_ALPHA
            water_buffer = self._keep(context.buffer(water.tobytes()))
            self._draw(self._lit_program(WATER_VERTEX_SHADER, _shader("water.glsl")), water_buffer, "3f 1f", "position",
                       "depth")

    def _glow(self, size):
        """Blurs bright pixels a little and a lot."""
        near, far, temporary = (self._texture(size) for _ in range(3))
        for texture in (self._picture, near, far, temporary):
            texture.repeat_x = texture.repeat_y = False
        self._render_into(near)
        self._fill_screen(_program(SCREEN_VERTEX_SHADER, BRIGHT_PIXELS_SHADER), picture=self._picture)
        blur = _program(SCREEN_VERTEX_SHADER, BLUR_SHADER)
        for source, result, width in ((near, near, .8), (near, far, 4.)):
            for texture, target, step in ((source, temporary, (width / size[0], 0)),
                                          (temporary, result, (0, width / size[1]))):
                self._render_into(target)
                _set_uniforms(blur, step_size=step)
                self._fill_screen(blur, picture=texture)
        return near, far

    def to_image(self, glow_size):
        """Adds the glow, and maps the colours to those of a screen."""
        self._context.enable_only(moderngl.NOTHING)
        near, far = self._glow(glow_size)
        result = self._texture(self._resolution, dtype="f1")
        self._render_into(result)
        self._fill_screen(self._lit_program(SCREEN_VERTEX_SHADER, TONE_MAPPING_SHADER), picture=self._picture,
                          near_glow=near, far_glow=far)
        return Image.frombytes("RGB", self._resolution, result.read()).transpose(Image.FLIP_TOP_BOTTOM)

    def cut_out(self, image, line):
        """Makes the background transparent, and surrounds the objects with a line of this width."""
        silhouette = self._texture(image.size, 1, "f1")
        self._render_into(silhouette).clear()
        self._draw_positions(self._view, WHITE_SHADER)
        inside_mask = Image.frombytes("L", image.size, silhouette.read(alignment=1)).transpose(Image.FLIP_TOP_BOTTOM)
        picture = Image.new("RGB", image.size, "#1E2A38")
        picture.paste(image, (0, 0), inside_mask)
        outline_mask = Image.fromarray(maximum_filter(np.asarray(inside_mask), 2 * int(line) + 1, mode="nearest"))
        picture.putalpha(outline_mask.filter(ImageFilter.GaussianBlur(.8)))
        return picture


def portrait(scene, points, lighting, size=(256, 256), yaw=30., pitch=24., outline=3, margin=1.06):
    """Renders the scene from a distance, on a transparent background. The `points` fill the picture."""
    yaw_radians, pitch_radians = np.radians([yaw, pitch])
    direction = np.array([np.sin(yaw_radians) * np.cos(pitch_radians), np.sin(pitch_radians),
                          np.cos(yaw_radians) * np.cos(pitch_radians)])
    view = look_at(direction, (0, 0, 0))[:3, :3]
    points_in_view = points.reshape(-1, 3) @ view.T
    low, high = points_in_view.min(0), points_in_view.max(0)
    target = view.T @ ((low + high) / 2)
    half_size = (high - low)[:2] / 2 * margin
    reach = max(half_size[1], half_size[0] / (size[0] / size[1]))
    distance = reach / np.tan(np.radians(6)) + (high - low)[2] / 2  # 6 is half of the angle below
    return scene.render(target + direction * distance, target, lighting, size, angle=12.,
                        shadow_range=max(2., reach * 2.5), shadow_size=1024, near=1., outline=outline)
