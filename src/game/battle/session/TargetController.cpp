#include "game/battle/session/TargetController.h"

namespace ZR_Core::Managers {

void TargetController::Register(ITarget& target, const ITargetConfigurationPoint& config) {
    target.SetUID(config.GetUID() == NoUID ? ReserveTargetUID() : config.GetUID());
    Targets.Add(target.UID(), &target);
}

uint32_t TargetController::ReserveTargetUID() {
    // Despite its name, LastTargetUid is the next one to assign. After the maximum, it restarts at the first free UID.
    if (LastTargetUid > MaxTargetUid)
        for (LastTargetUid = 1; Targets.ContainsKey(LastTargetUid);) LastTargetUid++;
    return LastTargetUid++;
}

base::Ptr<ITarget> TargetController::TryGetUidTarget(uint32_t targetUid) const {
    const auto* target = Targets.Find(targetUid);
    return target ? *target : nullptr;
}

}
