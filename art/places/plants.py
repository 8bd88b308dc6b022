"""Creates trees, bushes and grass. Functions whose names end with _parts return the trunk and the crown of a tree as
separate meshes. The wind moves the tops of trees with its full strength, and lower leaves and grass with a part of it:
see wind_offset in src/engine/render/gl/SceneShaders.h."""
from math import cos, pi, sin

import numpy as np

from kit.colours import colour, mix, toned
from kit.mesh import Mesh, cross, join
from kit.rng import choice, uniform
from kit.shapes import cull_buried_triangles, lathe, orient_outwards, rock, tube
from places.props import lump

GRASS = -9.  # the value of Mesh.surface by which wind_offset recognises grass


def pine(*shape):
    return join(pine_parts(*shape))


def pine_parts(height=6., radius=1.5, points=8, tiers=4):
    """Returns the trunk, and star-shaped layers with hanging tips."""
    green, skirts = mix("pine", "pine_light", uniform(0, .7)), []
    for tier in range(tiers):
        fraction = tier / tiers
        y, rise = height * (.16 + .7 * fraction), height * (.38 - .1 * fraction)
        wide = radius * (1 - fraction * .78) * uniform(.94, 1.06)
        corner = np.arange(points * 2)
        angle = -(corner / 2 + uniform(0, 1)) * 2 * pi / points
        is_tip = corner % 2 == 0
        reach, hang = np.where(is_tip, 1.08, .78) * wide, np.where(is_tip, -.16, .06) * wide
        rim = np.stack([np.cos(angle) * reach, y + hang, np.sin(angle) * reach], 1)
        inner = np.stack([np.cos(angle) * wide * .3, np.full(points * 2, y + rise * .12), np.sin(angle) * wide * .3], 1)
        top = np.array([uniform(-.06, .06), y + rise, uniform(-.06, .06)])
        triangles = []
        for i in corner:
            j = (i + 1) % len(corner)
            triangles += [[rim[i], rim[j], top], [inner[i], inner[j], rim[j]], [inner[i], rim[j], rim[i]]]
        skirt = orient_outwards(Mesh.of(triangles, toned(green, .82 + .3 * fraction)).vary(.05))
        skirts.append(skirt.shade(y - .2 * wide, y + rise, .8, 1.16).swaying(.52 + .48 * fraction))
    trunk, leans = lathe([(.2, 0), (.13, height * .4)], 5, "wood_dark"), (uniform(-2, 2), uniform(-2, 2))
    return [part.rotate("x", leans[0]).rotate("z", leans[1]) for part in (trunk, join(skirts))]


def leaves(radius, paint, count=26, size=.42, squash=.9, every=1):
    """Leaves like shingles on a ball. With `every=2`, only every second leaf is kept and enlarged, for plants that are
    never seen from close by."""
    quads = []
    for i in range(count):
        rise, angle = 1 - (i + .5) * 1.25 / count, i * 2.4
        ring_radius = np.sqrt(1 - rise * rise)
        outwards = np.array([ring_radius * cos(angle), rise, ring_radius * sin(angle)])
        across = np.array([-sin(angle), 0, cos(angle)])
        up = cross(across, outwards)
        middle, long = outwards * radius * uniform(.86, 1.), radius * size * uniform(.8, 1.2) * every ** .5
        tip = middle - up * long + outwards * long * .35  # hangs down, and points outwards
        quads.append([[middle + up * long * .7, middle + across * long * .55, tip],
                      [middle + up * long * .7, tip, middle - across * long * .55]])
    tones = uniform(.84, 1.14, count)[::every].repeat(2)
    mesh = Mesh.of(np.concatenate(quads[::every]), paint).tint(tones[:, None, None])
    inwards = (mesh.face_normals() * mesh.centres()).sum(1) < 0
    if inwards.mean() > .5:
        mesh = mesh.flipped()
    return mesh.scale(1, squash, 1)


def _crown(lumps, height, size, paint, tones, corners, flat, is_near):
    """Each of the `lumps` has x, y as a fraction of the tree's height, z, the radius, and the ratio of height to width.
    Near crowns also have individual leaves."""
    balls, shingles = [], []
    for x, y, z, radius, stretch in lumps:
        radius, tone = radius * size, toned(paint, uniform(*tones))

        def put(mesh):
            return mesh.swaying(max(y, .52)).move(x * size, y * height, z * size)
        balls.append(put(rock(radius * 2, radius * stretch, radius * 2, corners, tone, paint, flat=flat)))
        if is_near:
            shingles.append(put(leaves(radius, tone, 22, .36, stretch).move(y=.05 * size)))
    return join(cull_buried_triangles(balls), shingles)


# The crowns of a birch, an oak and a poplar.
NARROW = ((0, .70, 0, 1.05, 1.45), (.55, .60, .3, .72, 1), (-.55, .63, -.25, .75, 1), (.1, .55, -.65, .66, 1),
          (-.2, .56, .65, .66, 1), (.15, .92, 0, .55, 1.2), (-.3, .82, .2, .6, 1.1), (.4, .79, -.2, .6, 1.1))
BROAD = ((0, .72, 0, 1.25, .85), (1.15, .62, .25, .95, .8), (-1.2, .64, -.15, 1., .8), (.25, .62, -1.15, .95, .8),
         (-.2, .60, 1.15, .95, .8), (.5, .86, .3, .85, .8), (-.55, .84, -.3, .85, .8))
SLIM = ((0, .22, 0, .72, 2.6), (.05, .42, 0, .80, 2.6), (0, .62, .05, .62, 2.9), (-.05, .80, 0, .38, 4.))


def birch(*shape):
    return join(birch_parts(*shape, is_near=False))


def birch_parts(height=5.5, is_near=True):
    """Returns the trunk, and an autumn crown that is lit as a single ball."""
    paint = colour(choice(("birch", "E3A636", "D6B73F", "DE8F33")))
    lean, size = uniform(-.25, .25), height / 5.5
    trunk = tube([(0, -.2, 0), (lean * .4, height * .3, .06), (lean, height * .62, 0), (lean * 1.1, height * .8, 0)],
                 [.17, .12, .09, .03], 6, "bark")
    trunk = trunk.paint(uniform(0, 1, len(trunk)) < .16, "4A4540")
    crown = _crown(NARROW, height, size, paint, (.95, 1.05), 14, 1, is_near).move(lean)
    return [trunk, crown.shade(height * .45, height, .72, 1.16).with_spherical_normals(lean, height * .62, 0, .62)]


def oak(*shape):
    return join(oak_parts(*shape, is_near=False))


def oak_parts(height=5.6, is_near=True):
    size, paint = height / 6, mix("oak", "oak_dark", uniform(0, .6))
    trunk = tube([(0, -.3, 0), (.08, height * .16, 0), (-.06, height * .36, .05), (0, height * .62, 0)],
                 np.array([.52, .34, .30, .12]) * size, 7, "wood_dark", phase=.3)
    boughs = [tube([(0, height * .30, 0), (x * .45 * size, height * .45, z * .45 * size),
                    (x * size, height * (y - .02), z * size)], np.array([.20, .15, .06]) * size, 5, "wood_dark",
                   up=(1, 0, .3)) for x, y, z, *_ in (BROAD[1:5] if is_near else ())]
    crown = _crown(BROAD, height, size, paint, (.9, 1.08), 13 if is_near else 9, .8, is_near)
    return [join(trunk, boughs),
            crown.shade(height * .45, height, .66, 1.16).with_spherical_normals(0, height * .55, 0, .6)]


def poplar(*shape):
    return join(poplar_parts(*shape, is_near=False))


def poplar_parts(height=7.5, is_near=True):
    """A tall and narrow tree, like those along southern roads."""
    crown = _crown(SLIM, height, height / 8, mix("oak", "oak_dark", uniform(.2, .8)), (.94, 1.06), 13, .7, is_near)
    return [lathe([(.20, -.2), (.13, height * .4)], 6, "bark"),
            crown.shade(height * .15, height, .7, 1.15).with_spherical_normals(0, height * .5, 0, .5)]


def dead_tree(*shape):
    return join(dead_tree_parts(*shape))


def dead_tree_parts(height=4.6):
    """A dead tree with bare branches, like arms."""
    boughs = []
    for i in range(6):
        angle, low, reach = i * 2.4 + uniform(-.4, .4), height * uniform(.34, .74), uniform(.8, 1.6)
        x, z = cos(angle), sin(angle)
        boughs.append(tube([(0, low, 0), (x * reach * .55, low + .28, z * reach * .55),
                            (x * reach, low + uniform(.7, 1.2), z * reach)], [.10, .065, .008], 5, "wood_dark",
                           up=(-z, 0, x)))
    trunk = tube([(0, -.2, 0), (.12, height * .3, .05), (-.06, height * .6, 0), (.16, height, .1)],
                 [.26, .18, .11, .01], 6, "wood_dark")
    return [trunk.shade(0, height, .7, 1.1), join(boughs).shade(0, height, .7, 1.1)]


def mushrooms(paint="rune"):
    """Mushrooms that glow near places of the old gods."""
    parts = []
    for _ in range(3):
        x, z, tall = uniform(-.25, .25), uniform(-.25, .25), uniform(.10, .24)
        parts += [lathe([(.025, 0), (.02, tall)], 3, "bone", caps=(False, False)).move(x, 0, z),
                  lathe([(tall * .62, tall * .9), (.004, tall * 1.4)], 6, paint, caps=(False, False)).glowing()
                  .move(x, 0, z)]
    return join(parts)


def distant(tree, ao):
    """Creates a simplified tree for the distance: its outline with a few rings. `ao` is the ambient occlusion at each
    vertex of the tree. Also returns the ambient occlusion of the outline."""
    x, y, z = tree.points.reshape(-1, 3).T
    middle_x, middle_z = (np.median(line[y < y.min() + .25 * np.ptp(y)]) for line in (x, z))
    distances, levels = np.hypot(x - middle_x, z - middle_z), np.linspace(y.min(), y.max(), 5)
    bands = [(y >= low - .01) & (y <= high + .01) for low, high in zip(levels, levels[1:])]
    middles = (levels[1:] + levels[:-1]) / 2
    widths = [np.quantile(distances[band], .78) if band.any() else .1 for band in bands]
    rings = [(widths[0], levels[0]), *zip(widths[1:], middles[1:]), (.05, levels[-1])]
    if widths[1] > 2 * widths[0]:  # a bare trunk
        rings.insert(1, (widths[0], levels[1]))
    outline = lathe(rings, 5, caps=(False, False)).move(middle_x, 0, middle_z)

    def at_heights(values):
        """Returns the average at each height, of the lighter vertices only: those are outside and visible."""
        visible = [band & (light >= np.median(light[band])) if band.any() else band for band in bands]
        return np.interp(outline.points[..., 1], middles,
                         [values[part].mean() if part.any() else 1. for part in visible])
    light = ao.reshape(-1)
    colours = np.stack([at_heights(channel) for channel in tree.colours.reshape(-1, 4).T], -1)
    return outline.replace(colours=colours), at_heights(light)


def bush(radius=.6, paint="grass_dark", every=1):
    parts = [(radius, 0, 0, paint), (radius * .7, radius * .85, uniform(-.3, .3), paint),
             (radius * .55, -radius * .65, radius * .55, mix(paint, "grass_dry", .3))]
    balls, shingles = zip(*((lump(size * .86, toned(leaf_paint, .8), 9).move(x, 0, z),
                             leaves(size, leaf_paint, 20, .46, .85, every).move(x, 0, z))
                            for size, x, z, leaf_paint in parts))
    return join(cull_buried_triangles(balls), shingles).shade(-.1, radius, .74, 1.12) \
        .with_spherical_normals(0, -radius * .4, 0, .55)


def grass(paint="grass", height=.34, blades=7, every=1):
    """With `every=2`, only every second blade is kept and enlarged, as in `leaves`."""
    triangles = []
    for _ in range(blades):
        angle, away, yaw = uniform(0, 6.3), uniform(.05, .3), uniform(0, 6.3)
        width, lean = uniform(.05, .08) * every ** .5, uniform(.05, .14)
        x, z = cos(angle) * away, sin(angle) * away
        triangles.append([(x - cos(yaw) * width, -.03, z - sin(yaw) * width),
                          (x + cos(yaw) * width, -.03, z + sin(yaw) * width),
                          (x + cos(angle) * lean, height * uniform(.55, 1), z + sin(angle) * lean)])
    return Mesh.of(triangles[::every], paint, GRASS).shade(0, height, .9, 1.28).with_upward_normals()


def flower(paint, every=1):
    petals = [[[(x - .05, y, z), (x + .05, y, z - .02), (x, y + .04, z + .065)],
               [(x - .05, y, z), (x + .05, y, z), (x, y + .04, z - .065)]]
              for x, y, z in ((uniform(-.25, .25), uniform(.2, .32), uniform(-.25, .25)) for _ in range(4))]
    return join(grass("grass_dark", .26, every=every), Mesh.of(np.concatenate(petals), paint,
                                                               GRASS).with_upward_normals())
