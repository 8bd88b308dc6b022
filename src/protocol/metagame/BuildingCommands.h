#pragma once

#include "game/data/kinds/Items.h"
#include "game/data/kinds/Metagame.h"
#include "protocol/core/CommandBases.h"

// Upgrades of buildings.

namespace ZR_MultiplayerCore {

/// `Time` is when the upgrade started.
struct CmdUpgradeBuildingDesc : CmdTimeDesc {
    VillageBuildingType BuildingType{};
    WIRE_RECORD(CmdUpgradeBuildingDesc)
};

/// The player pays to finish the upgrade immediately.
struct CmdInstantFinishUpgradeDesc : CmdDesc {
    VillageBuildingType BuildingType{};
    WIRE_RECORD(CmdInstantFinishUpgradeDesc)
};
/// Contains the price. FinishedInstantly is false if the upgrade had already finished by itself.
struct CmdInstantFinishUpgradeAnswerDesc : CmdDesc {
    bool FinishedInstantly = false;
    ::ResourceType ResourceType{};
    int32_t ResourceCount = 0;
    WIRE_RECORD(CmdInstantFinishUpgradeAnswerDesc)
};

struct CmdCancelUpgradeDesc : CmdDesc {
    VillageBuildingType BuildingType{};
    WIRE_RECORD(CmdCancelUpgradeDesc)
};
struct CmdCancelUpgradeAnswerDesc : CmdDesc {
    bool CanceledSuccessfully = false;
    ResourceType ReturnedResourceType{};
    int32_t ReturnedResourceCount = 0;
    WIRE_RECORD(CmdCancelUpgradeAnswerDesc)
};

}
