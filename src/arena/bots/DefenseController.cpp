/*
 * Calls groups of NPCs to the defence of a character that triggers its defence event. Each group
 * has one current character, found by group id, while the full group data is found by the
 * character's UID. When the event fires, the position of the attacked character is written to the
 * tree of each defending group's current character.
 */
#include "arena/bots/DefenseController.h"

#include "arena/bots/BehaviourManager.h"

namespace Vevozu::Engine::AI {

void DefenseController::Add(DefenseGroup group) {
    // Id 0 means no group, so such a character doesn't call its defenders either.
    if (group.Id == 0) return;
    const uint32_t uid = group.Target->UID();
    group.Source->EventDefenseTriggered += Method<&DefenseController::OnDefenseTriggered>(this);
    _objectsByGroupId.Set(group.Id, uid); // replaces the previous character of the group, which is dying
    // Must come last, because the group is moved from.
    _defendersByTargets.Add(uid, std::move(group));
}

void DefenseController::RemoveGroupTarget(const ITarget& target) {
    const DefenseGroup* group = _defendersByTargets.Find(target.UID());
    if (!group) return;
    group->Source->EventDefenseTriggered -= Method<&DefenseController::OnDefenseTriggered>(this);
    const uint32_t* current = _objectsByGroupId.Find(group->Id);
    // If group 5 has passed from character 9 to character 12, removing 9 must leave the entry for
    // 12.
    if (current && *current == target.UID()) _objectsByGroupId.Remove(group->Id);
    _defendersByTargets.Remove(target.UID());
}

void DefenseController::OnDefenseTriggered(ITargetGroupDefend& attacked) {
    const auto& target = dynamic_cast<const ITarget&>(attacked);
    const DefenseGroup* group = _defendersByTargets.Find(target.UID());
    if (!group || !target.HasValidPosition()) return;
    for (const int32_t groupId : group->DefenderGroupIds) ChangeDefenseTarget(groupId, target.Position());
}

void DefenseController::ChangeDefenseTarget(int32_t groupId, Vector3f point) {
    const uint32_t* defender = _objectsByGroupId.Find(groupId);
    // The insertion succeeds only once per defender, so the first point is kept and later triggers
    // don't redirect it.
    if (!defender || !_triggeredDefenders.insert(*defender).second) return;
    _behaviourManager.SetNpcVariable(*defender, BehaviourUtils::DefensePoint, point);
}

void DefenseController::Dispose() {
    // Unsubscribes while the groups still exist, as they hold the event sources.
    for (const auto& [uid, group] : _defendersByTargets)
        group.Source->EventDefenseTriggered -= Method<&DefenseController::OnDefenseTriggered>(this);
    _defendersByTargets.Clear();
    _objectsByGroupId.Clear();
    _triggeredDefenders.clear();
}

}
