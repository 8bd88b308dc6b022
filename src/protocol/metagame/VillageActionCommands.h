#pragma once

#include "game/data/records/VillageActions.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/CommandBases.h"

// What others have decided for a village, on its way to the player.

namespace ZR_MultiplayerCore {

/// To be done in this order.
struct CmdProcessVillageActionDesc : CmdDesc {
    BXList<ZR_Core::VillageActionDesc> Actions;
    WIRE_RECORD(CmdProcessVillageActionDesc)
};

/// The master server tells the village host for whom there are new ones.
struct CmdVillageActionNotificationDesc : BX::MasterServer::CmdMasterServerDesc {
    BXList<int32_t> AccountIDs;
    WIRE_RECORD(CmdVillageActionNotificationDesc)
};

}
