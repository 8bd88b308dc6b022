#pragma once

#include "base/Record.h"

// The current actions of a character, as sent to players who join a battle.

namespace ZR_Core::SyncData {

struct ProcessRobbingSyncData {
    bool IsRobbing = false; // if false, the rest isn't sent
    bool RobbingStarted = false;
    bool RobbingDoorBreaked = false;
    bool RobbingAnimationStarted = false;
    bool RobbingHouseEntered = false;
    bool RobbingEndAnimationStarted = false;
    bool RobbingEnded = false;
    int32_t RobbingBuildingID = 0;
    bool StartFinishingRobbing = false; // the robber comes out of the house
    WIRE_RECORD(ProcessRobbingSyncData)
};

struct ModeControllerSyncData {
    SyncData::ProcessRobbingSyncData ProcessRobbingSyncData;
    int32_t CurTaskID = 0;
    float CurTaskTime = 0;          // 0 to 1
    bool GamepadLockActive = false; // the player is aiming
    WIRE_RECORD(ModeControllerSyncData)
};

struct LocomotionStateSyncData {
    bool HitImmuneStartBlock = false; // set by some blocks; no rule uses it
    // In battle time. While the character is immune, usual hits don't interrupt it. During a shock, it can't end its
    // reaction to a hit early.
    float HitImmuneTimeStart = 0;
    float HitImmuneTimeEnd = 0;
    float ShockTimeStart = 0;
    float ShockTimeEnd = 0;
    WIRE_RECORD(LocomotionStateSyncData)
};

struct LocomotionSyncData {
    SyncData::ModeControllerSyncData ModeControllerSyncData;
    SyncData::LocomotionStateSyncData LocomotionStateSyncData;
    int32_t NavMeshAgentEnableCounter = 0; // ignored by receivers
    bool NeedApply = false;                // false for a new character, which isn't doing anything yet
    WIRE_RECORD(LocomotionSyncData)
};

}

using ZR_Core::SyncData::LocomotionStateSyncData;
using ZR_Core::SyncData::LocomotionSyncData;
using ZR_Core::SyncData::ModeControllerSyncData;
using ZR_Core::SyncData::ProcessRobbingSyncData;
