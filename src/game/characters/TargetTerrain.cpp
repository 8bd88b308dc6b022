/*
 * Implements the comparisons, texts and checks of the two targets; a door target asks its house on
 * each call and stores no result, so its answers follow the current state of the house.
 */
#include "game/characters/TargetTerrain.h"

#include "base/Format.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/Character.h"

bool TargetTerrain::Equals(const ITarget& other) const {
    // The type is checked first, so a door at the same position is not equal. UIDs are not
    // compared.
    return dynamic_cast<const TargetTerrain*>(&other) &&
           Mathf::IsNearZero(Vector3f::Distance(other.Position(), m_position));
}

std::string TargetTerrain::ToString() const { return "TargetTerrain_" + m_position.ToString("N2"); }

// The UID is the ID of the house, which lets a snapshot find the house again.
RobDoorTarget::RobDoorTarget(::RobBuilding& robBuilding)
    : RobBuilding(&robBuilding), m_uid(static_cast<uint32_t>(robBuilding.Desc->ID())) {}

bool RobDoorTarget::IsValid() const { return RobBuilding->CanRobBuilding(); }
bool RobDoorTarget::HasValidPosition() const { return static_cast<bool>(RobBuilding->Desc); }
Vector3f RobDoorTarget::Position() const { return RobBuilding->Desc->WayPointPosition(); }
Quaternion RobDoorTarget::Rotation() const { return RobBuilding->Desc->WayPointRotation(); }

bool RobDoorTarget::IsPossibleToInteractBy(const Character& character) const {
    const auto session = GameProgram().Session();
    return !IsAnyFinish(session->SessionState()) && !character.IsContinualInteractBlocked() && IsValid();
}

bool RobDoorTarget::Equals(const ITarget& other) const {
    const auto* door = dynamic_cast<const RobDoorTarget*>(&other);
    // Compares the houses, so a changed UID doesn't matter.
    return door && door->RobBuilding == RobBuilding;
}

std::string RobDoorTarget::ToString() const { return "RobDoorTarget_" + base::ToText(m_uid); }
