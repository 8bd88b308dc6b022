#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/session/ITarget.h"

#include <unordered_set>

namespace Vevozu::Engine::AI {

class BehaviourManager;

/// When a guarded character is hit, or a guarded gate, barrel or box breaks, sends its guards there. Each guard is only
/// sent once in a battle.
///
/// Objects refer to each other by group ID. Each group has only one object, but a new guard can replace a dying one.
/// Each object has a list of the groups that defend it.
class DefenseController : public base::Object {
public:
    struct DefenseGroup {
        int32_t Id = 0;                   ///< the group that the target itself is in
        BXList<int32_t> DefenderGroupIds; ///< the groups that defend the target
        base::Ptr<ITarget> Target;
        base::Ptr<ITargetGroupDefend> Source; ///< the same object; raises the event that calls its guards
    };

    explicit DefenseController(BehaviourManager& behaviourManager) : _behaviourManager(behaviourManager) {}

    /// T is an ITarget and an ITargetGroupDefend. Does nothing if the ID is 0.
    template <class T> void AddGroupTarget(T& target, int32_t id, const BXList<int32_t>& defenderGroupIds) {
        Add({id, defenderGroupIds, &target, &target});
    }
    void RemoveGroupTarget(const ITarget& target);
    /// Sends the group to the point, unless it has already been sent somewhere.
    void ChangeDefenseTarget(int32_t groupId, Vector3f point);
    void Dispose();

private:
    void Add(DefenseGroup group);
    void OnDefenseTriggered(ITargetGroupDefend& attacked);

    BehaviourManager& _behaviourManager;
    BXDictionary<uint32_t, DefenseGroup> _defendersByTargets; // by the target's UID
    BXDictionary<int32_t, uint32_t> _objectsByGroupId;        // the UID of the group's current object
    std::unordered_set<uint32_t> _triggeredDefenders;         // the UIDs of the guards that were already sent
};

}
