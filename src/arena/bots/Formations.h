#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/battle/Forward.h"

namespace Vevozu::Engine::AI {

class CharacterController;

/// A member of a formation: the leader or a follower.
struct IFormationUnit {
    virtual ~IFormationUnit() = default;
    virtual CharacterHuman& Character() const = 0;
    virtual void OnFollowerRegistered(IFormationUnit& follower, bool registered) = 0;
    virtual void OnMasterRegistered(IFormationUnit& leader, bool registered) = 0;
};

/// A leader and its followers. Notifies them about each other.
template <class T> class CharacterFormation : public base::Object {
public:
    ActionNative<T&, bool> EventLeaderChanged; ///< false: no longer the leader
    base::Ptr<T> Leader;
    const BXList<base::Ptr<T>>& Followers() const noexcept { return _followers; }

    void AddUnit(T& unit, bool asFollower) {
        if (asFollower) {
            _followers.Add(&unit);
            if (Leader) NotifyBoth(unit, *Leader, /*registered*/ true);
            return;
        }
        Leader = &unit;
        for (int32_t i = 0; i < _followers.Count(); i++) NotifyBoth(*_followers[i], unit, /*registered*/ true);
        EventLeaderChanged.SafeInvoke(unit, true);
    }
    void RemoveUnit(T& unit) {
        if (Leader == &unit) {
            for (int32_t i = 0; i < _followers.Count(); i++) NotifyBoth(*_followers[i], unit, /*registered*/ false);
            Leader = nullptr;
            EventLeaderChanged.SafeInvoke(unit, false);
            return;
        }
        _followers.Remove(&unit);
        if (Leader) NotifyBoth(unit, *Leader, /*registered*/ false);
    }
    /// The previous leader becomes a follower.
    void ReassignLeader(T& newLeader) {
        RemoveUnit(newLeader);
        if (const base::Ptr<T> previousLeader = Leader) {
            RemoveUnit(*previousLeader);
            AddUnit(*previousLeader, /*asFollower*/ true);
        }
        AddUnit(newLeader, /*asFollower*/ false);
    }
    /// Doesn't notify the members.
    void Dispose() {
        _followers.Clear();
        Leader = nullptr;
    }

private:
    static void NotifyBoth(T& follower, T& leader, bool registered) {
        follower.OnMasterRegistered(leader, registered);
        leader.OnFollowerRegistered(follower, registered);
    }

    BXList<base::Ptr<T>> _followers;
};

/// The formations of NPCs. Each NPC is in one formation at most.
class NpcFormationController {
public:
    using Formation = CharacterFormation<CharacterController>;

    BXDictionary<int32_t, base::Ref<Formation>> NpcFormations; ///< by group ID
    BXDictionary<base::Ptr<CharacterController>, base::Ref<Formation>> NpcFormationsByUnit;

    /// Does nothing if `groupId` is 0.
    void AddToNpcFormation(CharacterController& unit, int32_t groupId, bool isFollower);
    void RemoveFromNpcFormation(CharacterController& unit);
    base::Ptr<Formation> TryGetNpcFormation(CharacterController& unit) const;
    void Dispose();
};

}
