/*
 * Defines the JSON messages with which the client reads the season's state and claims its rewards.
 * A request names its answer as the template argument of CmdJsonRequestDesc, and the answers
 * themselves use the empty argument list. CmdViewNewSeasonDesc expects just a plain
 * CmdResponseDesc, and CmdProcessExtraLeagueRewardDesc derives from CmdJsonDesc and so names no
 * answer.
 */
#pragma once

#include "game/data/records/BattleRecords.h"
#include "game/data/records/Progress.h"
#include "game/data/records/RewardGrants.h"
#include "protocol/core/CommandBases.h"

// The season, its battle pass, and the player's league.

namespace ZR_MultiplayerCore {

// Bundles the season with the battle pass and the league, so one request fetches all three.
// CmdGetBattlePassDesc and CmdGetLeagueDesc fetch the same records singly.
struct CmdGetSeasonAnswerDesc : CmdJsonRequestDesc<> {
    int32_t SeasonNumber = 0;
    // A point in time, not the time that is left.
    base::DateTime FinishSeasonTime;
    bool NewSeasonViewed = false;
    int32_t PreviousSeasonPlace = 0;
    // The field has the same name as its type, so the type is written with its namespace.
    ZR_Core::BattlePassCommandDesc BattlePassCommandDesc;
    ZR_Core::LeagueCommandDesc LeagueCommandDesc;
    RECORD(CmdGetSeasonAnswerDesc)
};
struct CmdGetSeasonDesc : CmdJsonRequestDesc<CmdGetSeasonAnswerDesc> {
    RECORD(CmdGetSeasonDesc)
};
/// The player has seen that the season has started.
struct CmdViewNewSeasonDesc : CmdJsonRequestDesc<CmdResponseDesc> {
    RECORD(CmdViewNewSeasonDesc)
};

// ---- Battle pass

struct CmdGetBattlePassAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::BattlePassCommandDesc Desc;
    RECORD(CmdGetBattlePassAnswerDesc)
};
// Has no fields, so the request can't choose a season or a player.
struct CmdGetBattlePassDesc : CmdJsonRequestDesc<CmdGetBattlePassAnswerDesc> {
    RECORD(CmdGetBattlePassDesc)
};

struct CmdTakeBattlePassRewardAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::RewardApplyDesc RewardApplyDesc;
    RECORD(CmdTakeBattlePassRewardAnswerDesc)
};
// Level and Premium together pick the reward, since the level alone doesn't tell the premium
// reward from the other one.
struct CmdTakeBattlePassRewardDesc : CmdJsonRequestDesc<CmdTakeBattlePassRewardAnswerDesc> {
    int32_t Level = 0; ///< from 1
    bool Premium = false;
    ZR_Core::RewardActivateDesc RewardActivateDesc;
    RECORD(CmdTakeBattlePassRewardDesc)
};

struct CmdTakeBattlePassCacheAnswerDesc : CmdJsonRequestDesc<> {
    // The braces set the enum to its zero value until the answer is filled.
    ResourceType CacheResourceType{};
    int32_t CacheCount = 0;
    RECORD(CmdTakeBattlePassCacheAnswerDesc)
};
/// Claims the previous season's stash, see BattlePassDesc::PrevSeasonCache.
struct CmdTakeBattlePassCacheDesc : CmdJsonRequestDesc<CmdTakeBattlePassCacheAnswerDesc> {
    RECORD(CmdTakeBattlePassCacheDesc)
};

struct CmdBattlePassOpenNextLevelAnswerDesc : CmdJsonRequestDesc<> {
    // The level itself, not the number of levels that were opened.
    int32_t LastOpenLevel = 0;
    RECORD(CmdBattlePassOpenNextLevelAnswerDesc)
};
// Carries no level, so a client can only ask for the next one and learns from LastOpenLevel which
// one that was.
struct CmdBattlePassOpenNextLevelDesc : CmdJsonRequestDesc<CmdBattlePassOpenNextLevelAnswerDesc> {
    RECORD(CmdBattlePassOpenNextLevelDesc)
};

// ---- League

struct CmdGetLeagueAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::LeagueCommandDesc Desc;
    RECORD(CmdGetLeagueAnswerDesc)
};
struct CmdGetLeagueDesc : CmdJsonRequestDesc<CmdGetLeagueAnswerDesc> {
    RECORD(CmdGetLeagueDesc)
};

struct CmdTakeLeagueRewardAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::RewardApplyDesc RewardApplyDesc;
    RECORD(CmdTakeLeagueRewardAnswerDesc)
};
// LeagueNumber and RewardIndex together pick the reward, because an index alone doesn't tell which
// league it belongs to.
struct CmdTakeLeagueRewardDesc : CmdJsonRequestDesc<CmdTakeLeagueRewardAnswerDesc> {
    int32_t LeagueNumber = 0;
    int32_t RewardIndex = 0;
    ZR_Core::RewardActivateDesc RewardActivateDesc;
    RECORD(CmdTakeLeagueRewardDesc)
};

/// Claims the league's bonus for a victory. An advert increases the bonus.
struct CmdProcessExtraLeagueRewardDesc : CmdJsonDesc {
    bool AdViewed = false;
    ZR_Core::LeagueRewardDesc LeagueReward; ///< a copy of PlayerBattleRewardDesc::LeagueReward; identifies the bonus
    RECORD(CmdProcessExtraLeagueRewardDesc)
};

}
