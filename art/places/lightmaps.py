"""Lightmaps: which parts of an arena the sun reaches, seen from above. They are for distant objects, and for devices
without dynamic shadows. src/engine/render/Lightmaps.h explains the colours."""
import moderngl
import numpy as np
from PIL import Image
from scipy.ndimage import maximum_filter

from interface.svg import save
from kit.designs import write
from kit.mesh import join, unit
from kit.sky import DRAW, box_view, graphics, look_at
from pictures.moods import DAY, DUSK, MORNING, NIGHT, WINTER
from places.battle import ATMOSPHERES

SIDE, CORNER = 128., (-64., -52.)  # the area of the lightmap, in metres of the game's space
SIZES = dict(low=256, middle=512, high=1024)
LOWEST, HEIGHT = -2., 24.
LEVELS = 48  # the heights at which the shadow is sampled
MOODS = dict(day=DAY, dusk=DUSK, winter=WINTER, night=NIGHT, village=MORNING)


class View:
    """The depths along a direction."""

    def __init__(self, triangles, direction, up, size=4096):
        context, corners = graphics(), triangles.reshape(-1, 3)
        view = look_at(direction, (0, 0, 0), up)
        inside = corners @ view[:3, :3].T + view[:3, 3]
        low, high = inside.min(0) - .1, inside.max(0) + .1
        self.matrix, self.range, self.size = box_view(low, high) @ view, high[2] - low[2], size
        depth = context.depth_texture((size, size))
        frame = context.framebuffer(depth_attachment=depth)
        program = context.program(vertex_shader="#version 330\n" + DRAW,
                                  fragment_shader="#version 330\nvoid main() {}")
        program["view"].write(self.matrix.T.astype("f4").tobytes())
        shapes = context.buffer(corners.astype("f4").tobytes())
        frame.use()
        frame.clear(depth=1.)
        context.enable_only(moderngl.DEPTH_TEST)
        context.vertex_array(program, [(shapes, "3f", "place")]).render()
        self.depths = np.frombuffer(depth.read(), "f4").reshape(size, size)
        for thing in (shapes, frame, depth):
            thing.release()

    def behind(self, x, z):
        """Returns how many metres a point is behind the visible surface, as a function of its height. Negative values
        are in front of it."""
        matrix = (self.matrix * .5).astype("f4")
        flat = [matrix[i, 0] * x + matrix[i, 2] * z + matrix[i, 3] + .5 for i in range(3)]

        def distance_at(height):
            column, row, depth = (flat[i] + matrix[i, 1] * height for i in range(3))
            x, y = (np.clip((share * self.size).astype("i4"), 0, self.size - 1) for share in (column, row))
            return (depth - self.depths[y, x]) * self.range
        return distance_at


def views(arena, to_sun, changing=None):
    """Returns the views from above and from the sun, of everything that never moves. `changing` are additional
    objects."""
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
    top = 100 + above.behind(x, z)(np.float32(100))
    before = to_sun.astype("f4") * np.float32(.15)
    share = sun.behind(x + before[0], z + before[2])(top + before[1]) < .25
    behind, reach = sun.behind(x[::4, ::4], z[::4, ::4]), np.full((side // 4, side // 4), LOWEST, "f4")
    for level in np.linspace(LOWEST, LOWEST + HEIGHT, LEVELS, dtype="f4"):
        reach[behind(level) > .3] = level
    return share, reach.repeat(2, 0).repeat(2, 1), top


def with_ground_shadows(layers, shaded):
    """Adds the shadows of objects that may change later: only on the ground next to them, not on the objects
    themselves."""
    (share, reach, top), (other_share, _, other_top) = layers, shaded
    is_beside = ~maximum_filter(other_top - top > .4, 2 * max(SIZES.values()) // round(SIDE))
    return np.where(is_beside, other_share, share), reach, top


def pictures(share, reach, top, size):
    def smaller(values):
        step = len(values) // size
        return values.reshape(size, step, size, step).mean((1, 3))

    def bytes_of(values):
        return np.clip((smaller(values) - LOWEST) / HEIGHT * 255, 0, 255).astype("u1")
    shares = (smaller(share) * 255).astype("u1")
    return [Image.fromarray(np.stack(layers, -1)[::-1]) for layers in
            ((shares, shares, shares), (bytes_of(reach), bytes_of(top), shares))]


def make(folder, name, arena, changing=None):
    """Writes a list and its pictures for each quality. `changing` are buildings that only cast shadows."""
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
        paths.append(write(folder / f"{level}.json", dict(type="ZRLightmapSettings", Lightmaps=[lightmap])))
    return paths
