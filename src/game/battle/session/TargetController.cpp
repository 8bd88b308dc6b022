#include "game/battle/session/TargetController.h"

namespace ZR_Core::Managers {

void TargetController::Register(ITarget& target, const ITargetConfigurationPoint& config) {
    target.SetUID(config.GetUID() == NoUID ? LastTargetUid++ : config.GetUID());
    Targets.Add(target.UID(), &target);
}

base::Ptr<ITarget> TargetController::TryGetUidTarget(uint32_t targetUid) const {
    const auto* target = Targets.Find(targetUid);
    return target ? *target : nullptr;
}

}
