#pragma once

#include "game/data/metagame/BattleResults.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// What players think of each other after a battle.

namespace ZR_MultiplayerCore {

/// While the battle runs, for its host.
struct CmdSetAccountRateTypeDesc : CmdDesc {
    int32_t AccountId = 0;
    ZR_Core::RateAccountType RateType{};
    WIRE_RECORD(CmdSetAccountRateTypeDesc)
};
/// What the player thinks of those with whom he has been in a battle.
struct CmdRateAccountsDesc : CmdDesc {
    BXList<ZR_Core::RateAccountDesc> Descs;
    WIRE_RECORD(CmdRateAccountsDesc)
};

/// Asks what others think of the player.
struct CmdGetRateInfoDesc : CmdDesc {
    WIRE_RECORD(CmdGetRateInfoDesc)
};
struct CmdRateInfoDesc : CmdDesc {
    BXList<ZR::MetagameService::RateInfo> Info;
    WIRE_RECORD(CmdRateInfoDesc)
};
struct CmdRateInfo : CmdEventHandler<CmdRateInfoDesc> {};
/// The player has seen these.
struct CmdSetRateInfoViewedDesc : CmdDesc {
    BXList<ZR::MetagameService::RateInfo> Info;
    WIRE_RECORD(CmdSetRateInfoViewedDesc)
};

}
