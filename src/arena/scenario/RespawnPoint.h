#pragma once

#include "arena/scenario/ScenePoints.h"
#include "game/characters/respawn/CharacterRespawnData.h"

using ZR_Core::CharacterRespawnData;

class RespawnPoint;

/// The settings of the NPC that appears at a spawn point.
struct NPCRespawn {
    // Set by the scenario, see NPCConfigurationData:
    int32_t DefenseGroupId = 0;
    int32_t OwnerGroupId = 0;
    bool Protector = false;
    BXList<int32_t> DefendersGroupIds;

    CharacterViewType m_viewType = CharacterViewType::Axefighter;
    ::UniqueBehaviourType m_uniqueBehaviourType = ::UniqueBehaviourType::None;
    float m_maxPatrolRadius = 6;
    int32_t m_countPatrolPoints = 4;
    float m_minDistBetweenPatrolPoints = 3;
    BXList<engine::Handle<engine::SceneObject>> m_defTargets; ///< what the NPC defends
    engine::Handle<::WayPoints> m_wayPoints;
    engine::Handle<RespawnPoint> m_owner; ///< the spawn point of the NPC that this one protects

    /// The NPC gets the strength that the balance defines for this battle.
    CharacterRespawnData ToRespawnData(Vector3f position, Quaternion rotation) const;
    RECORD(NPCRespawn)
};

/// The team whose heroes use a spawn point for players.
struct MPRespawn {
    TeamType m_teamType = TeamType::Neutral;
    RECORD(MPRespawn)
};

/// A spawn point for characters.
class RespawnPoint final : public engine::Component {
public:
    INNER_ENUM(CharacterRespawnType, int32_t, NPC = 1, Player)

    ActionNative<RespawnPoint&, ::Character&> EventCharacterSpawn;
    uint32_t SpawnedCharacterId = NoUID; ///< the character that was spawned last
    ::NPCRespawn& NPCRespawn() noexcept { return m_npcRespawn; }

    bool IsEnabled() const noexcept { return m_enable; }
    void SetEnabled(bool enabled) noexcept { m_enable = enabled; }
    /// The tutorial battle and the benchmark start with only these points enabled.
    bool IsDefaultTutorialPoint() const noexcept { return m_defaultTutorialPoint; }
    const engine::Handle<::DrakarPoint>& DrakarPoint() const noexcept { return m_drakarPoint; }
    bool IsForPlayers() const noexcept { return m_respawnType == CharacterRespawnType::Player; }
    /// Neutral for NPCs.
    TeamType Team() const noexcept { return IsForPlayers() ? m_mpRespawn.m_teamType : TeamType::Neutral; }
    Vector3f Position() const { return GetObject().Position(); }
    Quaternion Rotation() const { return GetObject().Rotation(); }
    CharacterRespawnData ToRespawnData() const;
    RECORD(RespawnPoint)

private:
    bool m_enable = true;
    bool m_defaultTutorialPoint = false;
    engine::Handle<::DrakarPoint> m_drakarPoint;
    CharacterRespawnType m_respawnType = CharacterRespawnType::NPC;
    ::NPCRespawn m_npcRespawn;
    MPRespawn m_mpRespawn;
};

namespace Vevozu::Engine {

/// Spawn points that the scenario uses together.
class RespawnGroup final : public engine::Component {
public:
    const BXList<engine::Handle<RespawnPoint>>& RespawnPoints() const noexcept { return _respawnPoints; }
    RECORD(RespawnGroup)

private:
    BXList<engine::Handle<RespawnPoint>> _respawnPoints;
};

}
