#pragma once

#include "game/data/records/SocialRecords.h"
#include "protocol/core/CommandBases.h"

// The leaderboards of players.

namespace ZR_MultiplayerCore {

/// An answer, although it derives from CmdRequestDesc<>. That makes no difference.
struct CmdGetLeaderboardAnswerDesc : CmdRequestDesc<> {
    BXList<ZR_Core::LeaderboardPlayerInfo> Leaderboard;
    WIRE_RECORD(CmdGetLeaderboardAnswerDesc)
};
struct CmdGetLeaderboardDesc : CmdRequestDesc<CmdGetLeaderboardAnswerDesc> {
    bool IsGlobal = false;   ///< otherwise of the player's country
    bool IsTrophies = false; ///< otherwise by metascore
    WIRE_RECORD(CmdGetLeaderboardDesc)
};
/// Nothing sends this at the moment, and there is no request for it.
struct CmdGetLeaderboardLeagueAnswerDesc : CmdDesc {
    BXList<ZR_Core::LeaderboardPlayerInfo> GlobalPlayerLeaderboard;
    WIRE_RECORD(CmdGetLeaderboardLeagueAnswerDesc)
};

struct CmdGetPreviousSeasonLeadersAnswerDesc : CmdJsonRequestDesc<> {
    BXList<ZR_Core::PreviousSeasonLeader> PreviousSeasonLeaders;
    RECORD(CmdGetPreviousSeasonLeadersAnswerDesc)
};
struct CmdGetPreviousSeasonLeadersDesc : CmdJsonRequestDesc<CmdGetPreviousSeasonLeadersAnswerDesc> {
    RECORD(CmdGetPreviousSeasonLeadersDesc)
};
/// Only the leaders from the player's country.
struct CmdGetLocalPreviousSeasonLeadersDesc : CmdJsonRequestDesc<CmdGetPreviousSeasonLeadersAnswerDesc> {
    RECORD(CmdGetLocalPreviousSeasonLeadersDesc)
};

}
