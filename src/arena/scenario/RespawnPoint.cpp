/*
 * Converts a spawn point placed in the scene into CharacterRespawnData. For an NPC, the data
 * starts from what RespawnControllerServer provides for the view type, and the point's place,
 * patrol, group and behaviour settings are written over it. For players it starts empty; both
 * kinds then get the point's name.
 */
#include "arena/scenario/RespawnPoint.h"

#include "base/Describe.h"
#include "game/characters/respawn/RespawnController.h"

DESCRIBE(NPCRespawn, m_viewType, m_uniqueBehaviourType, m_maxPatrolRadius, m_countPatrolPoints,
         m_minDistBetweenPatrolPoints, m_defTargets, m_wayPoints, m_owner)
DESCRIBE(MPRespawn, m_teamType)
DESCRIBE(RespawnPoint, Base<engine::Component>, m_enable, m_defaultTutorialPoint, m_drakarPoint, m_respawnType,
         m_npcRespawn, m_mpRespawn)

CharacterRespawnData NPCRespawn::ToRespawnData(Vector3f position, Quaternion rotation) const {
    CharacterRespawnData data = RespawnControllerServer::NewNPC(m_viewType);
    data.Position = position;
    // Turns the rotation into a facing direction; an unrotated point faces Vector3f::forward.
    data.TargetDir = rotation * Vector3f::forward;
    ZR_Core::NPCConfigurationData& config = data.NPCConfig;
    config.MaxPatrolRadius = m_maxPatrolRadius;
    config.CountPatrolPoints = m_countPatrolPoints;
    config.MinDistBetweenPatrolPoints = m_minDistBetweenPatrolPoints;
    // The group ids and the protector flag are read at this moment, so the scenario must set them
    // before the conversion.
    config.DefenseGroupId = DefenseGroupId;
    config.DefendersGroupIds = DefendersGroupIds;
    config.UniqueBehaviourType = m_uniqueBehaviourType;
    config.OwnerGroupId = OwnerGroupId;
    config.OwnerProtector = Protector;
    // Without way points the configuration keeps what NewNPC gave it.
    if (m_wayPoints) config.WayPoints = m_wayPoints->Points();
    return data;
}

CharacterRespawnData RespawnPoint::ToRespawnData() const {
    CharacterRespawnData data =
        IsForPlayers() ? CharacterRespawnData() : m_npcRespawn.ToRespawnData(Position(), Rotation());
    data.RespawnPointName = Name();
    return data;
}

namespace Vevozu::Engine {

DESCRIBE(RespawnGroup, Base<engine::Component>, _respawnPoints)

}
