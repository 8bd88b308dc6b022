#pragma once

#include "game/data/metagame/BattleResults.h"
#include "game/data/records/BattleRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The replays and results of battles, which the village host stores. Some answers derive from CmdRequestDesc<>, like
// requests. That makes no difference.

namespace ZR_MultiplayerCore {

ENUM(CmdGetReplayResponseCode, int32_t, None, Success, ReplayDeleted)

struct CmdGetReplayAnswerDesc : CmdRequestDesc<> {
    base::Bytes ReplayData; ///< see ReplayUtils
    CmdGetReplayResponseCode ResponseCode{};
    WIRE_RECORD(CmdGetReplayAnswerDesc)
};
struct CmdGetReplayRequestDesc : CmdRequestDesc<CmdGetReplayAnswerDesc> {
    int32_t BattleID = 0;
    WIRE_RECORD(CmdGetReplayRequestDesc)
};

/// The replays in the battle history of any player.
struct CmdGetPlayerReplayInfosAnswerDesc : CmdRequestDesc<> {
    BXList<ZR::MetagameService::BattleResult> ReplayInfos;
    WIRE_RECORD(CmdGetPlayerReplayInfosAnswerDesc)
};
struct CmdGetPlayerReplayInfosRequestDesc : CmdJsonRequestDesc<CmdGetPlayerReplayInfosAnswerDesc> {
    int32_t PlayerID = 0; ///< account ID
    RECORD(CmdGetPlayerReplayInfosRequestDesc)
};

/// How often a replay was watched.
struct ReplayViewsResultDesc {
    int32_t BattleID = -1;
    int32_t Views = -1;
    WIRE_RECORD(ReplayViewsResultDesc)
};
struct CmdGetReplayViewsAnswerDesc : BX::Network::CmdResponseDesc {
    BXList<ReplayViewsResultDesc> Views;
    WIRE_RECORD(CmdGetReplayViewsAnswerDesc)
};
struct CmdGetReplayViewsRequestDesc : CmdJsonRequestDesc<CmdGetReplayViewsAnswerDesc> {
    BXList<int32_t> BattleIDs;
    RECORD(CmdGetReplayViewsRequestDesc)
};

/// Nothing sends this at the moment.
struct CmdGetBattleResultDesc : CmdDesc {
    int32_t BattleResultID = 0;
    WIRE_RECORD(CmdGetBattleResultDesc)
};
struct CmdGetBattleResultAnswerDesc : CmdDesc {
    ZR_Core::BattleResultDesc BattleResult;
    BXList<ZR_Core::PlayerBattleResultDesc> PlayerBattleResults;
    WIRE_RECORD(CmdGetBattleResultAnswerDesc)
};
struct CmdGetBattleResultAnswer : CmdEventHandler<CmdGetBattleResultAnswerDesc> {};

}
