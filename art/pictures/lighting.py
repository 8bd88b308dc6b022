"""Defines the lighting at several times of day: the colours of the sun, the sky and the air. `fire` is the brightness
of fires; the other values are uniforms of content/shaders/light.glsl."""
import numpy as np


def _light(digits, factor=1.):
    return np.array([int(digits[i:i + 2], 16) / 255 for i in (0, 2, 4)]) ** 2.2 * factor


DAY = dict(sun_direction=(-.55, .62, .45), sun=_light("FFE6C0", 2.55), sky_top=_light("4E93C4"),
           sky_horizon=_light("CFE3E2", 1.05), glow=_light("FFD79A", .55), light_above=_light("B4CDE0", 1.35),
           light_below=_light("C4AC8C", .8), fog_colour=_light("B4D0DA", .95), fog_density=.0026, fog_height=.05,
           exposure=1., saturation=1.04, night=0., snow=0., fire=.6)
MORNING = DAY | dict(sun_direction=(-.78, .55, -.3))  # for the players' village
DUSK = DAY | dict(sun_direction=(-.72, .26, -.62), sun=_light("FFAE70", 3.2), sky_top=_light("5468B0"),
                  sky_horizon=_light("F3AE9A", 1.05), glow=_light("FF9A4E", 1.2), light_above=_light("8E9BD0", .85),
                  light_below=_light("A86A5E", .42), fog_colour=_light("C998A4", .8), fog_density=.0042, fog_height=.12,
                  exposure=1.02, fire=1.3)
NIGHT = DAY | dict(sun_direction=(.5, .62, -.45), sun=_light("9CC4FF", .95), sky_top=_light("0C1D3A", .9),
                   sky_horizon=_light("2F5573", .9), glow=_light("5F8FC0", .25), light_above=_light("4B74B0", .62),
                   light_below=_light("3A3A5E", .35), fog_colour=_light("26435F", .9), fog_density=.0065, fog_height=.2,
                   exposure=1.35, saturation=1.08, night=1., fire=1.9)
WINTER = DAY | dict(sun_direction=(-.6, .38, -.5), sun=_light("FFD9B8", 2.3), sky_top=_light("5E93C2"),
                    sky_horizon=_light("E9DDE4"), glow=_light("FFC79A", .5), light_above=_light("A8C4EA", 1.1),
                    light_below=_light("9FA6C4", .55), fog_colour=_light("C4D3E6", .95), fog_density=.004,
                    fog_height=.1, exposure=.92, snow=1., fire=1.3)
INDOORS = NIGHT | dict(sun_direction=(.35, .8, .55), sun=_light("BFD4FF", .55), light_above=_light("7F8FC0", .7),
                       light_below=_light("8A6A5A", .4), fog_density=0., fog_height=0., exposure=1.3, fire=1.15,
                       sky_top=_light("0E1620"), sky_horizon=_light("0E1620"), glow=_light("000000"), night=0.)
# For single objects on a transparent background.
STUDIO = DAY | dict(sun_direction=(-.5, .7, .7), light_above=DAY["light_above"] * 1.15, fog_density=0., fog_height=0.,
                    exposure=.74)
