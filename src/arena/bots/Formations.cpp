/*
 * Keeps NPC units in formations with two maps: the one by group creates and holds the formations,
 * the one by unit finds them again.
 */
#include "arena/bots/Formations.h"

#include "arena/bots/CharacterController.h"

namespace Vevozu::Engine::AI {

void NpcFormationController::AddToNpcFormation(CharacterController& unit, int32_t groupId, bool isFollower) {
    if (groupId == 0) return;
    // A new entry holds null, so the group's first unit creates the formation.
    base::Ref<Formation>& formation = NpcFormations.GetOrAdd(groupId);
    if (!formation) formation = base::Make<Formation>();
    NpcFormationsByUnit.Add(&unit, formation);
    formation->AddUnit(unit, isFollower);
}

void NpcFormationController::RemoveFromNpcFormation(CharacterController& unit) {
    const base::Ptr<Formation> formation = TryGetNpcFormation(unit);
    if (!formation) return;
    // An emptied formation stays in NpcFormations, so a unit that is added to the group later
    // joins the same object.
    NpcFormationsByUnit.Remove(&unit);
    formation->RemoveUnit(unit);
}

base::Ptr<NpcFormationController::Formation>
NpcFormationController::TryGetNpcFormation(CharacterController& unit) const {
    const auto* found = NpcFormationsByUnit.Find(&unit);
    return found ? base::Ptr<Formation>(*found) : nullptr;
}

void NpcFormationController::Dispose() {
    for (const auto& [group, formation] : NpcFormations) formation->Dispose();
    NpcFormations.Clear();
    NpcFormationsByUnit.Clear();
}

}
