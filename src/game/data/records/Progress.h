#pragma once

#include "base/DateTime.h"
#include "core/collections/BXDictionary.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Rewards.h"

// A player's progress: battle pass, league, season, daily rewards and emotes.

namespace ZR_Core {

struct BattlePassDesc {
    int32_t SeasonID = 0;           // starts over after the last season in the balance
    int32_t MaxStartedSeasonID = 0; // the highest one so far
    bool IsPremium = false;
    int32_t LastUnlockedLevel = 0; // unlocked over time
    base::DateTime NextLevelUnlockTime;
    int32_t LastOpenLevel = 0; // opened with medals or resources
    int32_t Medals = 0;
    int32_t Cache = 0;           // the stash: resources for the medals that are left after the last level
    int32_t PrevSeasonCache = 0; // can still be claimed
    ResourceType PrevSeasonCacheResourceType = ResourceType::Silver;
    BXList<bool> FreeLevelsRewardTaken; // starts with level 1
    BXList<bool> PremiumLevelsRewardTaken;
    WIRE_RECORD(BattlePassDesc)
};

ENUM(BattlePassRewardQuality, int32_t, Common, Rare, Epic, Legendary)

// The server's response about the battle pass.

struct BattlePassLevelDesc {
    BattlePassRewardQuality Quality{};
    int32_t Level = 0; // starts at 1
    std::optional<RewardDesc> FreeReward;
    bool FreeRewardTaken = false;
    std::optional<RewardDesc> PremiumReward;
    bool PremiumRewardTaken = false;
    WIRE_RECORD(BattlePassLevelDesc)
};

struct BattlePassCommandDesc {
    int32_t SeasonNumber = 0; // unlike SeasonID, never starts over
    int32_t SeasonID = 0;
    base::DateTime FinishSeasonTime;
    bool IsPremium = false;
    int32_t LastUnlockedLevel = 0;
    base::DateTime NextLevelUnlockTime;
    int32_t LastOpenLevel = 0;
    int32_t Medals = 0;
    int32_t Cache = 0;
    int32_t PrevSeasonCache = 0;
    BXList<BattlePassLevelDesc> Levels;
    WIRE_RECORD(BattlePassCommandDesc)
};

struct LeagueDesc {
    int32_t Trophies = 0;
    int32_t MaxTrophies = 0;                           // the most in this season
    BXDictionary<int32_t, BXList<bool>> LeagueRewards; // which rewards have been claimed, by league number
    WIRE_RECORD(LeagueDesc)
};

// The server's response about the leagues.

struct LeagueRewardCommandDesc {
    int32_t Value = 0; // number of trophies
    std::optional<RewardDesc> Reward;
    bool Taken = false;
    WIRE_RECORD(LeagueRewardCommandDesc)
};

struct LeagueRewardsCommandDesc {
    int32_t LeagueNumber = 0;
    BXList<LeagueRewardCommandDesc> Rewards;
    WIRE_RECORD(LeagueRewardsCommandDesc)
};

struct LeagueCommandDesc {
    int32_t Trophies = 0;
    int32_t MaxTrophies = 0;
    BXList<LeagueRewardsCommandDesc> LeagueRewards;
    WIRE_RECORD(LeagueCommandDesc)
};

/// The next reward is for day RewardsTaken + 1. It is available if DaysPassed differs from RewardsTaken.
struct DailyRewardsDesc {
    base::DateTime LastDate;
    int32_t DaysPassed = 0;
    int32_t RewardsTaken = 0;
    WIRE_RECORD(DailyRewardsDesc)
};

struct SeasonDesc {
    int32_t Number = 0;
    bool NewSeasonViewed = false;
    int32_t PreviousPlaceInLegendaryLeagueAtSeasonEnd = 0;
    WIRE_RECORD(SeasonDesc)
};

struct SmileyDesc {
    BXList<SmileyType> AllPlayerSmileys;
    BXList<SmileyType> UsedPlayerSmileys; // chosen for battles
    WIRE_RECORD(SmileyDesc)
};

}
