/*
 * Registers the battle pass records and finds the rewards that stand out in a season, selected by
 * their dynamic type.
 */
#include "game/data/balance/BattlePass.h"

#include "base/Describe.h"
#include "game/data/records/RewardContents.h"

namespace ZR_Core {

DESCRIBE(BattlePassLevelBalanceDesc, Quality, PremiumReward, FreeReward)
DESCRIBE(BattlePassSeasonBalanceDesc, Levels, MaxResourcesInCache, CacheFromMedalCount)
DESCRIBE(BattlePassBalanceDesc, CountUnlockLevels, OpenLevel, OpenLevelMedalCost, SafeEndSeason,
         BattleVictoryMedalCount, OwnedRewardEquivalent, Seasons)

namespace {
// Goes through the levels in list order, skipping premium rewards that are empty or of another
// class; free rewards aren't considered. The result still belongs to the level, so it mustn't
// outlive the season's data.
template <class T> const T* FindReward(const BXList<BattlePassLevelBalanceDesc>& levels) {
    for (const BattlePassLevelBalanceDesc& level : levels)
        if (const auto* reward = dynamic_cast<const T*>(level.PremiumReward.BalanceDesc.Get())) return reward;
    return nullptr;
}
}

const CharacterRewardDesc* BattlePassSeasonBalanceDesc::SeasonCharacter() const {
    return FindReward<CharacterRewardDesc>(Levels);
}
const SmileyRewardDesc* BattlePassSeasonBalanceDesc::SeasonSmiley() const {
    return FindReward<SmileyRewardDesc>(Levels);
}
const RingRewardDesc* BattlePassSeasonBalanceDesc::SeasonRing() const { return FindReward<RingRewardDesc>(Levels); }

}
