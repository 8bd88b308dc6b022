#pragma once

#include "base/DateTime.h"
#include "game/data/records/Progress.h"
#include "game/data/records/Stacks.h"

// The levels of a battle pass season, each with a free reward and a premium reward.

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
    ResourceDesc MaxResourcesInCache; // the limit of the stash, which players fill after the last level
    /// Added to the stash each time the player has earned the medals for another level.
    int32_t CacheFromMedalCount = 0;
    RECORD(BattlePassSeasonBalanceDesc)

    // The first premium reward of each type, or null.
    const CharacterRewardDesc* SeasonCharacter() const;
    const SmileyRewardDesc* SeasonSmiley() const;
    const RingRewardDesc* SeasonRing() const;
};

struct BattlePassBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "battle_pass";
    BXDictionary<base::DayOfWeek, int32_t> CountUnlockLevels; // new levels on each day of the week
    ResourceDesc OpenLevel;                                   // the price for opening the next level without medals
    int32_t OpenLevelMedalCost = 0;                           // how many medals open the next level
    int32_t SafeEndSeason = 0;                                // players see an end time that is this many seconds early
    int32_t BattleVictoryMedalCount = 0;
    ResourceDesc OwnedRewardEquivalent; // replaces an emote or ring that the player already has
    BXList<BattlePassSeasonBalanceDesc> Seasons;
    RECORD(BattlePassBalanceDesc)
};

}
