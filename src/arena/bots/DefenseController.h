#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/session/ITarget.h"

#include <unordered_set>

namespace Vevozu::Engine::AI {

class BehaviourManager;

/// Sends guards to the object that they defend when it is hit. Each guard comes once in a battle.
class DefenseController : public base::Object {
public:
    struct DefenseGroup {
        int32_t Id = 0; ///< the group that the target itself belongs to
        BXList<int32_t> DefenderGroupIds;
        base::Ptr<ITarget> Target;
        base::Ptr<ITargetGroupDefend> Source;
    };

    explicit DefenseController(BehaviourManager& behaviourManager) : _behaviourManager(behaviourManager) {}

    /// T is a target that can be defended. Group 0 means none.
    template <class T> void AddGroupTarget(T& target, int32_t id, const BXList<int32_t>& defenderGroupIds) {
        Add({id, defenderGroupIds, &target, &target});
    }
    void RemoveGroupTarget(const ITarget& target);
    void ChangeDefenseTarget(int32_t groupId, Vector3f point);
    void Dispose();

private:
    void Add(DefenseGroup group);
    void OnDefenseTriggered(ITargetGroupDefend& attacked);

    BehaviourManager& _behaviourManager;
    BXDictionary<uint32_t, DefenseGroup> _defendersByTargets; // by UID
    BXDictionary<int32_t, uint32_t> _targetsByGroupId;
    std::unordered_set<uint32_t> _triggeredDefenders;
};

}
