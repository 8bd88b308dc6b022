"""Writes the lightmaps: which parts of an arena the sun reaches, seen from above. They are for distant objects, and for
devices without dynamic shadows. src/engine/render/Lightmaps.h explains the colours."""
import moderngl
import numpy as np
from PIL import Image
from scipy.ndimage import maximum_filter

from interface.svg import save
from kit.json_files import write_json
from kit.mesh import join, unit
from kit.opengl import DEPTH_FRAGMENT_SHADER, DEPTH_VERTEX_SHADER, gl_context, look_at, orthographic
from pictures.lighting import DAY, DUSK, MORNING, NIGHT, WINTER
from places.battle import ATMOSPHERES

SIDE, CORNER = 128., (-64., -52.)  # the area of the lightmap, in metres of the game's space
SIZES = dict(low=256, middle=512, high=1024)
LOWEST, HEIGHT = -2., 24.
LEVELS = 48  # the number of heights at which shadows are sampled
MOODS = dict(day=DAY, dusk=DUSK, winter=WINTER, night=NIGHT, village=MORNING)


class View:
    """A depth map of the triangles, seen from `direction`."""

    def __init__(self, triangles, direction, up, size=4096):
        context, vertices = gl_context(), triangles.reshape(-1, 3)
        view = look_at(direction, (0, 0, 0), up)
        vertices_in_view = vertices @ view[:3, :3].T + view[:3, 3]
        low, high = vertices_in_view.min(0) - .1, vertices_in_view.max(0) + .1
        self.matrix, self.range, self.size = orthographic(low, high) @ view, high[2] - low[2], size
        depth = context.depth_texture((size, size))
        frame = context.framebuffer(depth_attachment=depth)
        program = context.program(vertex_shader=DEPTH_VERTEX_SHADER,
                                  fragment_shader=DEPTH_FRAGMENT_SHADER)
        program["view"].write(self.matrix.T.astype("f4").tobytes())
        vertex_buffer = context.buffer(vertices.astype("f4").tobytes())
        frame.use()
        frame.clear(depth=1.)
        context.enable_only(moderngl.DEPTH_TEST)
        context.vertex_array(program, [(vertex_buffer, "3f", "position")]).render()
        self.depths = np.frombuffer(depth.read(), "f4").reshape(size, size)
        for resource in (vertex_buffer, frame, depth):
            resource.release()

    def behind(self, x, z):
        """Returns how many metres a point is behind the visible surface, as a function of its height. Negative values
        are in front of it."""
        matrix = (self.matrix * .5).astype("f4")
        base = [matrix[i, 0] * x + matrix[i, 2] * z + matrix[i, 3] + .5 for i in range(3)]

        def distance_at(height):
            column, row, depth = (base[i] + matrix[i, 1] * height for i in range(3))
            x, y = (np.clip((fraction * self.size).astype("i4"), 0, self.size - 1) for fraction in (column, row))
            return (depth - self.depths[y, x]) * self.range
        return distance_at


def views(arena, to_sun, changing=None):
    """Returns the views from above and from the sun, of everything that never moves and of the objects in
    `changing`."""
    triangles = join(arena.ground, arena.things, arena.woods, [flag for _, flag in arena.flags],
                     [cover for _, cover, _ in arena.covers], [wall for wall, _ in arena.walls], arena.houses(),
                     changing).points * [-1, 1, 1]  # to the game's space
    near = (np.abs(triangles[..., [0, 2]] - np.add(CORNER, SIDE / 2)) < SIDE).all((1, 2))
    return View(triangles[near], (0, 1, 0), (0, 0, 1)), View(triangles[near], to_sun, (0, 1, 0))


def sunlight_and_heights(above, sun, to_sun):
    """Returns the sunlight on what is visible from above, and the heights of shadows and objects. The sunlight has
    twice the resolution of the finest picture, for soft edges."""
    side = 2 * max(SIZES.values())
    x, z = np.meshgrid(*((corner + (np.arange(side) + .5) * SIDE / side).astype("f4") for corner in CORNER))
    surface_heights = 100 + above.behind(x, z)(np.float32(100))  # measured from 100 m up, above everything
    # Checks points slightly closer to the sun; otherwise surfaces would shade themselves.
    towards_sun = to_sun.astype("f4") * np.float32(.15)
    is_lit = sun.behind(x + towards_sun[0], z + towards_sun[2])(surface_heights + towards_sun[1]) < .25
    distance_behind = sun.behind(x[::4, ::4], z[::4, ::4])
    shadow_heights = np.full((side // 4, side // 4), LOWEST, "f4")
    for level in np.linspace(LOWEST, LOWEST + HEIGHT, LEVELS, dtype="f4"):
        shadow_heights[distance_behind(level) > .3] = level
    return is_lit, shadow_heights.repeat(2, 0).repeat(2, 1), surface_heights


def with_ground_shadows(layers, layers_with_buildings):
    """Adds the shadows of buildings that may change later: only on the ground next to them, not on the buildings
    themselves."""
    is_lit, shadow_heights, surface_heights = layers
    is_lit_with_buildings, _, heights_with_buildings = layers_with_buildings
    # The filter is a metre wide, so the buildings count as half a metre larger on each side.
    is_beside = ~maximum_filter(heights_with_buildings - surface_heights > .4, 2 * max(SIZES.values()) // round(SIDE))
    return np.where(is_beside, is_lit_with_buildings, is_lit), shadow_heights, surface_heights


def pictures(is_lit, shadow_heights, surface_heights, size):
    def smaller(values):
        step = len(values) // size
        return values.reshape(size, step, size, step).mean((1, 3))

    def bytes_of(values):
        return np.clip((smaller(values) - LOWEST) / HEIGHT * 255, 0, 255).astype("u1")
    light = (smaller(is_lit) * 255).astype("u1")
    return [Image.fromarray(np.stack(layers, -1)[::-1]) for layers in
            ((light, light, light), (bytes_of(shadow_heights), bytes_of(surface_heights), light))]


def make(folder, name, arena, changing=None):
    """Writes the settings and the pictures of each quality. `changing` are buildings that may change later:
    only their shadows are in the pictures."""
    folder, paths = folder / "resources/graphics/lightmaps", []
    to_sun = unit(np.array(MOODS[ATMOSPHERES.get(name, "day")]["sun_direction"]) * [-1, 1, 1])
    layers = sunlight_and_heights(*views(arena, to_sun), to_sun)
    if changing:
        layers = with_ground_shadows(layers, sunlight_and_heights(*views(arena, to_sun, changing), to_sun))
    for quality, size in SIZES.items():
        level = f"{name}_optimized_{quality}"
        paths += [save(picture, folder / f"{level}_{part}.png")
                  for part, picture in zip(("light", "heights"), pictures(*layers, size))]
        lightmap = dict(Corner=CORNER, Side=SIDE, LightmapColor=f"res:graphics/lightmaps/{level}_light",
                        LightmapDir=f"res:graphics/lightmaps/{level}_heights")
        paths.append(write_json(folder / f"{level}.json", dict(type="ZRLightmapSettings", Lightmaps=[lightmap])))
    return paths
