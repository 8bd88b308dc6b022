#pragma once

#include "game/data/records/VillageRecords.h"
#include "protocol/core/CommandBases.h"

// The raids of a player.

namespace ZR_MultiplayerCore {

/// The one that he goes on with.
struct CmdSetRaidProgressDesc : CmdDesc {
    int32_t RaidBalanceID = -1;
    WIRE_RECORD(CmdSetRaidProgressDesc)
};

/// What the village host has of them.
struct CmdSyncRaidProgressDesc : CmdDesc {
    ZR_Core::RaidProgressListDesc RaidProgressListDesc;
    WIRE_RECORD(CmdSyncRaidProgressDesc)
};

}
