"""Creates the scene of an arena that is attacked. One team attacks the village, and the other one defends it. Then they
swap their roles. The team that takes all control points in less time wins.

Such an arena has a special layout:
- no gate that can be broken: the second team would find it open
- no "Village" zone: the people in it would wait until a gate breaks
- no torches and no hammer: players should fight for the control points"""
import json

from places import battle
from places.arena import layout_file

TEAMS = "Team1", "Team2"
ROUND = 95.  # seconds. Both rounds and the break between them fit into the battle


def step(name, kind, *children, **fields):
    return dict(name=name, components=[dict(type=kind, **fields)], children=list(children))


def until(name, *conditions):
    return step(name, "Repeater", step("not yet", "Inverter", *conditions), EndsOnFailure=True)


def shared(name):
    return dict(Variable=f"@scenario/variables/{name}")


class Assault(battle.Scene):
    def players(self):
        """The attackers start at their ships, and the defenders at the houses."""
        return super().players() + [
            dict(name=f"defender_{team.lower()}_{i}", position=self.ground_position(*position), rotation=[0, 180, 0],
                 components=[dict(type="RespawnPoint", m_enable=False, m_respawnType="Player",
                                  m_mpRespawn=dict(m_teamType=team))])
            for team in TEAMS for i, position in enumerate(self.layout["Defenders"])]

    def groups(self):
        points = [f"@scenario/players/{point['name']}" for point in self.players()]
        shore = [point for point in points if "/defender_" not in point]
        return [dict(name=name, components=[dict(type="RespawnGroup", _respawnPoints=group)])
                for name, group in dict(shore=shore, village=[point for point in points if point not in shore]).items()]

    def tree(self):
        variables = dict(Attackers=("SharedTeamType", TEAMS[0]), Defenders=("SharedTeamType", TEAMS[1]),
                         Begin=("SharedFloat", 0.), Team1=("SharedFloat", ROUND), Team2=("SharedFloat", ROUND))
        variables["Sync Variables"] = "SharedStringList", ["Attackers", "Defenders"]
        rounds = step("battle", "Sequence", step("if this machine decides", "HasServerLogic"), *self.preparation(),
                      *self.round(), *self.restart(), *self.round(),
                      step("end", "ConcludeAssault", _team1Score=shared("Team1"), _team2Score=shared("Team2")),
                      ChecksAgain=False)
        return [dict(name="variables", children=[dict(name=name, components=[dict(type=kind, Value=value)])
                                                 for name, (kind, value) in variables.items()]),
                *self.groups(),
                step("assault", "AssaultRuleSet", step(  # these rules run on all machines, but only one machine decides
                    "all at once", "Parallel", step("never fails", "AlwaysSuccess", rounds),
                    # This repeater never ends, so the rules stay in force.
                    step("forever", "Repeater", step("any step", "HasServerLogic"))),
                     _defendingTeam=shared("Defenders"))]

    def preparation(self):
        bags = [f"@scenario/interactives/{entry['Name']}" for entry in self.layout["Interactives"]
                if entry["InteractiveType"] == "Loot"]
        return [self.starting_points(), self.villagers(), step("loot", "RespawnInteractiveGroups", _interactiveGroups=[
            dict(_countToEnable=len(bags), _points=bags)]),
                until("it begins", step("fight", "InBattleState", _battleState="Battle"))]

    def restart(self):
        """Resets everything for the second round, and swaps the teams."""
        return [step("other teams", "SwapTeams", _team1=shared("Attackers"), _team2=shared("Defenders")),
                until("all are out of the houses", step("nobody robs", "IsNoOneRobbing")),
                step("houses", "RestoreAllBuildings"), step("remove all", "DespawnCharacters", _despawnAll=True),
                *(step(f"free {i}", "CaptureControlPoint", _captureTeam=dict(Value="Neutral"), _controlPoint=point)
                  for i, point in enumerate(self.control_point_paths())), self.starting_points(), self.villagers()]

    def round(self):
        conditions = [step(f"has {i}", "IsControlPointCapturedByTeam", _controlPoint=point, _team=shared("Attackers"))
                      for i, point in enumerate(self.control_point_paths())]
        return [step("to their places", "TeleportPlayersToSpawn"),
                step("begin", "SaveCurrentBattleTime", _time=shared("Begin")),
                until("it is decided", step(
                    "end", "Selector", step("all taken", "Sequence", *conditions),
                    step("too late", "IsItTime", _startTime=shared("Begin"), _duration=dict(Value=ROUND)))),
                step("time", "SetAssaultTimeScore", _attackingTeam=shared("Attackers"), _roundStartTime=shared("Begin"),
                     _roundDuration=dict(Value=ROUND), _team1Score=shared("Team1"), _team2Score=shared("Team2"))]

    def starting_points(self):
        return step("places", "SetAssaultRespawnGroups", _attackingTeam=shared("Attackers"),
                    _defendingTeam=shared("Defenders"), _assaultGroups=dict(Value=["@scenario/shore"]),
                    _defenseGroups=dict(Value=["@scenario/village"]))

    def villagers(self):
        return step("villagers", "RespawnCharacters",
                    _respawnPoints=[f"@scenario/npcs/{entry['Name']}" for entry in self.layout["Npcs"]])

    def control_point_paths(self):
        return [f"@scenario/control_points/control_point_{i}" for i in range(len(self.control_points))]


def make(folder, name):
    text = layout_file(name).read_bytes()
    return battle.save(folder, name, Assault(name, json.loads(text)), text)
