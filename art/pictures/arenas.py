"""Writes the files of an arena: its model, its map, and pictures for selecting it and for loading."""
import numpy as np
from PIL import Image, ImageDraw, ImageFilter

from figures.characters import Model
from figures.clips import create_motion, pose_at_fraction
from interface.icons import icon
from interface.svg import render_all, save
from interface.title import shade
from kit.colours import override_palette
from kit.mesh import join
from pictures.fight_scenes import FIGHTS
from pictures.lighting import DAY, DUSK, NIGHT, WINTER
from places import lightmaps
from places.arena import Arena
from places.props import rune_stone
from places.regions import REGIONS
from places.scenery import TEAMS_SHOWN, Scenery

MAP_SIDE = 100.  # the side of the square maps, in metres
ROUND_MAP = 116.  # the diameter of the round map, in metres: all ships and the corners of the field lie inside
MAP_MIDDLE = (0, 8)
MAP_LIGHT = DAY | dict(fog_density=0, fog_height=0, sun_direction=(-.5, .8, -.4))


def add_fighter(scene, x, y, z, yaw, team, name, row, hold, clip, timing, fraction):
    """Adds a character to the picture in the middle of a motion."""
    model = Model(name, row, hold)
    motion = create_motion(clip, timing, hold, row["style"], model.poser.size, row.get("is_left_handed", False))
    mesh, ao = model.pose(*pose_at_fraction(model.poser, motion, fraction, timing["forward"]))
    scene.add(mesh.put(x, y, z, yaw), team, ao, is_figure=True)


LIGHTING = dict(lindisfarne=DUSK, trollheim=WINTER, nemeton=NIGHT, breendalen=DAY, paris=DAY)


def create_scenery(name):
    arena = Arena(name)
    circles = [arena.put(rune_stone().scale(.34), x + 5.8 * np.sin(angle), z + 5.8 * np.cos(angle),
                         np.degrees(angle) + 180)
               for x, z in arena.layout.get("ControlPoints", ()) for angle in np.arange(9) * 2 * np.pi / 9]
    return arena, Scenery(arena, dict(things=join(arena.houses(), arena.gates(), arena.hearths(), circles),
                                      **{team: join(arena.ships(team)) for team in TEAMS_SHOWN}))


def make(folder, name, fighters):
    with override_palette(REGIONS[name].palette):
        arena, scenery = create_scenery(name)
        scene, pictures = scenery.scene(), folder / "resources/gui"
        paths = [scenery.save(folder / f"resources/models/arenas/{name}.glb"), *lightmaps.make(folder, name, arena)]
        if name == "breendalen":
            paths.append(save(_any_arena(_preview(scene, name, arena.land.y)),
                              pictures / "village/arena_previews/random_screen.png", 200))
        paths += _maps(pictures, name, scenery.scene(has_teams=False))
        paths += _pictures(pictures, name, arena, scene, fighters)
        if name == "breendalen":
            first_battle = scene.render((11.2, 3.4, -19.5), (21.5, 1., -9.5), DUSK, (1920, 1080), 46, 1.5, 45)
            # The game looks for this old file name, whatever the size of the picture.
            paths.append(save(first_battle, pictures / "battle_loading_screen_2048x2048.jpg"))
        return paths


# The sights that are unique to an arena: the positions of the camera and its target, as x, z and the height above the
# ground, in model space.
SIGHTS = dict(
    breendalen=((-9, -15, 1.7), (-22, -19, 2.2)),
    lindisfarne=((0, 20, 4.5), (0, -8, 2)),
    trollheim=((0, -24, 14), (0, 20, 2)),
    nemeton=((-5, -16.5, 4.6), (.6, 3, 3.4)),
    paris=((-9.5, -17.6, 4.2), (2, 8, 3.4)))


def _render(scene, name, ground_height, eye, target, size, angle, sharpness=2):
    """Renders a view with shadows up to 45 metres from its target."""
    eye, target = ((x, ground_height(x, z) + height, z) for x, z, height in (eye, target))
    return scene.render(eye, target, LIGHTING[name], size, angle, sharpness, 45)


def _preview(scene, name, ground_height):
    return _render(scene, name, ground_height, *SIGHTS[name], (640, 360), 51)


def _maps(folder, name, scene):
    """Renders the maps. They show no ships, since these may burn and the game marks them on the map, and no banners,
    since either team sees itself in blue. In the pictures of the minimap, a unit is ten metres, because the
    game enlarges them ten times."""
    width = round(1024 * ROUND_MAP / MAP_SIDE)
    # Not exactly from above: looking straight down, the camera would have no upward direction.
    wide_map = scene.render((MAP_MIDDLE[0], 420, MAP_MIDDLE[1] - .1), (MAP_MIDDLE[0], 0, MAP_MIDDLE[1]),
                            MAP_LIGHT | dict(snow=LIGHTING[name]["snow"]),
                            (width, width), 2 * np.degrees(np.arctan(ROUND_MAP / 2 / 420)), 1.5, near=50)
    edge = (width - 1024) // 2
    square = wide_map.crop((edge, edge, edge + 1024, edge + 1024))
    return [save(square, folder / f"hud/minimap/{name}.png", pixels_per_unit=1024 / MAP_SIDE * 10),
            save(_cut_out_circle(wide_map), folder / f"hud/minimap/{name}_round.png",
                 pixels_per_unit=512 / ROUND_MAP * 10),
            save(square.resize((640, 640)), folder / f"loading_screen_battle/loading_screen_map_{name}.png", 200)]


def _lowest_ground(ground_height, x, z):
    """Returns the lowest height below a character's feet. On a slope, a foot in the ground looks better than one in the
    air."""
    return min(ground_height(x + east, z + north) for east, north in ((0, 0), (.16, 0), (-.16, 0), (0, .16), (0, -.16)))


def _pictures(folder, name, arena, scene, fighters):
    """Renders a view for selecting the arena, and a fight for the loading screen. The fighters stay in the scene: the
    picture of the first battle shows them, too."""
    ground_height, fight = arena.land.y, FIGHTS[name]
    preview = _preview(scene, name, ground_height)
    for fighter in fighters:
        add_fighter(scene, y=_lowest_ground(ground_height, fighter["x"], fighter["z"]), **fighter)
    battle = _render(scene, name, ground_height, fight.eye, fight.target, (1920, 1080), fight.angle, 1.5)
    return [save(preview, folder / f"village/arena_previews/{name}_screen.png", 200),
            save(battle, folder / f"loading_screen_battle/loading_screen_background_{name}.jpg")]


def _cut_out_circle(picture):
    """Cuts out the circle for the minimap next to the player's controls."""
    circle = Image.new("L", picture.size)
    ImageDraw.Draw(circle).ellipse((2, 2, picture.width - 3, picture.height - 3), fill=255)
    picture = picture.convert("RGB")
    picture.putalpha(circle)
    return picture.resize((512, 512), Image.LANCZOS)


def _any_arena(picture):
    """Creates the picture for "any arena"."""
    sign, = render_all([(shade(640, 360) + icon("question", 320, 180, 190, 6), 640, 360)])
    return Image.alpha_composite(picture.filter(ImageFilter.GaussianBlur(5)).convert("RGBA"), sign)
