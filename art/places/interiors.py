"""Writes the game's files for entering a building: a separate room, far away from the village, or a view of the village
from close by. See the classes in src/client/presentation/village. The files use the game's space, whose x points the
other way than that of the models."""
import numpy as np

from kit import rng
from kit.json_files import write_json
from places.rooms import ROOMS
from sounds.names import sound

FOLDER = "resources/templates/objects/player_village/interior"
EFFECTS, LOOP, THEME = "BuildingSoundEffectsLevel", "BuildingSoundEffectsLoopLevel", "BuildingThemeLevel"
FAR_AWAY = 3000  # metres to the right, where the village isn't visible


def camera_at(eye, target):
    """Returns the position and rotation of a camera that looks at a target."""
    x, y, z = np.subtract(target, eye)
    return dict(position=[round(float(value), 3) for value in eye],
                rotation=[round(float(np.degrees(np.arctan2(-y, np.hypot(x, z)))), 2),
                          round(float(np.degrees(np.arctan2(x, z))), 2), 0])


def interior_template(name, kind, fields, children, slots=(), **more):
    """`slots` are the paths of the places for the player's heroes. `fields` belong to the renderer, `more` to the
    template itself."""
    renderer = dict(type=kind, m_startCameraPoint="@camera",
                    m_characterSlots=[f"@{path}:VillageCharacterSlot" for path in slots], **fields)
    return dict(name=f"{name}_interior", components=[renderer, *more.pop("components", ())], children=children,
                **more)


def effect(name, *tags):
    return dict(m_effectName=name, m_effectTags=[f"@{tag}" for tag in tags])


def people(*names):
    """People who may be in a room. They are loaded together with it."""
    return [f"res:{PEOPLE}/{name}" for name in names]


def slot(animation):
    return [dict(type="VillageCharacterSlot", m_animationName=animation)]


# ---- Rooms

# The usual camera of a room: so close that even the widest displays show walls at their edges.
EYE, TARGET = (0, 4.4, 10.1), (0, 1.8, -1.)
PEOPLE = "templates/characters/village"


class Interior:
    """The room of a building. Its template refers to parts of the room's model by name."""

    def __init__(self, name):
        rng.seed(name)
        self.name, self.room = name, ROOMS[name]()

    def slots(self, kind):
        return [f"room/slot_{name}" for name in self.room.slots if name.startswith(kind)]

    def fires(self):
        return [f"room/light_fire_{i}" for i in range(len(self.room.fires))]

    def template(self, kind, fields, slots=(), parts=(), eye=EYE, target=TARGET):
        """`parts` are added to the room, or to the nodes of its model with the same name."""
        nodes = [dict(name=f"light_fire_{i}",
                      components=[dict(type="Light", Color=[1, .68, .38, round(3.4 * strength, 2)])])
                 for i, (*_, strength) in enumerate(self.room.fires)]
        for path in slots:
            nodes.append(dict(name=path.split("/")[1], components=slot("watch" if len(nodes) % 2 else "talk")))
        room = dict(name="room", template=f"models/village/{self.name}_interior", components=[
            dict(type="MeshRenderer", Materials=["res:materials/player_team"])], children=[*nodes, *parts])
        fields = dict(m_disableVillageLightsOnEnter=True, m_disableFog=True) | fields
        return interior_template(self.name, kind, fields, [room, dict(name="camera", **camera_at(eye, target))],
                                 slots, components=[dict(type="SceneAtmosphere", Atmosphere="res:atmospheres/indoors")],
                                 position=[FAR_AWAY, 0, 0])


def great_hall():
    inside = Interior("great_hall")
    fixed = {f"m_{name}Slot": f"@room/slot_{name}:VillageCharacterSlot" for name in ("skald", "hevding", "brynhildr")}
    return inside.template("GreatHallInteriorRenderer", dict(
        m_people=people("skald", "hevding", "brynhildr"), m_stopMainTheme=True, m_mainCameraFOV=42,
        m_effectGreathallHaze=effect("hall_haze", "room"), m_greathallFires=effect("hearth", "room/light_fire_0"),
        m_effectGreathallCandle=effect("candle", *inside.fires()[1:]),
        m_effectCharacterAppear=effect("character_appears", "room/slot_hevding"),
        m_greathallThemeSound=sound("great_hall_theme", THEME), m_greathallEmbient=sound("great_hall", LOOP), **fixed),
        inside.slots("hero"), [dict(name=f"slot_{name}", components=slot("talk"))
                               for name in ("skald", "hevding", "brynhildr")])


def smithy():
    inside = Interior("smithy")
    return inside.template("SmithyInteriorRenderer",
                           dict(m_people=people("smith"),
                                m_SmithsSpawnPoints=[f"@{path}" for path in inside.slots("smith")],
                                m_smithyFires=effect("forge_fire", "room/light_fire_0"),
                                m_effectSmithyCandle=effect("candle", "room/light_fire_1"),
                                m_embientSound=sound("smithy", LOOP)), eye=(0, 4.1, 8.7), target=(0, 1.7, -1))


def shrine():
    inside = Interior("shrine")
    tables = range(3)
    return inside.template("ShrineInteriorRenderer",
                           dict(m_people=people("shaman"), m_shamanSpawnPoint="@room/slot_shaman",
                                m_disabledRunetables=[f"@room/table_{i}" for i in tables],
                                m_enabledRunetables=[f"@room/table_lit_{i}" for i in tables],
                                m_effectShrineSmoke=effect("shrine_smoke", "room/light_fire_0"),
                                m_effectsGlyphProductionStart=[effect("glyph_started", "room/light_fire_0")],
                                m_effectsGlyphProduction=[effect("glyph_made", "room/light_fire_0")],
                                m_embientIdleSound=sound("shrine", LOOP), m_embientWorkSound=sound("shrine_work", LOOP),
                                m_startWorkSound=sound("shrine_runes", EFFECTS),
                                m_finishWorkSound=sound("glyph_done", EFFECTS),
                                m_diffusionDustSound=sound("rune_dust", EFFECTS)), eye=(0, 4.3, 9.5))


CROWD = "swordsman", "axefighter", "spearman", "berserk", "strider", "peasant"
PREFIXES = dict(swordsman="sw", axefighter="ax", spearman="sp", berserk="b", strider="str", peasant="p")


def clan_hall():
    inside = Interior("clan_hall")
    crowd = []
    for name, (x, z, yaw) in zip(CROWD, inside.room.slots.values()):
        crowd.append(standing_person(name, [-x, 0, z], -yaw, f"{PREFIXES[name]}_{('talk', 'watch')[len(crowd) % 2]}"))
    skald = standing_person("skald", [-2.4, 0, 1.8], 35, "sk_play")  # here even if the player has no clan
    return inside.template("ClanHallInteriorRenderer", dict(_charactersDummy="@room/crowd"),
                           parts=[dict(name="crowd", children=crowd), skald])


def standing_person(name, position, yaw, clip):
    """A person with a fixed place and animation."""
    return dict(name=name, template=f"{PEOPLE}/{name}", position=position, rotation=[0, yaw, 0], components=[
        dict(type="Animation", Clip=f"res:animation/village/characters/{name}/{clip}", PlaysAutomatically=True)])


def shipyard():
    inside = Interior("shipyard")
    x, z, yaw = inside.room.slots["shipman_1"]
    man = dict(name="shipman", template=f"{PEOPLE}/shipman", position=[-x, 0, z], rotation=[0, -yaw, 0])
    return inside.template("ShipyardInteriorRenderer", dict(
        m_shipman="@room/shipman:ShipmanRenderer", m_upgradingSound=sound("carpenters", LOOP)), parts=[man])


INTERIORS = dict(great_hall=great_hall, smithy=smithy, shrine=shrine, clan_hall=clan_hall, shipyard=shipyard)


def make(folder, name):
    return [write_json(folder / FOLDER / f"{name}_interior.json", INTERIORS[name]())]


# ---- Views of the village

def outdoor_view(name, kind, fields, eye, target, slots=(), children=()):
    return interior_template(name, kind, fields, [dict(name="camera", **camera_at(eye, target)), *children], slots)


def outdoor_cameras(ground):
    """Returns where each camera stands, and what it looks at. `ground` converts x and z from the models' space to
    a position in the game's space: on the ground, or at the given height above it."""
    return dict(ting=(ground(14, -4.6, 3.4), ground(14, 8, 1.1)),
                videzevud=(ground(.5, -8.4, 3.), ground(-4., 4.5, 3.)),  # in front of the idol
                knorr=((-1.2, 3.3, -18.2), (-9.9, 2., -13.3)), drakkar=((-5.5, 4.6, -29.5), (7, 2.4, -17)))


def make_outdoor_views(folder, ground):
    def slots_at(points, height=None, **parts):
        return [dict(name=f"slot_{i}", position=[-x, height, z] if height else ground(x, z), rotation=[0, yaw, 0],
                     **parts) for i, (x, z, yaw) in enumerate(points)]
    speakers = [(12.1, 5.6, 150), (15.9, 5.6, 210), (11.3, 8., 120), (16.7, 8., 240), (14., 4.4, 185)]
    sea = sound("village_sea", LOOP)
    cameras = outdoor_cameras(ground)
    templates = dict(
        ting=outdoor_view("ting", "TingInteriorRenderer", dict(
            m_stopMainTheme=True, m_tingThemeSound=sound("ting_theme", THEME)), *cameras["ting"],
            [f"slot_{i}" for i in range(len(speakers))], slots_at(speakers, components=slot("talk"))),
        videzevud=outdoor_view("videzevud", "VillageBuildingInteriorRenderer", dict(m_stopEmbientSounds=False),
                               *cameras["videzevud"]),
        knorr=outdoor_view("knorr", "KnorrInteriorRenderer", dict(m_seaSound=sea), *cameras["knorr"]),
        drakkar=outdoor_view("drakkar", "DrakkarInteriorRenderer", dict(
            m_seaSound=sea, m_headBubbleTransform="@head_bubble",
            m_characterSpawnPoints=[f"@newcomers/slot_{i}" for i in range(len(NEWCOMERS))]), *cameras["drakkar"],
            [f"slot_{i}" for i in range(len(CREW))],
            children=[
                dict(name="head_bubble", children=[dict(name="head", template="templates/ui/shipyard/sign_head")]),
                dict(name="signs", template="templates/ui/shipyard/signs"),
                *slots_at(CREW, PIER, components=slot("watch")),
                dict(name="newcomers", children=slots_at(NEWCOMERS, PIER))]))
    return [write_json(folder / FOLDER / f"{name}_interior.json", template) for name, template in templates.items()]


# The heroes on the pier next to the ship: x and z in the models' space, and the direction in the game's. Newcomers,
# who join during the player's visit, stand behind the crew. PIER is the height of the pier's floor.
CREW = [(-4.1, -18.6, 150), (-5.1, -17.2, 170), (-3.9, -15.8, 140), (-5., -14.2, 165), (-4., -12.6, 150)]
NEWCOMERS, PIER = [(-5.2, -11., 175), (-4.2, -9.6, 150), (-5., -8.2, 160)], 1.03
