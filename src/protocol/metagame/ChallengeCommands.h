/*
 * Declares the messages about challenges and the handler types through which code can listen to
 * them. The servers announce new challenges, changes of status, finished seasons and changed
 * results, while the client's requests are joining, taking a reward and asking for leaderboards.
 * Requests and answers are separate plain commands, so most answers repeat the IDs or season of
 * the request to show what they belong to. Answers have a handler type here, but requests don't.
 * Fields are default-initialised, and an enum set with {} starts at the value zero, so senders
 * have to set it explicitly.
 */
#pragma once

#include "game/data/records/ChallengeRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Challenges: servers open and close them, players join them, and leaderboards show the best players.

namespace BX::Challenges::Core {

using Network::CmdDesc;
using ZR_MultiplayerCore::CmdEventHandler;

// ---- From the servers

struct CmdAddChallengeDesc : CmdDesc {
    // The type is qualified because the member has the same name: inside this struct, the plain
    // name means the member.
    ZR_Core::ChallengeDesc ChallengeDesc;
    WIRE_RECORD(CmdAddChallengeDesc)
};
struct CmdAddChallenge : CmdEventHandler<CmdAddChallengeDesc> {};

// One command for all changes of status. AdditionalData set together with a status other than
// Closed is not written, and the receiver gets a default-constructed value.
struct CmdChangeChallengeStatusDesc : CmdDesc {
    int32_t ChallengeID = 0;
    ZR_Core::ChallengeStatus ChallengeStatus{};
    ZR_Core::ChallengeCloseAdditionalData AdditionalData; ///< only sent with Closed
    WIRE_RECORD(CmdChangeChallengeStatusDesc)
};
struct CmdChangeChallengeStatus : CmdEventHandler<CmdChangeChallengeStatusDesc> {};

/// From the master server to the village hosts. The local servers only send the message below, to the clients.
struct CmdChallengeSeasonFinishedDesc : CmdDesc {
    int32_t Year = 0;
    ZR_Core::ChallengeSeasonType SeasonType{};
    WIRE_RECORD(CmdChallengeSeasonFinishedDesc)
};
// Inherits Year and SeasonType, so a field added to the base command also becomes part of this
// message to the clients.
struct CmdChallengeSeasonFinishedClientDesc : CmdChallengeSeasonFinishedDesc {
    int32_t Place = 0; ///< the player's rank
    WIRE_RECORD(CmdChallengeSeasonFinishedClientDesc)
};
struct CmdChallengeSeasonFinishedClient : CmdEventHandler<CmdChallengeSeasonFinishedClientDesc> {};

/// The player's changed results.
struct CmdUpdateChallengesResultsDesc : CmdDesc {
    BXList<ZR_Core::PersonalChallengeResultDesc> ChallengesResultsDescs;
    WIRE_RECORD(CmdUpdateChallengesResultsDesc)
};
struct CmdUpdateChallengesResults : CmdEventHandler<CmdUpdateChallengesResultsDesc> {};

// ---- Participation

struct CmdJoinChallengeDesc : CmdDesc {
    int32_t ChallengeID = 0;
    WIRE_RECORD(CmdJoinChallengeDesc)
};
// Check JoiningResult before using ChallengeResultDesc, which is only a default value after any
// result but Success.
struct CmdJoinChallengeAnswerDesc : CmdDesc {
    int32_t ChallengeID = 0;
    ZR_Core::ChallengeJoiningResult JoiningResult{};
    ZR_Core::PersonalChallengeResultDesc ChallengeResultDesc; ///< only sent with Success
    WIRE_RECORD(CmdJoinChallengeAnswerDesc)
};
struct CmdJoinChallengeAnswer : CmdEventHandler<CmdJoinChallengeAnswerDesc> {};

/// Both the client and the host apply the reward.
struct CmdTakeChallengeRewardDesc : CmdDesc {
    // The message carries no reward, so each side has to find it through this ID in its own data,
    // and both must come to the same result.
    int32_t ChallengeID = 0;
    WIRE_RECORD(CmdTakeChallengeRewardDesc)
};

// ---- Leaderboards

struct CmdGetChallengeLeaderboardDesc : CmdDesc {
    int32_t ChallengeID = 0;
    WIRE_RECORD(CmdGetChallengeLeaderboardDesc)
};
// Repeats the ChallengeID, so that a listener showing one challenge can ignore the rows of
// another.
struct CmdGetChallengeLeaderboardAnswerDesc : CmdDesc {
    int32_t ChallengeID = 0;
    BXList<ZR_Core::ZRChallengeLeaderboardDesc> ChallengeResults;
    WIRE_RECORD(CmdGetChallengeLeaderboardAnswerDesc)
};
struct CmdGetChallengeLeaderboardAnswer : CmdEventHandler<CmdGetChallengeLeaderboardAnswerDesc> {};

// Has no parameters, and so its answer has nothing to repeat: it contains just the list.
struct CmdGetLastChampionsLeaderboardDesc : CmdDesc {
    WIRE_RECORD(CmdGetLastChampionsLeaderboardDesc)
};
struct CmdGetLastChampionsLeaderboardAnswerDesc : CmdDesc {
    BXList<ZR_Core::ZRChallengeLastChampionsLeadearboardDesc> LastChampionsDescs;
    WIRE_RECORD(CmdGetLastChampionsLeaderboardAnswerDesc)
};
struct CmdGetLastChampionsLeaderboardAnswer : CmdEventHandler<CmdGetLastChampionsLeaderboardAnswerDesc> {};

struct CmdGetSeasonLeaderboardDesc : CmdDesc {
    ZR_Core::ChallengeSeasonType Season{};
    int32_t Year = 0;
    WIRE_RECORD(CmdGetSeasonLeaderboardDesc)
};
// A season is identified by Season and Year together, so a listener has to compare both with what
// it asked for.
struct CmdGetSeasonLeaderboardAnswerDesc : CmdDesc {
    ZR_Core::ChallengeSeasonType Season{};
    int32_t Year = 0;
    BXList<ZR_Core::ZRChallengeSeasonLeaderboardDesc> SeasonLeaderboardDescs;
    WIRE_RECORD(CmdGetSeasonLeaderboardAnswerDesc)
};
struct CmdGetSeasonLeaderboardAnswer : CmdEventHandler<CmdGetSeasonLeaderboardAnswerDesc> {};

/// The player's own rank.
struct CmdGetPlaceInSeasonLeaderboardDesc : CmdDesc {
    int32_t Year = 0;
    ZR_Core::ChallengeSeasonType SeasonType{};
    WIRE_RECORD(CmdGetPlaceInSeasonLeaderboardDesc)
};
// Derives from the request, which makes the answer repeat Year and SeasonType without declaring
// them again. A field added to the request is therefore sent back too.
struct CmdGetPlaceInSeasonLeaderboardAnswerDesc : CmdGetPlaceInSeasonLeaderboardDesc {
    int32_t Place = 0;
    WIRE_RECORD(CmdGetPlaceInSeasonLeaderboardAnswerDesc)
};
struct CmdGetPlaceInSeasonLeaderboardAnswer : CmdEventHandler<CmdGetPlaceInSeasonLeaderboardAnswerDesc> {};

}
