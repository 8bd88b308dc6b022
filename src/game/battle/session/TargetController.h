#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/battle/session/ITarget.h"

namespace ZR_Core::Managers {

/// Assigns a UID to every target of a battle and finds targets by UID. Commands, sync records and replays refer to
/// targets by these UIDs.
class TargetController : public base::Object {
public:
    ActionNative<ITarget&> EventBeforeObjectDeregister;

    static constexpr uint32_t MaxTargetUid = 16383; ///< messages use 14 bits for it

    uint32_t LastTargetUid = 1; // the next UID to assign
    BXDictionary<uint32_t, base::Ptr<ITarget>> Targets;

    /// Throws ArgumentException if the UID is already in use.
    void Register(ITarget& target, const ITargetConfigurationPoint& config);
    /// Returns a new UID for a target that will be registered later.
    uint32_t ReserveTargetUID();
    void OnBeforeDeregister(ITarget& target) { EventBeforeObjectDeregister.SafeInvoke(target); }
    void OnAfterDeregister(ITarget& target) { Targets.Remove(target.UID()); }

    /// Throws KeyNotFoundException for an unknown UID.
    base::Ptr<ITarget> GetUidTarget(uint32_t targetUid) const { return Targets[targetUid]; }
    /// Returns null if the UID belongs to a target of another type.
    template <class M> base::Ptr<M> GetUidTarget(uint32_t targetUid) const {
        return dynamic_cast<M*>(Targets[targetUid].Get());
    }
    /// Returns null for an unknown UID.
    base::Ptr<ITarget> TryGetUidTarget(uint32_t targetUid) const;
    template <class M> base::Ptr<M> TryGetUidTarget(uint32_t targetUid) const {
        return dynamic_cast<M*>(TryGetUidTarget(targetUid).Get());
    }
};

}
