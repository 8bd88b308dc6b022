"""The files of an arena: its model, its map, and pictures for selecting it and for loading."""
import numpy as np
from PIL import Image, ImageDraw, ImageFilter

from figures.clips import moment, motion_of
from figures.dress import Model
from interface.icons import icon
from interface.svg import draw_all, save
from interface.title import shade
from kit.colours import repainted
from kit.mesh import join
from pictures.battle import FIGHTS
from pictures.moods import DAY, DUSK, NIGHT, WINTER
from places import lightmaps
from places.arena import Arena
from places.props import rune_stone
from places.regions import REGIONS
from places.scenery import TEAMS_SHOWN, Scenery

MAP_SIDE = 100.  # how many metres the map shows
ROUND_MAP = 116.  # the diameter of the minimap, which contains all ships and the corners of the field
MAP_MIDDLE = (0, 8)
MAP_LIGHT = DAY | dict(fog_density=0, fog_height=0, sun_direction=(-.5, .8, -.4))


def fighter_in(scene, x, y, z, turn, team, name, row, hold, clip, timing, share):
    """Adds a character to the picture in the middle of a motion."""
    model = Model(name, row, hold)
    motion = motion_of(clip, timing, hold, row["style"], model.poser.size, row.get("is_left_handed", False))
    mesh, sky = model.posed(*moment(model.poser, motion, share, timing["forward"]))
    scene.add(mesh.put(x, y, z, turn), team, sky, is_figure=True)


TIMES = dict(lindisfarne=DUSK, trollheim=WINTER, nemeton=NIGHT, breendalen=DAY, paris=DAY)


def scenery_of(name):
    arena = Arena(name)
    circles = [arena.put(rune_stone().scale(.34), x + 5.8 * np.sin(turn), z + 5.8 * np.cos(turn),
                         np.degrees(turn) + 180)
               for x, z in arena.layout.get("ControlPoints", ()) for turn in np.arange(9) * 2 * np.pi / 9]
    return arena, Scenery(arena, dict(things=join(arena.houses(), arena.gates(), arena.hearths(), circles),
                                      **{team: join(arena.ships(team)) for team in TEAMS_SHOWN}))


def make(folder, name, fighters):
    with repainted(REGIONS[name].paints):
        arena, scenery = scenery_of(name)
        scene, pictures = scenery.scene(), folder / "resources/gui"
        paths = [scenery.save(folder / f"resources/models/arenas/{name}.glb"), *lightmaps.make(folder, name, arena)]
        if name == "breendalen":
            paths.append(save(_unknown(_preview(scene, name, arena.land.y)),
                              pictures / "village/arena_previews/random_screen.png", 200))
        paths += _maps(pictures, name, scenery.scene(has_teams=False))
        paths += _pictures(pictures, name, arena, scene, fighters)
        if name == "breendalen":
            first_battle = scene.shoot((11.2, 3.4, -19.5), (21.5, 1., -9.5), DUSK, (1920, 1080), 46, 1.5, 45)
            paths.append(save(first_battle, pictures / "battle_loading_screen_2048x2048.jpg"))
        return paths


# The sights that are unique to an arena: the position of the camera and its target, in model space. Heights are above
# the ground.
SIGHTS = dict(
    breendalen=((-9, -15, 1.7), (-22, -19, 2.2)),
    lindisfarne=((0, 20, 4.5), (0, -8, 2)),
    trollheim=((0, -24, 14), (0, 20, 2)),
    nemeton=((-5, -16.5, 4.6), (.6, 3, 3.4)),
    paris=((-9.5, -17.6, 4.2), (2, 8, 3.4)))


def _shot(scene, name, ground, eye, target, size, angle, sharpness=2):
    eye, target = ((x, ground(x, z) + up, z) for x, z, up in (eye, target))
    return scene.shoot(eye, target, TIMES[name], size, angle, sharpness, 45)


def _preview(scene, name, ground):
    return _shot(scene, name, ground, *SIGHTS[name], (640, 360), 51)


def _maps(folder, name, scene):
    """Maps show no ships, which have marks and may burn, and no banners, since either team sees itself in blue."""
    width = round(1024 * ROUND_MAP / MAP_SIDE)
    whole = scene.shoot((MAP_MIDDLE[0], 420, MAP_MIDDLE[1] - .1), (MAP_MIDDLE[0], 0, MAP_MIDDLE[1]),
                        MAP_LIGHT | dict(snow=TIMES[name]["snow"]),
                        (width, width), 2 * np.degrees(np.arctan(ROUND_MAP / 2 / 420)), 1.5, near=50)
    edge = (width - 1024) // 2
    square = whole.crop((edge, edge, edge + 1024, edge + 1024))
    return [save(square, folder / f"hud/minimap/{name}.png", 1024 / MAP_SIDE * 10),
            save(_round(whole), folder / f"hud/minimap/{name}_round.png", 512 / ROUND_MAP * 10),
            save(square.resize((640, 640)), folder / f"loading_screen_battle/loading_screen_map_{name}.png", 200)]


def _footing(ground, x, z):
    """On a slope, the lowest height below the feet: a foot in the ground looks better than one in the air."""
    return min(ground(x + east, z + north) for east, north in ((0, 0), (.16, 0), (-.16, 0), (0, .16), (0, -.16)))


def _pictures(folder, name, arena, scene, fighters):
    """A view for selecting the arena, and a fight for the loading screen."""
    ground, fight = arena.land.y, FIGHTS[name]
    preview = _preview(scene, name, ground)
    for fighter in fighters:
        fighter_in(scene, y=_footing(ground, fighter["x"], fighter["z"]), **fighter)
    battle = _shot(scene, name, ground, fight.eye, fight.target, (1920, 1080), fight.angle, 1.5)
    return [save(preview, folder / f"village/arena_previews/{name}_screen.png", 200),
            save(battle, folder / f"loading_screen_battle/loading_screen_background_{name}.jpg")]


def _round(picture):
    """Cuts out the circle for the minimap next to the player's controls."""
    hole = Image.new("L", picture.size)
    ImageDraw.Draw(hole).ellipse((2, 2, picture.width - 3, picture.height - 3), fill=255)
    picture = picture.convert("RGB")
    picture.putalpha(hole)
    return picture.resize((512, 512), Image.LANCZOS)


def _unknown(picture):
    """The picture for "any arena"."""
    sign, = draw_all([(shade(640, 360) + icon("question", 320, 180, 190, 6), 640, 360)])
    return Image.alpha_composite(picture.filter(ImageFilter.GaussianBlur(5)).convert("RGBA"), sign)
