#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/battle/session/ITarget.h"

namespace ZR_Core::Managers {

/// Gives every target of a battle its uid and finds it by that. Commands, sync records and replays name targets so.
class TargetController : public base::Object {
public:
    ActionNative<ITarget&> EventBeforeObjectDeregister;

    static constexpr uint32_t MaxTargetUid = 16383; ///< messages have 14 bits for it

    uint32_t LastTargetUid = 1; // the next one to be given
    BXDictionary<uint32_t, base::Ptr<ITarget>> Targets;

    /// Throws ArgumentException for a uid that is taken.
    void Register(ITarget& target, const ITargetConfigurationPoint& config);
    /// A new uid, for something that will be registered with it.
    uint32_t ReserveTargetUID();
    void OnBeforeDeregister(ITarget& target) { EventBeforeObjectDeregister.SafeInvoke(target); }
    void OnAfterDeregister(ITarget& target) { Targets.Remove(target.UID()); }

    /// Throws KeyNotFoundException for an unknown uid.
    base::Ptr<ITarget> GetUidTarget(uint32_t targetUid) const { return Targets[targetUid]; }
    /// None when the uid belongs to a target of another kind.
    template <class M> base::Ptr<M> GetUidTarget(uint32_t targetUid) const {
        return dynamic_cast<M*>(Targets[targetUid].Get());
    }
    /// None for an unknown uid.
    base::Ptr<ITarget> TryGetUidTarget(uint32_t targetUid) const;
    template <class M> base::Ptr<M> TryGetUidTarget(uint32_t targetUid) const {
        return dynamic_cast<M*>(TryGetUidTarget(targetUid).Get());
    }
};

}
