#pragma once

#include "core/math/Quaternion.h"
#include "game/battle/BattleKinds.h"
#include "game/data/balance/Loot.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Combat.h"

#include <filesystem>

// The layout of an arena: content/arenas/NAME.json. From this file, the scripts in art/ generate the scene that the
// game loads. Tests read the file itself, to check that the positions in it are possible and match the scene.
//
// Lengths are in metres. Seen from the shore, X points to the right, Z inland, and Y up from the water. Rotations are
// in degrees: 0 faces inland, 90 to the right.

namespace ZR_Core::World {

/// [X, Z] on the ground.
struct ArenaPoint {
    float X = 0, Z = 0;
    RECORD(ArenaPoint)
};

/// A trodden path.
struct ArenaWay {
    float HalfWidth = 1;
    BXList<ArenaPoint> Points;
    RECORD(ArenaWay)
};
/// A round trodden area.
struct ArenaYard {
    float Radius = 0;
    ArenaPoint At;
    RECORD(ArenaYard)
};

struct ArenaGround {
    BXList<ArenaPoint> Shore;   // the edge of the water, from left to right
    BXList<ArenaPoint> Heights; // [metres inland, metres up], with straight slopes in between
    BXList<ArenaPoint> Field;   // the outline of the playable area
    BXList<ArenaWay> Ways;
    BXList<ArenaYard> Yards;
    RECORD(ArenaGround)
};

/// A palisade.
struct ArenaWall {
    float Height = 0;
    BXList<ArenaPoint> Points;
    RECORD(ArenaWall)
};

/// An object with a position of its own. All names in an arena are unique.
struct ArenaObject {
    std::string Name;
    ArenaPoint At;
    std::optional<float> Height; // if it isn't on the ground
    float Turn = 0;
    RECORD(ArenaObject)
};

/// A house that can be robbed. The door is in the middle of the front.
struct ArenaHouse : ArenaObject {
    int32_t Id = 1;
    float Length = 0, Width = 0; // from front to back, and from side to side
    std::string Look;
    RobBuildingType BuildingType = RobBuildingType::Poor;
    bool AllowKeyGeneration = false; // it may contain the battle's key
    float GuardSpawnCooldown = 2;

    ArenaPoint Door() const { return InFront(0, 0); }
    ArenaPoint WayPoint() const { return InFront(0, 1.4f); }      // where robbers stand before and after the robbery
    ArenaPoint SpawnPoint() const { return InFront(1.5f, 1.4f); } // where the guards spawn
    RECORD(ArenaHouse)

private:
    ArenaPoint InFront(float right, float forward) const;
};

/// A ship, with its bow on the beach.
struct ArenaDrakkar : ArenaObject {
    TeamType Team = TeamType::Neutral;
    RECORD(ArenaDrakkar)
};

/// A spawn point for players' heroes.
struct ArenaPlayerPoint : ArenaObject {
    TeamType Team = TeamType::Neutral;
    std::string Drakkar;
    bool IsDefaultTutorialPoint = true; // available from the start of the tutorial
    RECORD(ArenaPlayerPoint)
};

struct ArenaNpc : ArenaObject {
    CharacterViewType ViewType = CharacterViewType::Axefighter;
    ::UniqueBehaviourType UniqueBehaviourType = ::UniqueBehaviourType::None;
    float MaxPatrolRadius = 6;
    int32_t CountPatrolPoints = 4;
    float MinDistBetweenPatrolPoints = 3;
    std::string Route;           // if empty, the NPC chooses points around itself
    std::string Owner;           // the NPC that this one protects
    BXList<std::string> Defends; // names of NPCs and breakable objects
    RECORD(ArenaNpc)
};

struct ArenaRoute {
    std::string Name;
    BXList<ArenaPoint> Points;
    RECORD(ArenaRoute)
};

struct ArenaBreakable : ArenaObject {
    BreakableViewType BreakableType = BreakableViewType::Barrel;
    std::string Look;
    TeamType Team = TeamType::Neutral;
    int32_t Durability = 1;        // hits
    BXList<int32_t> DestroyLevels; // the remaining hits at which each appearance begins, the intact one first
    RECORD(ArenaBreakable)
};

/// An object that can be picked up, opened or lit.
struct ArenaInteractive : ArenaObject {
    ::InteractiveType InteractiveType = ::InteractiveType::Loot;
    bool IsPrespawned = false; // exists from the start; otherwise the scenario spawns it
    uint32_t ScenarioId = 0;
    bool IsBurning = true;
    float RespawnTime = 5;
    float CooldownTime = 0;
    ZR_Core::LootType LootType = ZR_Core::LootType::Poor;
    RECORD(ArenaInteractive)
};

/// A convex area, with its corners in order.
struct ArenaArea {
    BXList<ArenaPoint> Corners;
    RECORD(ArenaArea)
};
struct ArenaZone : ArenaArea {
    BattleZone Type{};
    RECORD(ArenaZone)
};
/// How close a torchbearer is to each team's ships: 0 is closest, 3 is far away.
struct ArenaFireZone : ArenaArea {
    int32_t Team1AlarmLevel = 3, Team2AlarmLevel = 3;
    RECORD(ArenaFireZone)
};

/// Decorations that block the way.
struct ArenaProps {
    /// [X, Z, degrees]
    struct Place {
        float X = 0, Z = 0, Turn = 0;
        RECORD(Place)
    };
    std::string Kind;
    float Radius = 0;
    TeamType Team = TeamType::Neutral;
    BXList<Place> Places;
    RECORD(ArenaProps)
};

struct Arena {
    ArenaGround Ground;
    BXList<ArenaWall> Walls;
    BXList<ArenaHouse> Houses;
    BXList<ArenaDrakkar> Drakkars;
    BXList<ArenaPlayerPoint> PlayerPoints;
    BXList<ArenaNpc> Npcs;
    BXList<ArenaRoute> Routes;
    BXList<ArenaPoint> PointsOfInterest; // destinations of bots without a task
    BXList<ArenaBreakable> Breakables;
    BXList<ArenaProps::Place> Jars; // which break when a character runs into them
    BXList<ArenaInteractive> Interactives;
    BXList<ArenaZone> Zones;
    BXList<ArenaFireZone> FireZones;
    BXList<ArenaProps> Props;
    BXList<ArenaPoint> ControlPoints;
    BXList<ArenaPoint> Defenders; // spawn points of the village's defenders

    /// Throws JsonException with a list of all unknown members.
    static Arena Load(const std::filesystem::path& path);

    float GroundHeight(ArenaPoint point) const;
    Vector3f OnGround(ArenaPoint point) const { return {point.X, GroundHeight(point), point.Z}; }

    /// True if a character of this size can stand there. Breakable objects and gates don't block it, but the towers
    /// beside a gate do.
    bool IsFree(ArenaPoint point, float radius) const;
    BattleZone ZonesAt(ArenaPoint point) const;
    int32_t FireAlarmLevel(ArenaPoint point, TeamType torchbearerTeam) const;

    RECORD(Arena)
};

}

using ZR_Core::World::Arena;
