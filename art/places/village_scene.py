"""Writes the game's files of the players' village: its scene, and a template for each building from outside. The scene
contains what designers would place by hand: see the classes in src/client/presentation/village. The files use the
game's space, where x points to the right. In the models' space, x points to the left."""
import re
from itertools import product
from pathlib import Path

import numpy as np

from kit.json_files import write_json
from kit.mesh import rotation
from kit.opengl import look_at, orthographic, perspective
from pictures.lighting import MORNING
from places import interiors
from places.buildings import AFLOAT, LEVELS, LOOSE_PARTS, building, look_of
from places.scaffold import DECKS, SCAFFOLDS
from places.views import FLASH
from places.village import BUILDING_SITES, PEOPLE, TORCHES, WATERFALL
from sounds.names import sound

SCENE = "player_village_optimized"
MODELS, CLIPS = "models/village", "res:animation/village"
CAMERA = Path(__file__).resolve().parents[2] / "content/resources/templates/cameras/camera_village.json"
MIDDLE = (0, 6)  # the middle of the village, at which players look


# ---- The scene

class VillageScene:
    def __init__(self, village):
        self.village = village

    def on_ground(self, x, z, above=0.):
        """Converts a position from the models' space to the game's space, on the ground."""
        return [round(-float(x), 3), round(self.village.land.y(x, z) + above, 3), round(float(z), 3)]

    def objects(self):
        return [self.settings(), self.light(), dict(name="wind", rotation=[0, 65, 0],
                                                    components=[dict(type="WindZone")]),
                dict(name="village_center", position=[-MIDDLE[0], 0, MIDDLE[1]]), self.land(), self.torches(),
                self.people(), birds(), boats()]

    def settings(self):
        return dict(name="VillageSettings", components=[
            dict(type="VillageSettings", m_mainThemeFadeLenght=2, m_snowDummy="@VillageSettings/snow",
                 m_bindingFinishUpgrade=sound("building_done", "BuildingSoundEffectsLevel"),
                 m_buildingPositions=[dict(m_buildingType=_type(name), m_buildingPosition=f"@land/point_{name}")
                                      for name in BUILDING_SITES],
                 m_embientPositions=[dict(m_soundPosition=f"@VillageSettings/{source}", m_sound=sound(name, level),
                                          m_playInVillageIntro=source != "fire")
                                     for source, (name, level, *_) in AMBIENT_SOUNDS.items()],
                 m_villageLights=[f"@land/light_fire_{i}" for i in range(len(self.village.fires))],
                 m_villageTorches=[f"@torches/torch_{i}" for i in range(len(TORCHES))]),
            dict(type="VillageDecorationEffectController", m_decorationsEffectController=["@birds", "@boats"])],
                    children=[*(dict(name=source, position=self.on_ground(x, z, 1))
                                for source, (_, _, x, z) in AMBIENT_SOUNDS.items()),
                              dict(name="snow", position=[0, 17, -4], components=[SNOW])])

    @staticmethod
    def light():
        return dict(name="Light", children=[dict(name="sunshaft")],
                    components=[dict(type="SceneAtmosphere", Atmosphere="res:atmospheres/village")])

    def land(self):
        shapes = dict(terrain="Terrain", hills="Terrain", location="Location", edge="Controller")
        ground = dict(type="Terrain", TreeBillboardDistance=120, DetailDistance=75)
        return dict(name="land", template=f"{MODELS}/village", children=[
            dict(name="colliders",
                 children=[dict(name=name, layer=layer, components=[ground] if name == "terrain" else [])
                           for name, layer in shapes.items()]), dict(name="water", components=[dict(type="Water")]),
            dict(name="spray", position=self.on_ground(*WATERFALL, .4), components=[SPRAY]), self.fall()])

    def fall(self):
        """The waterfall from the top of the cliff to the pool."""
        x, foot = WATERFALL
        ground = self.village.land.profile(x)
        top = ground[np.argmax(ground[:, 1] > ground[:, 1].max() - .3)]  # the edge of the highest terrace
        _, y, z = np.subtract((x, self.village.land.y(x, foot), foot), top)
        return dict(name="fall", position=[-x, round(float(top[1]), 3), round(float(top[2]) - .8, 3)],
                    rotation=[round(float(np.degrees(np.arctan2(z, y))), 2), 0, 0],
                    components=[FALL | dict(StartLifetime=round(float(np.hypot(y, z)) / FALL["StartSpeed"], 2))])

    def torches(self):
        """The torches, which burn brighter for players with a premium account."""
        return dict(name="torches", children=[dict(name=f"torch_{i}", position=self.on_ground(x, z, 2.))
                                              for i, (x, z) in enumerate(TORCHES)])

    def people(self):
        """The people who are there whatever buildings the player owns."""
        return dict(name="people", children=[
            interiors.standing_person(name, self.on_ground(x, z, above), -yaw, clip)
            for name, x, z, above, yaw, clip in PEOPLE])


# Ambient sounds, and the positions of their sources in the models' space.
AMBIENT_SOUNDS = dict(sea=("village_sea", "VillageSeaAmbientLevel", 0, -22),
                      birds=("village_birds", "VillageAmbientLevel", -12, 30),
                      fire=("village_fire", "VillageAmbientLevel", -17, 7))
# The particles of the waterfall, and of the spray where it hits the pool.
FALL = dict(type="ParticleSystem", Rate=24, MaxCount=90, StartSpeed=9, StartSize=2., EndSize=1.2, Radius=1.6, Spread=1,
            Variation=.15, StartColor=[.96, 1, 1, .75], EndColor=[1, 1, 1, .6], Sprite="res:particles/streak")
SPRAY = dict(type="ParticleSystem", Rate=14, MaxCount=60, StartLifetime=2.4, StartSpeed=1.8, StartSize=1.5,
             EndSize=2.8, Radius=2.4, Spread=40, Gravity=.5, Spin=20, StartColor=[.95, .98, 1, .5],
             EndColor=[1, 1, 1, 0], Sprite="res:particles/puff")
# A few snowflakes that the wind carries from the mountains.
SNOW = dict(type="ParticleSystem", Rate=16, MaxCount=240, StartLifetime=12, StartSpeed=-1.1, StartSize=.2, Radius=34,
            Spread=16, Spin=40, Clearance=3, StartColor=[1, 1, 1, .75], EndColor=[1, 1, 1, .6],
            Sprite="res:particles/flake")


def _type(name):
    return "".join(word.capitalize() for word in name.split("_"))


# ---- Birds and ships

def _clip(seconds, wrap="Loop", **curves):
    """`curves` are seconds and values for each field of the object, such as position_X."""
    def curve(field, keys):
        return dict(Path="", Field=field.replace("_", "."),
                    Curve=dict(Keys=[dict(Time=round(float(time), 3), Value=round(float(value), 4)) for time,
                                     value in keys]))
    return dict(type="AnimationClip", Length=seconds, Wrap=wrap, Curves=[curve(*entry) for entry in curves.items()])


def flight_path(seconds, points, wrap="Loop"):
    """Returns a clip with a smooth path through points in the game's space. The object faces forward."""
    points = np.array(points, float)
    if is_loop := wrap == "Loop":
        points = np.concatenate([points[-1:], points, points[:2]])
    else:
        points = np.concatenate([[2 * points[0] - points[1]], points, [2 * points[-1] - points[-2]]])
    steps, path = 8, []
    for a, b, c, d in zip(points, points[1:], points[2:], points[3:]):
        for t in np.arange(steps) / steps:
            path.append(.5 * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t ** 2 +
                              (3 * b - a - 3 * c + d) * t ** 3))
    path = np.array([*path, points[1] if is_loop else points[-2]])
    times = np.r_[0, np.cumsum(np.linalg.norm(np.diff(path, axis=0), axis=1))]
    times *= seconds / times[-1]
    ahead = np.diff(path, axis=0, append=path[1:2] if is_loop else 2 * path[-1:] - path[-2:-1])
    rotations = np.degrees(np.unwrap(np.arctan2(ahead[:, 0], ahead[:, 2])))
    return _clip(seconds, wrap, **{f"position_{axis}": zip(times, path[:, i]) for i, axis in enumerate("XYZ")},
                 rotation_Y=zip(times, rotations))


# Each flock of birds appears from behind a cliff and disappears behind another one.
FLIGHTS = [(16, [(-70, 20, 20), (-30, 14, -6), (0, 11, -14), (35, 15, 0), (75, 24, 30)]),
           (20, [(70, 22, -10), (30, 16, 16), (-5, 19, 30), (-40, 18, 12), (-75, 26, -15)]),
           (15, [(-60, 12, -50), (-20, 8, -26), (14, 7, -20), (40, 13, -30), (70, 18, -60)])]
# The circles of fishing boats.
TRIPS = [(110, [(30, 0, -42), (44, 0, -58), (24, 0, -74), (2, 0, -64), (8, 0, -46)]),
         (140, [(-34, 0, -44), (-20, 0, -62), (-44, 0, -84), (-66, 0, -66), (-56, 0, -46)])]


def birds():
    """Loose flocks of gulls. The wings of each gull are animated separately."""
    def gull(i):
        side = (i + 1) // 2 * (1 if i % 2 else -1)
        return dict(name=f"gull_{i}", template=f"{MODELS}/gull", position=[1.5 * side, .4 * (i % 3), -1.3 * abs(side)],
                    components=[dict(type="Animation", Clip=f"{CLIPS}/flap", PlaysAutomatically=False)])
    return dict(name="birds", components=[dict(
        type="BirdEffectController", m_delaySpawn=11,
        m_wayBirdAnimation=[f"@birds/flock_{i}" for i in range(len(FLIGHTS))])], children=[
            dict(name=f"flock_{i}", active=False, components=[
                dict(type="Animation", Clip=f"res:flight_{i}", PlaysAutomatically=False), dict(type="BirdSpawner")],
                 children=[gull(bird) for bird in range(3 + i)]) for i in range(len(FLIGHTS))])


def boats():
    return dict(name="boats", components=[dict(
        type="BoatEffectController", m_boatSpawners=[f"@boats/boat_{i}" for i in range(len(TRIPS))])], children=[
            dict(name=f"boat_{i}", components=[dict(type="Animation", Clip=f"res:trip_{i}"), dict(type="BoatSpawner")],
                 children=[dict(name="hull", template=f"{MODELS}/boat",
                                components=[dict(type="Animation", Clip=f"{CLIPS}/rocking")])])
            for i in range(len(TRIPS))])


# ---- Camera flights

# Seconds, and the start and end of the camera's position and target, for the first visit of a new player.
INTRO = [
    (8, ((-26, 5, -58), (-6, 9, -40)), ((0, 4, 0), (0, 5, 8))),
    (7.5, ((18, 4, -24), (24, 7, -8)), ((29, 3, -2), (18, 4, 9))),
    (8, ((-6, 7, 9), (-15, 12, 14)), ((0, 8, 27), (2, 9, 27))),
    (7.5, ((-18, 5, -2), (-22, 9, 1)), ((-14, 3, 7), (-30, 5, 15))),
    (8, ((6, 3, -33), (-2, 3.4, -13)), ((4, 3, -16), (0, 4, 5))),
    (8, ((30, 26, -20), (8, 30, -34)), ((0, 2, 10), (0, 3, 8)))]
# How the camera enters a building: from behind its final position, and this much above or below it.
ENTRIES = dict(great_hall=.5, smithy=-.3, shrine=.8, clan_hall=.5, shipyard=.4, ting=1.2, videzevud=-.8, drakkar=.9,
               knorr=.5)


def flight(seconds, eyes, targets):
    """Returns a flight of the camera that accelerates and slows down smoothly."""
    times = np.linspace(0, 1, 13)
    t = (times * times * (3 - 2 * times))[:, None]
    eye, target = (np.array(ends[0]) * (1 - t) + np.array(ends[1]) * t for ends in (eyes, targets))
    x, y, z = (target - eye).T
    fields = dict(zip(("position_X", "position_Y", "position_Z"), eye.T),
                  rotation_X=np.degrees(np.arctan2(-y, np.hypot(x, z))),
                  rotation_Y=np.degrees(np.unwrap(np.arctan2(x, z))))
    return _clip(seconds, "Once", **{field: zip(times * seconds, values) for field, values in fields.items()})


def entry_flight(above, seconds=1.5):
    times = np.linspace(0, 1, 9)
    remaining = (1 - times) ** 3
    return _clip(seconds, "Hold", position_Y=zip(times * seconds, above * remaining),
                 position_Z=zip(times * seconds, -2.2 * remaining))


def _view_limits():
    """Returns the limits of the village's camera: pitches, yaws, distances and offsets."""
    text = CAMERA.read_text()
    settings = {name: float(value) for name, value in re.findall(r'"m_(\w+)": ([\d.]+)', text)}
    # "limitRotationX" belongs to the pitch, a rotation around the X axis. "overRotationX" belongs to the yaw, which
    # players change by dragging along the X axis.
    pitch, beyond = float(re.search(r'"rotation": \[([\d.]+)', text)[1]), settings["overRotationXDelta"]
    return ((pitch - settings["limitRotationXDown"],
             pitch + settings["limitRotationXUp"] + settings["overRotationYDelta"]),
            (-settings["limitRotationYLeft"] - beyond, settings["limitRotationYRight"] + beyond),
            (settings["maxOverZoomIn"], settings["maxOverZoomOut"]),
            (-settings["maxOverShift"], settings["maxOverShift"]))


def views(village):
    """Returns all views of the village from outside, for kit/visibility.py: the players' camera, the intro, views
    from close by, and the sun for shadows."""
    size, cameras = (1280, 640), [*interiors.outdoor_cameras(VillageScene(village).on_ground).values()]
    for _, eyes, targets in INTRO:
        cameras += [tuple(np.array(ends[0]) * (1 - t) + np.array(ends[1]) * t for ends in (eyes, targets))
                    for t in np.linspace(0, 1, 7)]
    pitches, yaws, distances, shifts = (np.linspace(*ends, count) for ends, count in zip(_view_limits(), (3, 4, 3, 3)))
    for pitch, yaw, away, x, z in product(pitches, yaws, distances, shifts, shifts):
        if x and z:  # shifts along one axis are enough
            continue
        ahead = rotation("y", yaw) @ rotation("x", pitch) @ (0, 0, 1)
        target = np.array([x, 4.3, MIDDLE[1] + z])
        cameras.append((target - away * ahead, target))
    to_sun = look_at(np.multiply(MORNING["sun_direction"], 100), (0, 0, 0))
    reach = np.array([90, 70, 150])
    return [(perspective(47, 2) @ look_at(*np.multiply(camera, [-1, 1, 1])), size) for camera in cameras] + \
        [(orthographic(-reach - [0, 0, 100], reach - [0, 0, 100]) @ to_sun, (4096, 4096))]


def views_of(name, mesh):
    """Returns all views of a building at its site. All cameras look inland. The views from below are needed for
    reflections in the water."""
    directions = [rotation("y", yaw) @ rotation("x", pitch) @ (0, 0, 1) for pitch, yaw in
                  [*product((5, 30, 55), (-80, -55, -28, 0, 28, 55, 80)), (-20, -40), (-20, 0), (-20, 40)]]
    views, vertices = [], mesh.rotate("y", BUILDING_SITES[name][2]).points.reshape(-1, 3)
    for direction in [*directions, np.multiply(MORNING["sun_direction"], -1)]:
        view = look_at(np.multiply(direction, -100), (0, 0, 0))
        points_in_view = vertices @ view[:3, :3].T + view[:3, 3]
        building_matrix = np.eye(4)
        building_matrix[:3, :3] = rotation("y", BUILDING_SITES[name][2])
        views.append((orthographic(points_in_view.min(0) - .01, points_in_view.max(0) + .01) @ view @ building_matrix,
                      (640, 640)))
    return views


def make_flights(folder):
    clips = {f"intro_{i}": flight(*row) for i, row in enumerate(INTRO, 1)} | \
        {f"building_{name}": entry_flight(above) for name, above in ENTRIES.items()}
    return [write_json(folder / f"resources/animation/cameras/camera_village_{name}.json", clip) for name,
            clip in clips.items()]


def make(folder, village):
    archive = folder / f"streaming/scenes/{SCENE}"
    clips = {f"flight_{i}": flight_path(*trip, "Hold") for i, trip in enumerate(FLIGHTS)} | \
        {f"trip_{i}": flight_path(*trip) for i, trip in enumerate(TRIPS)}
    scene = VillageScene(village)
    return [write_json(archive / f"{SCENE}.json", dict(objects=scene.objects())),
            *interiors.make_outdoor_views(folder, scene.on_ground),
            *(write_json(archive / f"{name}.json", clip) for name, clip in clips.items())]


# ---- Buildings from outside

UPGRADE_EFFECT = dict(m_effectBuildingUpgrade=dict(m_effectName="building_upgrade", m_effectTags=["@renderer/effect"]))
SMOKE = dict(type="ParticleSystem", Rate=2.2, MaxCount=30, StartLifetime=5, StartSpeed=.9, StartSize=.75, EndSize=3.4,
             Radius=.12, Spread=9, Spin=14, Variation=.25, StartColor=[.86, .88, .9, .5], EndColor=[1, 1, 1, 0],
             Sprite="res:particles/puff")


TEAM_MATERIAL = dict(type="MeshRenderer", Materials=["res:materials/player_team"])  # cloth in the player's colour


def _premium(effect, *tags):
    return dict(m_effectName=effect, m_effectTags=[f"@renderer/{tag}" for tag in tags])


def renderer_of(name, level):
    """Returns the building's class with its own fields, additional components, and people. Buildings that aren't
    unlocked yet only have their model."""
    if not level:
        return dict(type="VillageBuildingRenderer"), [], []
    if name == "drakkar":
        return dict(type="DrakkarExteriorRenderer", **UPGRADE_EFFECT), [dict(
            type="VillageDrakkarRenderer", m_headSpawnPoint="@renderer/head",
            m_headBubbleSpawnPoint="@renderer/head_bubble")], []
    if name == "knorr":
        return dict(type="KnorrExteriorRenderer", m_traderObject="@trader"), [], [
            interiors.standing_person("trader", *next_to("knorr", *TRADER), "tr_idle")]
    if name == "shipyard":
        return dict(type="ShipyardExteriorRenderer", m_shipman="@shipman:ShipmanRenderer"), [], [
            interiors.standing_person("shipman", *SHIPMAN, "shp_idle")]
    if name == "videzevud":
        return dict(type="VidezevudRenderer", m_renderer="@renderer/guardian",
                    m_ordinaryMaterial="res:materials/player_team", m_premiumMaterial="res:materials/gilded",
                    m_premiumPurchaseEffect=_premium("premium_bought", "effect"),
                    m_premiumIdleEffect=_premium("premium", "effect"),
                    m_premiumTorchEffect=_premium("premium_torch", "effect"),
                    m_premiumPurchaseSound=sound("premium_bought", "BuildingSoundEffectsLevel")), [], []
    if name == "great_hall":
        return dict(type="GreatHallExteriorRenderer", **UPGRADE_EFFECT), [], []
    if name in ("ting", "clan_hall"):
        return dict(type="VillageBuildingRenderer"), [], []
    return dict(type="VillageBuildingWithUpgradeRenderer", **UPGRADE_EFFECT), [], []


# The positions and rotations of people next to their buildings.
SHIPMAN = [-3.2, 0, 4.2], 150  # in the space of the building's template
TRADER = (9.1, 1.03, -15.3), -104  # on the pier, in the models' space; next_to converts it


def next_to(name, position, yaw):
    """Converts the position and rotation of a person in the village to the space of the building's template."""
    x, z, building_yaw, _ = BUILDING_SITES[name]
    x, y, z = rotation("y", -building_yaw) @ np.subtract(position, (x, .35 if name in AFLOAT else 0, z))  # ships float
    return [round(-x, 3), round(y, 3), round(z, 3)], building_yaw - yaw


SAWDUST = dict(type="ParticleSystem", Rate=5, MaxCount=14, StartLifetime=1.8, StartSpeed=.7, StartSize=.5, EndSize=2.4,
               Radius=1.1, Spread=50, Gravity=.4, Spin=30, StartColor=[.93, .82, .6, .55], EndColor=[1, 1, 1, 0],
               Sprite="res:particles/puff")


def construction_site(name, level):
    """The scaffold during an upgrade: see places/scaffold.py. The worker is tall, so that players can see him from
    afar."""
    x, z, yaw, width, height = SCAFFOLDS[name](level)
    position = [0, round(DECKS[0] * height + .05, 2), .75]
    worker = interiors.standing_person("shipman", position, 115, "shp_work") | dict(scale=[1.4, 1.4, 1.4])
    dust = dict(name="dust", position=position, components=[SAWDUST])
    return dict(name="works", active=False, position=[-round(x, 2), 0, round(z, 2)], rotation=[0, -yaw, 0], children=[
        dict(name="scaffold", template=f"{MODELS}/scaffold", scale=[round(width, 2), round(height, 2), 1]), worker,
        dust])


SCREENS = {"smithy": "SmithPanel"}


def screen_name(name):
    """Returns the screen that opens when the player taps the building: ClanHallPanel for clan_hall."""
    return SCREENS.get(name) or "".join(word.capitalize() for word in name.split("_")) + "Panel"


def exterior(name, level):
    look = look_of(name, level)
    model = building(name, look)
    renderer, components, people = renderer_of(name, level)
    loose = [LOOSE_PARTS[name][0]] if level and name in LOOSE_PARTS else []
    moves = [dict(type="Animation", Clip=f"{CLIPS}/rocking")] if name in AFLOAT else []
    body = dict(name="renderer", template=f"{MODELS}/{name}_gen_{look:02}", components=[TEAM_MATERIAL, *moves],
                children=[
        *(dict(name=part, components=[TEAM_MATERIAL]) for part in loose),
        *(dict(name=f"smoke_{i}", components=[SMOKE]) for i in range(len(model.smokes)))])
    fields = dict(m_bubbleSpawnPoint="@renderer/bubble", m_effectSpawnPoint="@renderer/effect",
                  m_renderers=["@renderer:MeshRenderer", *(f"@renderer/{part}:MeshRenderer" for part in loose)])
    if level and name in SCAFFOLDS:
        fields["m_works"] = "@works"
        people = [*people, construction_site(name, level)]
    door = dict(type="VillageBuildingBehaviour", m_building="@", m_panelType=screen_name(name), m_blinkColor=FLASH,
                m_blinkTime=.5)
    return dict(name=f"{name}_gen_{level:02}", layer="InteractiveObjects",
                components=[renderer | fields, door, *components, _touch_collider(model.mesh)],
                children=[body, *people])


def _touch_collider(mesh):
    """The collider for touches."""
    low, high = mesh.points.reshape(-1, 3).min(0), mesh.points.reshape(-1, 3).max(0)
    middle = (low + high) / 2 * [-1, 1, 1]
    return dict(type="BoxCollider", IsTrigger=True, Center=middle.round(2).tolist(),
                Size=(high - low).round(2).tolist())


EXTERIORS = "resources/templates/objects/player_village/exterior"


def make_exteriors(folder, name):
    return [write_json(folder / EXTERIORS / f"{name}_gen_{level:02}.json", exterior(name, level))
            for level in (0, *LEVELS)]


def make_wings(folder):
    """The wings of the great hall. They grow with its level, and level 1 has none."""
    return [write_json(folder / EXTERIORS / f"great_hall_wings_{level:02}.json", dict(
        name="wings", template=f"{MODELS}/great_hall_wings_{level:02}", components=[TEAM_MATERIAL]))
            for level in LEVELS[1:]]
