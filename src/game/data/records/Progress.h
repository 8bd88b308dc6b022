#pragma once

#include "base/DateTime.h"
#include "core/collections/BXDictionary.h"
#include "game/data/records/Rewards.h"

// Where a player stands: battle pass, league, season, daily rewards, adverts and emotes.

namespace ZR_Core {

struct BattlePassDesc {
    int32_t SeasonID = 0;
    int32_t MaxStartedSeasonID = 0;
    bool IsPremium = false;
    int32_t LastUnlockedLevel = 0; // by time
    base::DateTime NextLevelUnlockTime;
    int32_t LastOpenLevel = 0; // by medals or resources
    int32_t Medals = 0;
    int32_t Cache = 0;
    int32_t PrevSeasonCache = 0;
    ResourceType PrevSeasonCacheResourceType = ResourceType::Silver;
    BXList<bool> FreeLevelsRewardTaken; // level 1 first
    BXList<bool> PremiumLevelsRewardTaken;
    WIRE_RECORD(BattlePassDesc)
};

struct LeagueDesc {
    int32_t Trophies = 0;
    int32_t MaxTrophies = 0;
    BXDictionary<int32_t, BXList<bool>> LeagueRewards; // by league number: which rewards have been taken
    WIRE_RECORD(LeagueDesc)
};

// The answer of the servers about a league.

struct LeagueRewardCommandDesc {
    int32_t Value = 0; // of trophies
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

/// The next one is that of day RewardsTaken + 1, while DaysPassed differs from RewardsTaken.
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
    BXList<SmileyType> UsedPlayerSmileys;
    WIRE_RECORD(SmileyDesc)
};

/// An advert that gives something to who watches it.
struct AdDesc : SharedRecord {
    BXList<RewardDesc> Rewards;
    bool Available = false;
    bool Viewed = false;
    bool RewardCollected = false;
    WIRE_RECORD(AdDesc)
};

/// How many adverts are left, and when they come back. All dates are universal time.
struct AdsDesc {
    base::DateTime LastDailyUpdate;
    int32_t DailySpeedUpsCount = 0;
    int32_t InterBattleSpeedUsCount = 0;
    int32_t DailyExtraLeagueRewards = 0;
    base::DateTime LastStreakAdsRewardUpdate;
    BXList<base::Ref<AdDesc>> StreakAds; // shared by copies; the next one can be watched when one has been
    base::DateTime LastOfferAdRewardUpdate;
    AdDesc OfferAd;
    bool OfferViewed = false;
    WIRE_RECORD(AdsDesc)

    base::DateTime NextDailyRefreshTime() const { return LastDailyUpdate.Date() + base::TimeSpan::FromDays(1); }
};

}
