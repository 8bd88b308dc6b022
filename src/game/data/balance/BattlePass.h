#pragma once

#include "base/DateTime.h"
#include "game/data/records/Progress.h"
#include "game/data/records/Stacks.h"

// A season's ladder of levels, each with a free reward and one for who has paid.

namespace ZR_Core {

struct CharacterRewardDesc;
struct RingRewardDesc;
struct SmileyRewardDesc;

struct BattlePassLevelBalanceDesc {
    BattlePassRewardQuality Quality = BattlePassRewardQuality::Common;
    RewardDesc PremiumReward;
    RewardDesc FreeReward;
    RECORD(BattlePassLevelBalanceDesc)
};

struct BattlePassSeasonBalanceDesc {
    BXList<BattlePassLevelBalanceDesc> Levels;
    ResourceDesc MaxResourcesInCache;
    int32_t CacheFromMedalCount = 0;
    RECORD(BattlePassSeasonBalanceDesc)

    // The first premium reward of each kind, or null.
    const CharacterRewardDesc* SeasonCharacter() const;
    const SmileyRewardDesc* SeasonSmiley() const;
    const RingRewardDesc* SeasonRing() const;
};

struct BattlePassBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "battle_pass";
    BXDictionary<base::DayOfWeek, int32_t> CountUnlockLevels;
    ResourceDesc OpenLevel; // the price of the next level without medals
    int32_t OpenLevelMedalCost = 0;
    int32_t SafeEndSeason = 0; // seconds before its end, in which the season counts as ending
    int32_t BattleVictoryMedalCount = 0;
    ResourceDesc OwnedRewardEquivalent; // instead of an emote or a ring that the player already has
    BXList<BattlePassSeasonBalanceDesc> Seasons;
    RECORD(BattlePassBalanceDesc)
};

}
