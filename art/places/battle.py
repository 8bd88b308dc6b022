"""Writes the battle files of an arena: its scene, which is created from the same layout as its model, and the shapes of
all objects and characters there. The scene contains what designers would place by hand: see the classes in
src/arena/scenario. The values are in the game's space, where x points to the right."""
import json
import zlib

import numpy as np

from kit.gltf import Model
from kit.json_files import write_json
from kit.mesh import Mesh, join
from places.arena import WALKER_RADIUS, layout_file, rock_positions
from places.houses import GATE_HEIGHT, GATE_TOWERS, GATE_WIDTH, House, wall_pieces
from places.regions import COVERS, REGIONS, look_of, looks_of
from sounds.names import sound

SOUNDS = dict(sea=(0, -28), wind=(0, 25))  # the positions of their sources
ATMOSPHERES = dict(lindisfarne="dusk", trollheim="winter", nemeton="night", player_village="village")
GATES_OPEN = 120  # seconds until barred gates open. Players who find a key open them much earlier
FLAGS = dict(banner=[1.7, 4.9, .8], ship=[3., 2.4, 10.])  # the props with a team's colours, and their sizes
ROBBERIES = dict(standard=1.2, smash=.5, violation=2.)  # the kinds of robberies, and the seconds of a door's swing
ABOVE_ALL = 60.  # zones are found by a ray from high above

# ---- Shapes


def box(size, centre=None, **fields):
    """Returns a collider, which stands on the ground by default."""
    return dict(type="BoxCollider", Size=size, Center=centre or [0, size[1] / 2, 0], **fields)


def navigation_obstacle(size, behind=0.):
    """Returns an obstacle that pathfinding avoids. `behind` makes it thicker on that side, so that paths end in front
    of it."""
    wide, high, long = size
    return dict(type="NavigationObstacle", Center=[0, high / 2, -behind / 2],
                Size=[wide + 2 * WALKER_RADIUS, high + 2, long + 2 * WALKER_RADIUS + behind])


# Shallow water, in which characters splash. Its surface is at 0.
SHALLOWS = dict(name="shallows", layer="CharacterCollisionOnly", tag="Water",
                components=[box([200, 8, 130], [0, -4, -25], IsTrigger=True)])


def _blocking(kind, size, layer="InteractiveObjects", behind=0.):
    return dict(layer=layer, components=[dict(type=kind), box(size), navigation_obstacle(size, behind)])


def _pickup(radius):
    """An object that characters can pick up. It doesn't block them."""
    return dict(layer="CharacterCollisionOnly",
                components=[dict(type="PhysicInteractivObjectController"),
                            dict(type="SphereCollider", Radius=radius, Center=[0, radius, 0], IsTrigger=True)])


KEY_GATE, BEHIND_GATES = [3., 3., .5], .4
CONTROLLERS = {
    "breakable/gate": _blocking("PhysicBreakableGateController", [GATE_WIDTH + .4, GATE_HEIGHT, .6],
                                behind=BEHIND_GATES),
    **{f"breakable/{look}": _blocking("PhysicBreakableController", size)
       for kind, size in dict(barrel=[.75, 1., .75], crate=[1.1, 1.1, 1.1]).items() for look in looks_of(kind)},
    **{f"interactive/{look}": _blocking("PhysicInteractivObjectController", [1.3, .8, 1.3])
       for look in looks_of("fireplace")},
    "interactive/keygate": dict(
        layer="InteractiveObjects",
        components=[dict(type="PhysicKeyGateController", _animation="@", _openAnimation="res:animation/arenas/open",
                         _closeAnimation="res:animation/arenas/close", m_obstacles=["@bars"]), box(KEY_GATE),
                    dict(type="Animation", PlaysAutomatically=False,
                         Clips=["res:animation/arenas/open", "res:animation/arenas/close"])],
        children=[dict(name="bars", components=[navigation_obstacle(KEY_GATE, BEHIND_GATES)])]),
    **{f"interactive/{name}": _pickup(.5) for name in ("key", "grail", "torch", "thor_hammer", "loot", "loot_gold",
                                                       "loot_poor", "loot_common", "loot_rich")},
    "drakkars/drakar": _blocking("PhysicDrakarController", [3., 2.2, 11.], "Controller"),
}


# Small and large characters have the same shape, so that nobody has an advantage. Their bodies are narrow and fit
# through everywhere, but they keep a distance that leaves room for arms and shields.
FIGHTER = dict(layer="ControllerCharacter", components=[
    dict(type="CapsuleMover", Center=[0, .9, 0], Radius=.35, Height=1.8, StepHeight=.4, SlopeLimit=50),
    dict(type="NavigationAgent", Radius=.6, AngularSpeed=720),
    dict(type="CapsuleCollider", Center=[0, .9, 0], Radius=.35, Height=1.8, IsTrigger=True),
    dict(type="CharacterCollision")])


def make_shapes(folder, fighters):
    """Writes the shapes of all objects that the battle's logic adds to an arena."""
    shapes = CONTROLLERS | {f"characters/{name}": FIGHTER for name in fighters}
    return [write_json(folder / f"resources/entity/controllers/{path}_controller.json",
                       dict(name=path.split("/")[1] + "_controller", **shape)) for path, shape in shapes.items()]


def clip(seconds, **curves):
    return dict(type="AnimationClip", Length=seconds, Wrap="Hold", Curves=[
        dict(Path=path, Field=field.replace("_", "."), Curve=dict(Keys=[
            dict(Time=time, Value=value) for time, value in keys]))
        for path, fields in curves.items() for field, keys in fields.items()])


# ---- The scene

class Scene:
    def __init__(self, name, layout):
        self.name, self.layout = name, layout
        self.atmosphere, self.control_points = ATMOSPHERES.get(name, "day"), layout.get("ControlPoints", [])

    def ground(self, x, z):
        ground = self.layout["Ground"]
        inland = z - np.interp(x, *np.transpose(ground["Shore"]))
        return float(np.interp(inland, *np.transpose(ground["Heights"])))

    def ground_position(self, x, z):
        return [x, round(self.ground(x, z), 3), z]

    def placement(self, entry):
        x, z = entry["At"]
        return dict(name=entry["Name"], position=[x, entry.get("Height", round(self.ground(x, z), 3)), z],
                    rotation=[0, entry.get("Turn", 0), 0])

    def objects(self):
        holders = dict(drakkars=self.drakkars(), breakables=self.breakables(), interactives=self.interactives(),
                       routes=self.routes(), players=self.players(), npcs=self.npcs(), patrols=self.patrols(),
                       control_points=self.control(), jars=self.jars())
        return [
            dict(name="BattleSettings", components=[dict(type="SceneVersionHandler", SceneVersion="res:scene_version"),
                                                    dict(type="NavigationSurface", Radius=WALKER_RADIUS,
                                                         Layers=["Terrain", "Location", "Controller"]),
                                                    self.light_and_sounds(), self.flags()],
                 children=[dict(name=name, position=self.ground_position(*position))
                           for name, position in SOUNDS.items()]),
            dict(name="Light", children=[dict(name="sunshaft")], components=[
                dict(type="SceneAtmosphere", Atmosphere=f"res:atmospheres/{self.atmosphere}")]),
            dict(name="wind", rotation=[0, 65, 0], components=[dict(type="WindZone")]),
            self.land(), dict(name="houses", children=[self.house(entry) for entry in self.layout["Houses"]]),
            dict(name="scenario", components=[self.settings(holders), self.zones(), dict(type="BehaviourTree",
                                                                                         Repeats=False)],
                 children=[*(dict(name=name, children=points) for name, points in holders.items()), self.zone_shapes(),
                           *self.tree()])]

    def light_and_sounds(self):
        levels = dict(sea="BattleSoundsWaterLevel", wind="BattleSoundsWindLevel")
        return dict(type="BattleSettings", DirectionLight="@Light", m_embientPositions=[
            dict(m_soundPosition=f"@BattleSettings/{name}", m_sound=dict(m_soundName=f"{self.name}_{name}",
                                                                        m_soundLevel=levels[name])) for name in SOUNDS])

    def flags(self):
        teams = [entry["Team"] for entry in self.layout["Props"] if "Team" in entry for _ in entry["Places"]]
        return dict(type="FlagColorController", m_myTeamColor=[.188, .435, .808, 1],
                    m_enemyTeamColor=[.796, .204, .188, 1],
                    **{f"m_{flag_team.lower()}Flags": [f"@land/flag_{i}"
                                                       for i, team in enumerate(teams) if team == flag_team]
                       for flag_team in ("Team1", "Team2")})

    # ---- Objects

    def land(self):
        shapes = dict(terrain=dict(layer="Terrain"), location=dict(layer="Location"), props=dict(layer="Controller"),
                      edge=dict(layer="Controller"),
                      hills=dict(layer="Terrain", components=[dict(type="NavigationArea", Area="NotWalkable")]))
        return dict(name="land", template=f"models/arenas/{self.name}", children=[
            dict(name="colliders", children=[dict(name=name, **shape) for name, shape in shapes.items()]),
            dict(name="water", components=[dict(type="Water")]), SHALLOWS, *self.covers(),
            *self.walls(), *self.banners(), *self.thick_props(), *self.frames()])

    def covers(self):
        """Trees, rocks and town houses are hidden when the camera is inside them, or when they hide a character."""
        covers = [REGIONS[self.name].cover(entry["Kind"]) for entry in self.layout["Props"] if entry["Kind"] in COVERS
                  for _ in entry["Places"]]
        shapes = [(box([cover.wide, cover.top - cover.low, cover.wide], [0, (cover.low + cover.top) / 2, 0],
                       IsTrigger=True), ["foot"] if cover.foot else []) for cover in covers]
        shapes += [(box([5, 5, 5], IsTrigger=True), [])
                   for _ in rock_positions(np.array(self.layout["Ground"]["Field"], float))]
        return [dict(name=f"cover_{i}", children=[dict(name=name, active=False) for name in remaining], components=[
            dict(type="VisibleObject", m_opaqueGeometry=[f"@land/cover_{i}/whole"],
                 m_transparentGeometry=[f"@land/cover_{i}/{name}" for name in remaining]), shape])
                for i, (shape, remaining) in enumerate(shapes)]

    def walls(self):
        """Only the lowest part of a wall remains when the camera is inside it, or when it hides a character."""
        for i, (height, start, end) in enumerate(wall_pieces(self.layout["Walls"])):
            (x, z), (along_x, along_z) = (start + end) / 2, end - start
            yield dict(name=f"wall_{i}_foot", active=False)
            yield dict(name=f"wall_{i}_cover", position=self.ground_position(x, z),
                       rotation=[0, float(np.degrees(np.arctan2(along_x, along_z))), 0], components=[
                           dict(type="VisibleObject", m_opaqueGeometry=[f"@land/wall_{i}"],
                                m_transparentGeometry=[f"@land/wall_{i}_foot"]),
                           box([.7, height + .6, float(np.hypot(along_x, along_z))], IsTrigger=True)])

    def banners(self):
        """Banners and ships in a team's colours are hidden when they block the view."""
        flags = [(entry["Kind"], position) for entry in self.layout["Props"] if "Team" in entry
                 for position in entry["Places"]]
        for i, (kind, (x, z, yaw)) in enumerate(flags):
            yield dict(name=f"flag_{i}", components=[dict(type="WindTeamFogDissolveMaterialPropertyBlock")])
            yield dict(name=f"flag_{i}_cover", position=self.ground_position(x, z), rotation=[0, yaw, 0], components=[
                dict(type="VisibleObject", m_opaqueGeometry=[f"@land/flag_{i}"]), box(FLAGS[kind], IsTrigger=True)])

    def thick_props(self):
        """Pathfinding avoids these props as a whole, since characters can't use the space inside."""
        return [dict(name=f"{entry['Kind']}_{i}", position=self.ground_position(x, z),
                     components=[dict(type="NavigationObstacle", Size=[2 * entry["Radius"], 6, 2 * entry["Radius"]])])
                for entry in self.layout["Props"] if entry["Radius"] > .4
                for i, (x, z, _) in enumerate(entry["Places"])]

    def frames(self):
        """The parts of an open gate that remain: its towers or posts."""
        sides = dict(gate=GATE_TOWERS, keygate=(1.6, .4))
        frames = [(entry, *sides["gate"]) for entry in self.layout["Breakables"] if entry["BreakableType"] == "Gate"]
        frames += [(entry, *sides["keygate"]) for entry in self.layout["Interactives"]
                   if entry["InteractiveType"] == "Keygate"]
        return [self.placement(entry) | dict(
            name=entry["Name"] + "_frame", layer="Location",
            components=[box([wide, 5, wide], [side * away, 2, 0]) for side in (-1, 1)]) for entry, away, wide in frames]

    def house(self, entry):
        """Returns a house that can be robbed. Its door is an obstacle until it is open."""
        length, width = entry["Length"], entry["Width"]
        placement = self.placement(entry)
        niche, door = .6, House.DOOR_WIDTH
        beside = (width - door) / 2

        def point_at_door(name, right, yaw):
            distance = length / 2 + 1.4
            angle = np.radians(entry["Turn"])
            x = entry["At"][0] + right * np.cos(angle) + distance * np.sin(angle)
            z = entry["At"][1] - right * np.sin(angle) + distance * np.cos(angle)
            return dict(name=name, position=[right, round(self.ground(x, z) - placement["position"][1], 3), distance],
                        rotation=[0, yaw, 0])
        walls = [box([width, 5, length - niche], [0, 1.5, -niche / 2])]
        walls += [box([beside, 5, niche], [side * (door + beside) / 2, 1.5, (length - niche) / 2]) for side in (-1, 1)]
        settings = dict(type="RobBuildingSettings", _id=entry["Id"], _buildingType=entry["BuildingType"],
                        _allowKeyGeneration=entry.get("AllowKeyGeneration", False),
                        _guardSpawnCooldown=entry.get("GuardSpawnCooldown", 2),
                        **{f"_{field}": f"@houses/{entry['Name']}/{name}"
                           for field, name in dict(door="door", wayPoint="way_point", spawnPoint="guards").items()})
        robberies = [f"res:robbery_{entry['Name']}_{kind}" for kind in ROBBERIES]
        return placement | dict(
            template=f"models/houses/{self.name}/{entry['Name']}", layer="Location",
            components=[settings, dict(type="Animation", Clips=robberies), *walls,
                        navigation_obstacle([width, 5, length])],
            children=[dict(name="foot", active=False), self.door(entry), self.cover(entry),
                      point_at_door("way_point", 0, 180),
                      point_at_door("guards", 1.5, 0),
                      dict(name="tag_camera", position=[4.2, 3.4, length / 2 + 7.5], rotation=[13, 209, 0]),
                      dict(name="tag_bubbles", position=[0, 3.2, length / 2 - .5]),
                      dict(name="tag_progress", position=[0, 1.9, length / 2 + .8])])

    @staticmethod
    def cover(entry):
        """Only the lowest part of a house remains when the camera is inside it, or when it hides a character."""
        house = f"@houses/{entry['Name']}"
        return dict(name="cover", components=[
            dict(type="VisibleObjectHouse", m_opaqueGeometry=[f"{house}/body"],
                 m_opaqueGeometryStand=[f"{house}/body"], m_transparentGeometry=[f"{house}/foot"],
                 m_transparentGeometryStand=[f"{house}/foot"], m_door=f"{house}/door:DoorRenderer"),
            box([entry["Width"], 5, entry["Length"]], IsTrigger=True)])

    @staticmethod
    def door(entry):
        """Returns the door of a house. Seen from outside, its hinge is on the left, so it extends towards -x."""
        house, leaf = f"@houses/{entry['Name']}", [House.DOOR_WIDTH, House.DOOR_HEIGHT, .2]
        middle = [-leaf[0] / 2, leaf[1] / 2, 0]
        renderer = dict(
            type="DoorRenderer", m_animation=f"{house}:Animation", m_tagCamera=f"{house}/tag_camera",
            m_tagProgressBar=f"{house}/tag_progress", m_robbingBubblesTag=f"{house}/tag_bubbles",
            m_visibleObjectHouse=f"{house}/cover:VisibleObjectHouse", m_collider=f"{house}/door/leaf:BoxCollider",
            m_interactiveZone=f"{house}/door/zone:SphereCollider",
            m_effectRobbing=dict(m_effectName="robbery_dust", m_effectTags=[f"{house}/door"]),
            m_blinkColor=[.5, .3, .06, 1], m_blinkTime=1.6, m_selectedBlinkColor=[.5, .3, .06, 1],
            m_standartRobbingSound=sound("robbery", "BattleRobberyLevel"),
            m_massacreRobbingSound=sound("robbery_fight", "BattleRobberyLevel"),
            m_violationRobbingSound=sound("robbery", "BattleRobberyLevel"))
        return dict(name="door", components=[renderer], children=[
            dict(name="leaf", layer="Controller", components=[box(leaf, middle)]),
            dict(name="zone", layer="InteractiveObjects", components=[
                dict(type="SphereCollider", Radius=3.2, Center=middle, IsTrigger=True)])])

    def robberies(self):
        """The animations of the doors during a robbery."""
        for entry in self.layout["Houses"]:
            for kind, seconds in ROBBERIES.items():
                swing = [(0, 0), (.2 * seconds, 96), (.35 * seconds, 78), (.6 * seconds, 104), (seconds, 88)]
                yield f"robbery_{entry['Name']}_{kind}", clip(seconds, door=dict(rotation_Y=swing))

    # ---- Points

    def drakkars(self):
        return [self.placement(entry) | dict(components=[dict(type="DrakarPoint", m_teamType=entry["Team"])])
                for entry in self.layout["Drakkars"]]

    def breakables(self):
        return [self.placement(entry) | dict(components=[dict(
            type="BreakablePoint", m_breakableType=entry["BreakableType"],
            m_breakableName=look_of(self.name, entry["Look"]), m_durability=entry["Durability"],
            m_destroyLevels=entry["DestroyLevels"], m_teamID=entry.get("Team", "Neutral"))])
                for entry in self.layout["Breakables"]]

    def jars(self):
        return [dict(name=f"jars_{i}", template=f"entity/renderers/simple_breakables/{look_of(self.name, 'jars')}",
                     position=self.ground_position(x, z), rotation=[0, yaw, 0])
                for i, (x, z, yaw) in enumerate(self.layout["Jars"])]

    def interactives(self):
        def component(entry):
            kind = entry["InteractiveType"]
            names = dict(Fireplace=look_of(self.name, "fireplace"), Keygate="keygate", ThorHammer="thor_hammer",
                         Grail="grail", Loot="loot_" + entry.get("LootType", "Poor").lower())
            common = dict(_scenarioId=entry.get("ScenarioId", 0), m_interactivObjectType=kind,
                          m_interactivObjectName=names[kind])
            if kind == "Fireplace":
                return dict(type="FireplacePoint", m_isBurning=entry.get("IsBurning", True),
                            m_respawnTime=entry.get("RespawnTime", 5), **common)
            if kind == "Loot":
                return dict(type="LootPoint", _lootType=entry.get("LootType", "Poor"), **common)
            if kind == "ThorHammer":
                return dict(type="ThorHammerPoint", _cooldownTime=entry.get("CooldownTime", 0),
                            _characterEffectItems=["res:settings/ThorHammer"], **common)
            return dict(type="InteractivObjectPoint", **common)
        return [self.placement(entry) | dict(components=[component(entry)]) for entry in self.layout["Interactives"]]

    def routes(self):
        return [dict(name=entry["Name"], components=[dict(
            type="WayPoints", m_wayPoints=[self.ground_position(*point) for point in entry["Points"]])])
                for entry in self.layout["Routes"]]

    def players(self):
        return [self.placement(entry) | dict(components=[dict(
            type="RespawnPoint", m_respawnType="Player", m_mpRespawn=dict(m_teamType=entry["Team"]),
            m_defaultTutorialPoint=entry.get("IsDefaultTutorialPoint", True),
            m_drakarPoint=f"@scenario/drakkars/{entry['Drakkar']}")]) for entry in self.layout["PlayerPoints"]]

    def npcs(self):
        paths = {entry["Name"]: f"@scenario/{holder}/{entry['Name']}"
                 for holder, key in (("breakables", "Breakables"), ("npcs", "Npcs")) for entry in self.layout[key]}

        def component(entry):
            npc = dict(m_viewType=entry["ViewType"], m_defTargets=[paths[name] for name in entry.get("Defends", [])])
            npc |= {f"m_{field[0].lower()}{field[1:]}": entry[field] for field in (
                "UniqueBehaviourType", "MaxPatrolRadius", "CountPatrolPoints", "MinDistBetweenPatrolPoints")
                    if field in entry}
            if "Route" in entry:
                npc["m_wayPoints"] = f"@scenario/routes/{entry['Route']}"
            if "Owner" in entry:
                npc["m_owner"] = paths[entry["Owner"]]
            return dict(type="RespawnPoint", m_npcRespawn=npc)
        return [self.placement(entry) | dict(components=[component(entry)]) for entry in self.layout["Npcs"]]

    def patrols(self):
        return [dict(name=f"patrol_{i}", position=self.ground_position(*point),
                     components=[dict(type="PointOfInterest")])
                for i, point in enumerate(self.layout["PointsOfInterest"])]

    def control(self):
        return [dict(name=f"control_point_{i}", template="entity/renderers/control_points/stones",
                     position=self.ground_position(*position), components=[dict(type="ControlPoint", _id=i)])
                for i, position in enumerate(self.control_points)]

    # ---- Zones

    def zone_shapes(self):
        return dict(name="zones", template="zones",
                    children=[dict(name=name, layer="BattleZone") for name, _ in self._areas()])

    def _areas(self):
        return [(f"{key}_{i}", entry) for key in ("Zones", "FireZones") for i, entry in enumerate(self.layout[key])]

    def zones(self):
        def collider(name):
            return [f"@scenario/zones/{name}:MeshCollider"]
        return dict(type="ZonesCollector",
                    m_zones=[dict(m_type=entry["Type"], m_colliders=collider(name)) for name, entry in self._areas()
                             if "Type" in entry],
                    m_fireZones=[dict(Team1AlarmLevel=entry["Team1AlarmLevel"],
                                      Team2AlarmLevel=entry["Team2AlarmLevel"], Colliders=collider(name))
                                 for name, entry in self._areas() if "Type" not in entry])

    def save_zones(self, path):
        """Writes the zones as flat meshes above the arena. In models, x points to the left."""
        model = Model()
        root = model.node("colliders")
        for name, entry in self._areas():
            corners = [(-x, ABOVE_ALL, z) for x, z in entry["Corners"]]
            sheet = Mesh.of(np.array([(corners[0], *pair) for pair in zip(corners[1:], corners[2:])], float))
            model.node(name, root, join(sheet, sheet.flipped()))
        model.save(path)
        return path

    # ---- What happens in a battle

    def settings(self, holders):
        def all_of(*names):
            return [f"@scenario/{name}/{point['name']}" for name in names for point in holders[name]]
        return dict(type="ScenarioSettings", _zoneCollector="@scenario", _respawnPoints=all_of("players", "npcs"),
                    _robBuildings=[f"@houses/{entry['Name']}" for entry in self.layout["Houses"]],
                    _breakablePoints=all_of("breakables"), _drakkarPoints=all_of("drakkars"),
                    _simpleBreakables=all_of("jars"), _patrolPoints=all_of("patrols"),
                    _controlPoints=all_of("control_points"), _interactives=all_of("interactives"),
                    _prespawnedInteractives=[f"@scenario/interactives/{entry['Name']}"
                                             for entry in self.layout["Interactives"] if entry.get("IsPrespawned")])

    @staticmethod
    def variables(components_by_name):
        return dict(name="variables", children=[dict(name=name, components=[variable])
                                                for name, variable in components_by_name.items()])

    def tree(self):
        """Returns the behaviour tree with the battle's logic: it adds villagers and bags of loot. Later, it opens the
        barred gate, and adds the hammer at one of several points."""
        def points(kind):
            return [f"@scenario/interactives/{entry['Name']}" for entry in self.layout["Interactives"]
                    if entry["InteractiveType"] == kind and not entry.get("IsPrespawned")]

        def step(name, kind, *children, **fields):
            return dict(name=name, components=[dict(type=kind, **fields)], children=list(children))
        steps = [step("if this machine decides", "HasServerLogic"),
                 step("villagers", "RespawnCharacters",
                      _respawnPoints=[f"@scenario/npcs/{entry['Name']}" for entry in self.layout["Npcs"]]),
                 step("loot", "RespawnInteractiveGroups", _interactiveGroups=[
                     dict(_countToEnable=len(points("Loot")), _points=points("Loot"))])]
        later, begin = {}, dict(Variable="@scenario/variables/Begin")
        for entry in self.layout["Interactives"]:
            if entry["InteractiveType"] == "Keygate":
                later[GATES_OPEN] = step(
                    "gate", "OpenKeyGate", _respawnPoint=f"@scenario/interactives/{entry['Name']}")
        if points("ThorHammer"):
            later[60] = step("hammer", "RespawnRandomInteractive", _respawnPoints=points("ThorHammer"))
        if later:  # times are relative to the start of the fight, as players see them
            steps += [
                step("until the fight", "Repeater", step(
                    "not", "Inverter", step("fight", "InBattleState", _battleState="Battle")), EndsOnFailure=True),
                step("begin", "SaveCurrentBattleTime", _time=begin)]
        for seconds, event in sorted(later.items()):
            steps += [step(f"until {seconds}", "Repeater", step("not", "Inverter", step(
                "time", "IsItTime", _startTime=begin, _duration=dict(Value=seconds))), EndsOnFailure=True), event]
        battle = step("battle", "Sequence", *steps, ChecksAgain=False)
        common = dict(Begin=dict(type="SharedFloat"))
        if not self.control_points:
            return [self.variables(common), battle]
        variables = {"Dominating Team": dict(type="SharedTeamType", Value="Neutral"),
                     "Domination Time": dict(type="SharedFloat", Value=20),
                     "Domination Time Left": dict(type="SharedFloat"),
                     "Domination Contested": dict(type="SharedBool")}
        shared = {"Sync Variables": dict(type="SharedStringList", Value=list(variables))}
        fields = dict(zip(("_dominatingTeam", "_dominationTime", "_dominationTimeLeft", "_dominationContested"),
                          (dict(Variable=f"@scenario/variables/{name}") for name in variables)))
        return [self.variables(common | variables | shared),
                step("all at once", "Parallel", step("never fails", "AlwaysSuccess", battle),
                     step("domination", "TrackDominationConditions", **fields))]


def make(folder, name):
    text = layout_file(name).read_bytes()
    return save(folder, name, Scene(name, json.loads(text)), text)


def save(folder, name, scene, text):
    """`text` is the layout file from which the scene was created."""
    archive = folder / f"streaming/scenes/{name}_optimized"
    return [write_json(archive / f"{name}_optimized.json", dict(objects=scene.objects())),
            write_json(archive / "scene_version.json", dict(type="SceneVersion", Version=zlib.crc32(text))),
            scene.save_zones(archive / "zones.glb"),
            *(write_json(archive / f"{clip_name}.json", robbery) for clip_name, robbery in scene.robberies())]


def make_houses(folder, names):
    """Writes what the battle adds to the houses of all arenas, and the camera's clips for robberies. Houses with the
    same name have the same size."""
    houses = {}
    for entry in (entry for name in names for entry in json.loads(layout_file(name).read_text())["Houses"]):
        if houses.setdefault(entry["Name"], entry["Length"]) != entry["Length"]:
            raise SystemExit(f"Two arenas have a {entry['Name']}, but not of the same length.")
    return [path for name, length in houses.items() for path in (
        write_json(folder / f"resources/entity/controllers/buildings/{name}_controller.json",
                   _house_shape(name, length)),
        write_json(folder / f"resources/animation/cameras/camera_robbery_{name}.json", clip(12, eye=dict(
            position_X=[(0, -.9), (12, .9)], position_Z=[(0, -.8), (12, 1.1)]))))]


def _house_shape(name, length):
    """Returns the shape that blocks the doorway of a robbed house. The robber and the guards can still come out."""
    doorway = box([House.DOOR_WIDTH, 2.4, .4], [0, 1.2, length / 2])
    return dict(name=name + "_controller",
                components=[dict(type="PhysicRobBuildingController", m_oneWayCollision="@doorway")],
                children=[dict(name="doorway", active=False, layer="Controller", components=[doorway])])
