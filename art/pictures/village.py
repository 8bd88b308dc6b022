"""Writes the models of the village and its buildings, and renders pictures of them."""
import numpy as np
from PIL import Image

from figures.character_motions import relaxed_pose
from figures.characters import Model as Figure
from figures.fighter import CROWD_DETAIL
from figures.heroes import CAST
from figures.villagers import VILLAGERS
from interface.svg import render_all, save
from interface.title import emblem, shade, title
from kit import rng
from kit.gltf import Model
from kit.mesh import rotation
from kit.occlusion import ambient_occlusion
from kit.opengl import look_at, perspective
from kit.visibility import visible_triangles
from pictures.lighting import DUSK, NIGHT, STUDIO
from pictures.renderer import Scene, portrait
from places import lightmaps, village_scene
from places.buildings import AFLOAT, LEVELS, LOOSE_PARTS, building, complete_building, hall_wings, look_of, ship_of
from places.object_models import ObjectModel
from places.rooms import ROOMS
from places.scenery import Scenery
from places.village import Village

# Name, position of the camera, target, lighting, field of view. The names contain an old size; see SCREEN.
SHOTS = (("village_loading_screen_2048x2048", (16, 17, -46), (0, 4.5, 6), DUSK, 44),
         ("authorization_screen_2048x2048", (23, 4.2, -47), (1, 11.5, 6), NIGHT | dict(snow=1., fog_density=.0035), 52))
SHOWN_LEVEL = 6
SCREEN = 2560, 1440  # a large display
# The people in these pictures: x, z and direction.
PEOPLE = dict(smith=(-15.5, 3.2, 190), shipman=(-4.2, -8.2, 150), hevding=(1.8, 1.2, 200), skald=(3.2, .4, 250),
              shaman=(29, 9.5, 215), swordsman=(-2.2, -4.2, 120), brynhildr=(-.6, -5., 290), axefighter=(8., -6.8, 200),
              spearman=(12.5, 3.4, 20), witch=(15.4, 3.6, 340), peasant=(21, -3.6, 200), rurik=(7., 1.8, 120))


def make(folder):
    village = Village()
    views = village_scene.views(village) + [(perspective(angle, 16 / 9) @ look_at(eye, target), (1920, 1080))
                                            for _, eye, target, _, angle in SHOTS]
    scenery = Scenery(village, dict(Team1=village.buildings(SHOWN_LEVEL)), views)
    scene = scenery.scene()
    for name, (position, yaw) in village.points.items():
        for *fire, reach in building(name, SHOWN_LEVEL).fires:
            scene.add_fire(*(rotation("y", yaw) @ fire + position), reach)
    paths = [scenery.save(folder / "resources/models/village/village.glb"), *village_scene.make(folder, village),
             *lightmaps.make(folder, "player_village", village, village.buildings(SHOWN_LEVEL))]
    for name, (x, z, yaw) in PEOPLE.items():
        row = (CAST | VILLAGERS)[name]
        figure = Figure(name, row, row["style"], CROWD_DETAIL)
        mesh, ao = figure.pose(*figure.poser.solve(relaxed_pose(row["style"])))
        scene.add(mesh.put(x, village.land.y(x, z), z, yaw), "own", ao, is_figure=True)
    for name, eye, target, lighting, angle in SHOTS:
        picture = scene.render(eye, target, lighting, SCREEN, angle, shadow_range=70)
        if name.startswith("authorization"):
            shading, = render_all([(shade(1280, 720), 1280, 720)], 2)  # darkens the picture behind the game's name
            picture = Image.alpha_composite(picture.convert("RGBA"), shading)
        paths.append(save(picture, folder / f"resources/gui/{name}.jpg"))
    return paths


def make_name(folder):
    """The game's name is a separate picture: each display shows all of it, but only the part of the background that
    fits."""
    name, = render_all([(emblem(380, 120, 190) + title("RIMEHOLD", 380, 196, 112), 760, 340)], 1.5)
    return [save(name, folder / "resources/gui/name_of_the_game.png")]


# The positions of signs, as fractions of their buildings' heights. Higher signs would be hidden by the chat or the
# news, cover another building's sign, or be in front of the great hall. Negative: below the building.
LOW_SIGNS = dict(shrine=.5, smithy=.8, videzevud=-.33, clan_hall=.75)
# The maximum heights of signs in metres. The clan hall's sign would cover a higher sign of the smithy.
HIGHEST_SIGNS = dict(smithy=5.2)
# How far signs are moved to the side. Otherwise the hammer that is next to the shipyard's sign during an upgrade would
# be off the screen.
SHIFTED_SIGNS = dict(shipyard=-2.)


def make_building(folder, name, look):
    """Writes the building's model. Look 0 is the building site."""
    rng.seed(name)
    exterior, model = building(name, look), ObjectModel()
    loose_part = LOOSE_PARTS.get(name) if look else None  # its name, and the function that creates it
    part = loose_part and loose_part[1](look)
    # Ships are also visible from their piers.
    is_seen = np.full(len(exterior.mesh), True) if name in AFLOAT else \
        visible_triangles(exterior.mesh, village_scene.views_of(name, exterior.mesh))
    root = model.part(name, exterior.mesh.select(is_seen), beside=[part, exterior.mesh.select(~is_seen)])
    if loose_part:
        model.part(loose_part[0], part, root, beside=[exterior.mesh])
    top = max(mesh.points[..., 1].max() for mesh in (exterior.mesh, part) if mesh)
    sign = min(top * LOW_SIGNS[name] if name in LOW_SIGNS else top + .6, HIGHEST_SIGNS.get(name, 8.2))
    # The game shows the sign at the point "bubble".
    points = dict(bubble=(SHIFTED_SIGNS.get(name, 0), sign, 0), effect=(0, top * .3, 0))
    if name == "drakkar" and look:
        x, y, z = ship_of(look).head_position()
        points |= dict(bubble=(0, 5, 0), head=(x, y, z), head_bubble=(x, y + 1.6, z))
    for point, position in (points | {f"smoke_{i}": position for i, position in enumerate(exterior.smokes)}).items():
        model.part(point, parent=root, at=position)
    for i, (x, y, z, reach) in enumerate(exterior.fires):
        model.node(f"light_fire_{i}", root, at=(x, y, z), reach=reach)
    path = folder / f"resources/models/village/{name}_gen_{look:02}.glb"
    model.save(path)
    return [path]


def make_wings(folder, level):
    """The wings of the great hall, as far as they are visible next to it."""
    rng.seed("great_hall")
    hall, wings, model = building("great_hall", 1).mesh, hall_wings(level), ObjectModel()
    model.part("wings", wings.select(visible_triangles(wings, village_scene.views_of("great_hall", wings))),
               beside=[hall])
    path = folder / f"resources/models/village/great_hall_wings_{level:02}.glb"
    model.save(path)
    return [path]


def draw_building(folder, name, look):
    """Renders the building for its upgrade screen. Levels with the same look share a picture."""
    rng.seed(name)
    mesh = complete_building(name, look)
    scene = Scene(24).add(mesh, "own")
    scene.add_fire(-.5, 1.9, -1.4, 6)
    # The last numbers: the camera's yaw and pitch in degrees, and the width of the outline.
    picture = portrait(scene, mesh.points, STUDIO, (420, 360), -44 if name in AFLOAT and look else -32, 20, 2.5)
    paths = [f"building_upgrade_images/{name}_image_gen_{level:02}" for level in (0, *LEVELS)
             if look_of(name, level) == look]
    if name == "drakkar" and look:
        paths.append(f"drakkar_images/drakkar_gen_{look:02}")  # for the shipyard
    return [save(picture, folder / f"resources/gui/village/{path}.png", 200) for path in paths]


def make_room(folder, name):
    """Writes a building's room, with its lights and the positions of people."""
    rng.seed(name)
    room = ROOMS[name]()
    still = room.mesh.replace(surface=np.maximum(room.mesh.surface, 0))  # there is no wind indoors
    model = Model()
    root = model.node(name + "_interior", mesh=still, ao=ambient_occlusion(still))
    for i, (x, y, z, reach, strength) in enumerate(room.fires):
        model.node(f"light_fire_{i}", root, at=(x, y, z), reach=reach, strength=strength)
    for slot, (x, z, yaw) in room.slots.items():
        model.node("slot_" + slot, root, at=(x, 0, z), rotation=rotation("y", yaw))
    for part, mesh in room.loose.items():
        model.node(part, root, mesh, ao=ambient_occlusion(mesh, [room.mesh]))
    path = folder / f"resources/models/village/{name}_interior.glb"
    model.save(path)
    return [path]
