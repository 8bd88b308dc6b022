#pragma once

#include "core/math/Quaternion.h"
#include "game/battle/BattleKinds.h"
#include "game/data/balance/Loot.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Combat.h"

#include <filesystem>

// Where things stand in an arena: content/arenas/NAME.json. The scripts in art/ make the arena's scene of it, which the
// game loads. Tests read the file itself, to see that the places in it are possible and that the scene has them.
//
// Metres, seen from the shore: X to the right, Z inland, Y up from the water. Turns are in degrees: who has 0 looks
// inland, who has 90 to the right. Models are made in a right-handed space, where X points to the left.

namespace ZR_Core::World {

/// [X, Z] on the ground.
struct ArenaPoint {
    float X = 0, Z = 0;
    RECORD(ArenaPoint)
};

/// A trodden way.
struct ArenaWay {
    float HalfWidth = 1;
    BXList<ArenaPoint> Points;
    RECORD(ArenaWay)
};
/// A trodden place.
struct ArenaYard {
    float Radius = 0;
    ArenaPoint At;
    RECORD(ArenaYard)
};

struct ArenaGround {
    BXList<ArenaPoint> Shore;   // where the water ends, from left to right
    BXList<ArenaPoint> Heights; // [metres inland, metres up], with straight slopes between; cliffs stand around
    BXList<ArenaPoint> Field;   // its outline; nobody gets out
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

/// Something with a place of its own. No two in an arena share a name.
struct ArenaObject {
    std::string Name;
    ArenaPoint At;
    std::optional<float> Height; // where it doesn't stand on the ground
    float Turn = 0;
    RECORD(ArenaObject)
};

/// A house that can be robbed. Its door is in the middle of its front.
struct ArenaHouse : ArenaObject {
    int32_t Id = 1;
    float Length = 0, Width = 0; // from front to back, and across
    std::string Look;
    RobBuildingType BuildingType = RobBuildingType::Poor;
    bool AllowKeyGeneration = false; // the battle's key may be in it
    float GuardSpawnCooldown = 2;

    ArenaPoint Door() const { return InFront(0, 0); }
    ArenaPoint WayPoint() const { return InFront(0, 1.4f); }      // where robbers stand before and after
    ArenaPoint SpawnPoint() const { return InFront(1.5f, 1.4f); } // where its guards come out
    RECORD(ArenaHouse)

private:
    ArenaPoint InFront(float right, float forward) const;
};

/// Its bow lies on the beach.
struct ArenaDrakkar : ArenaObject {
    TeamType Team = TeamType::Neutral;
    RECORD(ArenaDrakkar)
};

/// Where a player's hero comes into the battle.
struct ArenaPlayerPoint : ArenaObject {
    TeamType Team = TeamType::Neutral;
    std::string Drakkar;
    bool IsDefaultTutorialPoint = true; // it is open from the beginning of the tutorial
    RECORD(ArenaPlayerPoint)
};

struct ArenaNpc : ArenaObject {
    CharacterViewType ViewType = CharacterViewType::Axefighter;
    ::UniqueBehaviourType UniqueBehaviourType = ::UniqueBehaviourType::None;
    float MaxPatrolRadius = 6;
    int32_t CountPatrolPoints = 4;
    float MinDistBetweenPatrolPoints = 3;
    std::string Route;           // or he finds points around him
    std::string Owner;           // the NPC that he protects
    BXList<std::string> Defends; // NPCs and breakables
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
    BXList<int32_t> DestroyLevels; // the hits that are left when it looks worse, from the first look on
    RECORD(ArenaBreakable)
};

/// What can be taken, opened or lit.
struct ArenaInteractive : ArenaObject {
    ::InteractiveType InteractiveType = ::InteractiveType::Loot;
    bool IsPrespawned = false; // there from the beginning, or the scenario brings it
    uint32_t ScenarioId = 0;
    bool IsBurning = true;
    float RespawnTime = 5;
    float CooldownTime = 0;
    ZR_Core::LootType LootType = ZR_Core::LootType::Poor;
    RECORD(ArenaInteractive)
};

/// Corners go round the area, which has no dents.
struct ArenaArea {
    BXList<ArenaPoint> Corners;
    RECORD(ArenaArea)
};
struct ArenaZone : ArenaArea {
    BattleZone Type{};
    RECORD(ArenaZone)
};
/// How near a torchbearer is to the drakkars of a team: 0 is nearest, 3 far away.
struct ArenaFireZone : ArenaArea {
    int32_t Team1AlarmLevel = 3, Team2AlarmLevel = 3;
    RECORD(ArenaFireZone)
};

/// Things that only stand there, though nobody gets through them.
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
    BXList<ArenaPoint> PointsOfInterest; // where bots without a task go
    BXList<ArenaBreakable> Breakables;
    BXList<ArenaProps::Place> Jars; // which break when somebody runs into them
    BXList<ArenaInteractive> Interactives;
    BXList<ArenaZone> Zones;
    BXList<ArenaFireZone> FireZones;
    BXList<ArenaProps> Props;
    BXList<ArenaPoint> ControlPoints; // sacred places
    BXList<ArenaPoint> Defenders;     // where those come in who defend the village

    /// Throws JsonException with all that the file has and an arena hasn't.
    static Arena Load(const std::filesystem::path& path);

    float GroundHeight(ArenaPoint point) const;
    Vector3f OnGround(ArenaPoint point) const { return {point.X, GroundHeight(point), point.Z}; }

    /// Whether somebody of this size can stand there. Breakables and gates aren't in his way.
    bool IsFree(ArenaPoint point, float radius) const;
    BattleZone ZonesAt(ArenaPoint point) const;
    int32_t FireAlarmLevel(ArenaPoint point, TeamType torchbearerTeam) const;

    RECORD(Arena)
};

}

using ZR_Core::World::Arena;
