#pragma once

#include "game/data/records/VillageRecords.h"
#include "protocol/core/CommandBases.h"

// The raids of a player.

namespace ZR_MultiplayerCore {

/// The raid that the player has chosen.
struct CmdSetRaidProgressDesc : CmdDesc {
    int32_t RaidBalanceID = -1;
    WIRE_RECORD(CmdSetRaidProgressDesc)
};

/// The village host's state of the raids.
struct CmdSyncRaidProgressDesc : CmdDesc {
    ZR_Core::RaidProgressListDesc RaidProgressListDesc;
    WIRE_RECORD(CmdSyncRaidProgressDesc)
};

}
