"""An arena's files: its model, its map, and pictures for choosing it and for waiting."""
from pathlib import Path

import numpy as np

from figures.clips import baked, motion_of
from figures.dress import Model
from interface.svg import save
from kit.mesh import join
from pictures.moods import DAY
from places.arena import Arena
from places.scenery import Scenery

MAP_SIDE = 100.  # metres that the map shows
MAP_MIDDLE = (0, 8)


def fighter_in(scene, y, x, z, turn, team, name, row, hold, clip, timing, share):
    """Puts somebody into the picture, in the middle of a move."""
    model = Model(name, row, hold)
    motion = motion_of(clip, timing, hold, row["style"], model.poser.size, row.get("is_left_handed", False))
    _, frames = baked(model.poser, motion, timing["forward"])
    mesh, sky = model.posed(*frames[round(share * (len(frames) - 1))])
    scene.add(mesh.put(x, y, z, turn), team, sky, is_figure=True)


def make(folder, points, fighters):
    arena = Arena(Path(points))
    name = Path(points).stem
    scenery = Scenery(arena, dict(houses=join(arena.houses(), arena.gates()),
                                  **{team: join(arena.ships(team)) for team in arena.flags}))
    paths = [scenery.save(folder / f"resources/models/arenas/{name}.glb")]
    scene = scenery.scene()
    pictures = folder / "resources/gui"
    overhead = scene.shoot((MAP_MIDDLE[0], 420, MAP_MIDDLE[1] - .1), (MAP_MIDDLE[0], 0, MAP_MIDDLE[1]),
                           DAY | dict(fog_density=0, fog_height=0, sun_direction=(-.5, .8, -.4)), (1024, 1024),
                           2 * np.degrees(np.arctan(MAP_SIDE / 2 / 420)), near=50)
    paths += [save(overhead, pictures / f"hud/minimap/{name}.png", 1024 / MAP_SIDE * 10),
              save(overhead, pictures / f"loading_screen_battle/loading_screen_map_{name}.png", 200)]
    preview = scene.shoot((30, 24, -62), (-2, 0, 4), DAY, (640, 360), 42, shadow_range=75)
    paths.append(save(preview, pictures / f"village/arena_previews/{name}_screen.png", 200))
    for fighter in fighters:
        fighter_in(scene, arena.land.y(fighter["x"], fighter["z"]), **fighter)
    battle = scene.shoot((-4.4, 6.3, -13.7), (9.6, 1., -11.9), DAY, (1920, 1080), 46.5, shadow_range=45)
    paths.append(save(battle, pictures / f"loading_screen_battle/loading_screen_background_{name}.jpg"))
    return paths
