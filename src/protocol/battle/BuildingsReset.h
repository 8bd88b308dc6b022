#pragma once

#include "game/battle/robbing/RobBuilding.h"
#include "protocol/core/CommandBases.h"

namespace ZR_MultiplayerCore {

/// The battle host has repaired all buildings: doors are closed, and houses contain this loot.
struct CmdResetAllBuildingsDesc : CmdDesc {
    BXList<RobBuildingInfo> RobBuildingInfos;
    WIRE_RECORD(CmdResetAllBuildingsDesc)
};

}
