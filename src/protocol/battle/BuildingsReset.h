#pragma once

#include "game/battle/robbing/RobBuilding.h"
#include "protocol/core/CommandBases.h"

namespace ZR_MultiplayerCore {

/// The battle host has made all buildings whole again: doors are closed, and houses hold this.
struct CmdResetAllBuildingsDesc : CmdDesc {
    BXList<RobBuildingInfo> RobBuildingInfos;
    WIRE_RECORD(CmdResetAllBuildingsDesc)
};

}
