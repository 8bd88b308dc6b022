"""Trees, bushes and grass. They move in the wind: leaves by their whole strength, grass by a part of it. See how the
game places things, in src/engine/render/gl/ScenePainter.cpp."""
from math import cos, pi, sin

import numpy as np

from kit.chance import between, one_of
from kit.colours import colour, mix, toned
from kit.mesh import Mesh, join
from kit.shapes import lathe, outwards, rock, tube
from places.props import lump


GRASS = -.4


def swaying(mesh, share):
    """Each closed part as a whole, or it would tear. `share`: above .5."""
    return mesh.but(surface=np.full(len(mesh), -share))


def pine(*shape, **fields):
    return join(pine_parts(*shape, **fields))


def pine_parts(height=6., radius=1.5, points=8, tiers=4):
    """The trunk, and star-shaped skirts with hanging tips."""
    green, skirts = mix("pine", "pine_light", between(0, .7)), []
    for tier in range(tiers):
        share = tier / tiers
        y, rise = height * (.16 + .7 * share), height * (.38 - .1 * share)
        wide = radius * (1 - share * .78) * between(.94, 1.06)
        corner = np.arange(points * 2)
        angle = -(corner / 2 + between(0, 1)) * 2 * pi / points
        is_tip = corner % 2 == 0
        reach, hang = np.where(is_tip, 1.08, .78) * wide, np.where(is_tip, -.16, .06) * wide
        rim = np.stack([np.cos(angle) * reach, y + hang, np.sin(angle) * reach], 1)
        inner = np.stack([np.cos(angle) * wide * .3, np.full(points * 2, y + rise * .12), np.sin(angle) * wide * .3], 1)
        top = np.array([between(-.06, .06), y + rise, between(-.06, .06)])
        triangles = []
        for i in corner:
            j = (i + 1) % len(corner)
            triangles += [[rim[i], rim[j], top], [inner[i], inner[j], rim[j]], [inner[i], rim[j], rim[i]]]
        skirt = outwards(Mesh.of(triangles, toned(green, .82 + .3 * share)).vary(.05))
        skirts.append(swaying(skirt.shade(y - .2 * wide, y + rise, .8, 1.16), .52 + .48 * share))
    trunk, leans = lathe([(.2, 0), (.13, height * .4)], 5, "wood_dark"), (between(-2, 2), between(-2, 2))
    return [part.turn("x", leans[0]).turn("z", leans[1]) for part in (trunk, join(skirts))]


# Place, as shares of the height in y; radius; how much taller than wide.
CROWN = ((0, .70, 0, 1.05, 1.45), (.55, .60, .3, .72, 1), (-.55, .63, -.25, .75, 1), (.1, .55, -.65, .66, 1),
         (-.2, .56, .65, .66, 1), (.15, .92, 0, .55, 1.2), (-.3, .82, .2, .6, 1.1), (.4, .79, -.2, .6, 1.1))


def birch(*shape):
    return join(birch_parts(*shape))


def birch_parts(height=5.5):
    """The trunk, and the crown, in autumn and lit as one ball."""
    leaves = colour(one_of(("birch", "E3A636", "D6B73F", "DE8F33")))
    lean, size = between(-.25, .25), height / 5.5
    trunk = tube([(0, -.2, 0), (lean * .4, height * .3, .06), (lean, height * .62, 0), (lean * 1.1, height * .8, 0)],
                 [.17, .12, .09, .03], 6, "bark")
    trunk = trunk.paint(between(0, 1, len(trunk)) < .16, "4A4540")
    crown = join([swaying(rock(radius * 2 * size, radius * tall * size, radius * 2 * size, 14,
                               toned(leaves, between(.95, 1.05)), leaves, flat=1), y)
                  .move(lean + x * size, y * height, z * size) for x, y, z, radius, tall in CROWN])
    return [trunk, crown.shade(height * .45, height, .72, 1.16).lit_as_ball(lean, height * .62, 0, .62)]


def bush(radius=.6, paint="grass_dark"):
    return join(lump(radius, paint, 14), lump(radius * .7, paint, 12).move(radius * .9, 0, between(-.3, .3)),
                lump(radius * .55, mix(paint, "grass_dry", .3), 12).move(-radius * .6, 0, radius * .6)) \
        .lit_as_ball(0, -radius * .4, 0, .5)


def grass(paint="grass", height=.34, blades=7):
    triangles = []
    for _ in range(blades):
        angle, away, turned = between(0, 6.3), between(.05, .3), between(0, 6.3)
        width, lean = between(.05, .08), between(.05, .14)
        x, z = cos(angle) * away, sin(angle) * away
        triangles.append([(x - cos(turned) * width, -.03, z - sin(turned) * width),
                          (x + cos(turned) * width, -.03, z + sin(turned) * width),
                          (x + cos(angle) * lean, height * between(.55, 1), z + sin(angle) * lean)])
    return Mesh.of(triangles, paint, GRASS).shade(0, height, .9, 1.28).lit_from_above()


def flower(paint):
    petals = [[[(x - .07, y, z), (x + .07, y, z - .02), (x, y + .05, z + .1)],
               [(x - .07, y, z), (x + .07, y, z), (x, y + .05, z - .1)]]
              for x, y, z in ((between(-.25, .25), between(.2, .32), between(-.25, .25)) for _ in range(4))]
    return join(grass("grass_dark", .26), Mesh.of(np.concatenate(petals), paint, GRASS).lit_from_above())
