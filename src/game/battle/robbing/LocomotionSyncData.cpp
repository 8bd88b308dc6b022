#include "game/battle/robbing/LocomotionSyncData.h"

#include "base/DescribeWire.h"

namespace ZR_Core::SyncData {

DESCRIBE(ProcessRobbingSyncData, IsRobbing, RobbingStarted, RobbingDoorBreaked, RobbingAnimationStarted,
         RobbingHouseEntered, RobbingEndAnimationStarted, RobbingEnded, RobbingBuildingID, StartFinishingRobbing)

void ProcessRobbingSyncData::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(IsRobbing);
    if (!IsRobbing) return;
    for (const bool step : {RobbingStarted, RobbingDoorBreaked, RobbingAnimationStarted, RobbingHouseEntered,
                            RobbingEndAnimationStarted, RobbingEnded})
        writer.Write(step);
    writer.Write(RobbingBuildingID);
    writer.Write(StartFinishingRobbing);
}

void ProcessRobbingSyncData::ReadFrom(base::BinaryReader& reader) {
    reader.Read(IsRobbing);
    if (!IsRobbing) return;
    for (bool* step : {&RobbingStarted, &RobbingDoorBreaked, &RobbingAnimationStarted, &RobbingHouseEntered,
                       &RobbingEndAnimationStarted, &RobbingEnded})
        reader.Read(*step);
    reader.Read(RobbingBuildingID);
    reader.Read(StartFinishingRobbing);
}

DESCRIBE_WIRE(ModeControllerSyncData, ProcessRobbingSyncData, CurTaskID, CurTaskTime, GamepadLockActive)
DESCRIBE_WIRE(LocomotionStateSyncData, HitImmuneStartBlock, HitImmuneTimeStart, HitImmuneTimeEnd, ShockTimeStart,
              ShockTimeEnd)
DESCRIBE_WIRE(LocomotionSyncData, ModeControllerSyncData, LocomotionStateSyncData, NavMeshAgentEnableCounter, NeedApply)

}
