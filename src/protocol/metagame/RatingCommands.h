#pragma once

#include "game/data/metagame/BattleResults.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// How players rate those whom they met in a battle.

namespace ZR_MultiplayerCore {

/// Sent to the battle host during the battle.
struct CmdSetAccountRateTypeDesc : CmdDesc {
    int32_t AccountId = 0;
    ZR_Core::RateAccountType RateType{};
    WIRE_RECORD(CmdSetAccountRateTypeDesc)
};
/// The player's ratings of others, for battles whose results the village host already has.
struct CmdRateAccountsDesc : CmdDesc {
    BXList<ZR_Core::RateAccountDesc> Descs;
    WIRE_RECORD(CmdRateAccountsDesc)
};

/// Requests the ratings that the player got from others.
struct CmdGetRateInfoDesc : CmdDesc {
    WIRE_RECORD(CmdGetRateInfoDesc)
};
struct CmdRateInfoDesc : CmdDesc {
    BXList<ZR::MetagameService::RateInfo> Info;
    WIRE_RECORD(CmdRateInfoDesc)
};
struct CmdRateInfo : CmdEventHandler<CmdRateInfoDesc> {};
/// The player has seen these ratings.
struct CmdSetRateInfoViewedDesc : CmdDesc {
    BXList<ZR::MetagameService::RateInfo> Info;
    WIRE_RECORD(CmdSetRateInfoViewedDesc)
};

}
