#pragma once

#include "game/data/kinds/Metagame.h"
#include "protocol/core/CommandBases.h"

// The player has watched an advert, so that something in his village takes less time.

namespace ZR_MultiplayerCore {

struct CmdSpeedUpUpgradeForAdDesc : CmdJsonDesc {
    VillageBuildingType BuildingType{};
    RECORD(CmdSpeedUpUpgradeForAdDesc)
};
struct CmdSpeedUpCraftForAdDesc : CmdJsonDesc {
    VillageBuildingType BuildingType{};
    int32_t ProcessId = 0; ///< in that building
    RECORD(CmdSpeedUpCraftForAdDesc)
};

}
