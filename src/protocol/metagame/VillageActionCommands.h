#pragma once

#include "game/data/records/VillageActions.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/CommandBases.h"

// Messages about changes of a village that are decided outside it, for example by a battle.

namespace ZR_MultiplayerCore {

/// The actions are executed in this order.
struct CmdProcessVillageActionDesc : CmdDesc {
    BXList<ZR_Core::VillageActionDesc> Actions;
    WIRE_RECORD(CmdProcessVillageActionDesc)
};

/// The master server tells the village host which players have new actions. Nothing sends this at the moment.
struct CmdVillageActionNotificationDesc : BX::MasterServer::CmdMasterServerDesc {
    BXList<int32_t> AccountIDs;
    WIRE_RECORD(CmdVillageActionNotificationDesc)
};

}
