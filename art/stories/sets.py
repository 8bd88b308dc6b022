"""Creates the sets of the stories from places of the game, and defines their light."""
import dataclasses
import functools

import numpy as np

from kit import rng
from kit.colours import override_palette
from kit.mesh import join
from places.arena import Arena, layout_file
from places.buildings import AFLOAT, complete_building
from places.regions import REGIONS
from places.rooms import ROOMS
from places.village import Village
from stories.ink import SOFT, THING, Things

GROUND = "breendalen"  # the arena whose ground the stories use
LAYOUT = layout_file(GROUND)  # make.py creates the stories again if this layout changes

# ---- Light. Colours are red, green and blue; lights can be brighter than 1. `to_sun` is the direction to the sun or
# moon, `disc` its colour in the sky, and `sky_low` the colour of the sky at the bottom. `air` is the colour of haze,
# which thickens over a distance of `far` metres. `stars` and `aurora` are on if they are above 0.

DAY = dict(to_sun=(-.55, .62, -.65), sun=(1.10, 1.04, .92), shade=(.34, .36, .54), air=(.76, .88, .93), far=160.,
           fire=(1.3, .85, .45),
           sea=(.16, .45, .55), foam=(.95, .98, .95), sky_low=(.84, .94, .95), sky_high=(.28, .56, .80),
           disc=(1., 1., .90),
           disc_size=.07, ink=(.05, .05, .09), stars=0., aurora=0.)
DUSK = DAY | dict(to_sun=(-.72, .26, -.50), sun=(1.14, .90, .66), shade=(.32, .25, .46), air=(.93, .60, .48), far=90.,
                  sea=(.22, .28, .48), foam=(.99, .86, .72), sky_low=(.99, .70, .46), sky_high=(.38, .28, .54),
                  disc=(1., .94, .72),
                  disc_size=.10)
DAWN = DUSK | dict(to_sun=(.62, .22, -.75), sun=(1.10, .96, .82), shade=(.34, .34, .56), air=(.90, .76, .74),
                   sea=(.28, .42, .58),
                   sky_low=(1., .86, .64), sky_high=(.42, .52, .76))
NIGHT = DAY | dict(to_sun=(.50, .55, -.60), sun=(.50, .62, .92), shade=(.13, .16, .32), air=(.12, .20, .36), far=80.,
                   fire=(1.35, .80, .40),
                   sea=(.07, .15, .30), foam=(.40, .58, .80), sky_low=(.15, .27, .44), sky_high=(.04, .07, .18),
                   disc=(.90, .95, 1.),
                   disc_size=.05, ink=(.02, .02, .06), stars=1.)
SNOW = DAY | dict(to_sun=(-.6, .40, -.55), sun=(1.04, 1.02, 1.04), shade=(.44, .52, .76), air=(.80, .87, .94), far=110.,
                  sea=(.20, .38, .52),
                  sky_low=(.92, .92, .94), sky_high=(.50, .66, .84))
SNOWY_NIGHT = NIGHT | dict(aurora=1., sun=(.40, .52, .80), shade=(.17, .23, .44), sky_low=(.12, .36, .44),
                           sky_high=(.05, .08, .22))
INDOORS = NIGHT | dict(to_sun=(.35, .8, .55), sun=(.74, .68, .74), shade=(.36, .29, .38), fire=(1.30, .98, .66),
                       air=(.1, .1, .15), far=400.)


@dataclasses.dataclass
class Set:
    """`ground` returns the height of the ground at x and z. `sea` is optional."""
    things: Things
    sea: object
    ground: object


def snowed(mesh):
    """Paints faces white that point upwards."""
    weight = np.clip((mesh.normals[..., 1:2] - .45) / .2, 0, 1)
    colours = mesh.colours.copy()
    colours[..., :3] = colours[..., :3] * (1 - weight) + np.array([.90, .94, .98]) * weight
    return mesh.replace(colours=colours)


def _outdoors(landscape, things, is_winter):
    def dressed(mesh):
        return snowed(mesh) if is_winter else mesh
    parts = [(dressed(landscape.ground), SOFT), (landscape.mountains, SOFT),
             *((dressed(tree), SOFT) for tree in landscape.woods),
             *((dressed(mesh), THING) for mesh in (landscape.things, *things))]
    if not is_winter:
        parts.append((landscape.grass, SOFT))
    sea, depths = landscape.sea()
    colours = sea.colours.copy()
    colours[..., 0] = np.reshape(depths, colours.shape[:2])  # the red channel of the sea is its depth
    return Set(Things(parts), Things([(sea.replace(colours=colours), SOFT)]), landscape.land.y)


@functools.cache
def village(level=4, is_winter=False, is_lived_in=True):
    """The village without its ships."""
    landscape = Village()
    return _outdoors(landscape, [complete_building(name, level, is_lived_in).put(*position, yaw)
                                 for name, (position, yaw) in landscape.points.items() if name not in AFLOAT],
                     is_winter)


@functools.cache
def arena(region, is_winter=False, has_fires=True):
    with override_palette(REGIONS[region].palette):
        landscape = Arena(region, GROUND)
        covers, walls = [cover for _, cover, _ in landscape.covers], [wall for wall, _ in landscape.walls]
        return _outdoors(landscape, [join(landscape.houses(), landscape.gates(),
                                          landscape.hearths() if has_fires else []),
                                     join(walls), *covers], is_winter)


@functools.cache
def room(name):
    """A room with an open front."""
    rng.seed(name)
    return Set(Things([(ROOMS[name]().mesh, THING)]), None, lambda x, z: 0.)


