#include "game/data/util/ZRRandomUtils.h"

#include "game/data/balance/Leagues.h"
#include "game/data/records/BattleRecords.h"

namespace ZR_Core::Utils {

using BX::Core::RandomUtils;

static MaterialDesc DrawMaterial(const LeagueMaterialReward& reward, int32_t extraCount) {
    return {RandomUtils::GetRandomElement(base::EnumValues<MaterialType>()), reward.Quality, reward.Count, extraCount};
}

LeagueRewardDesc ZRRandomUtils::GenerateLeagueBonuses(const ILeagueSettings& league, ArenaType arenaType) {
    LeagueRewardDesc bonus{.LeagueNumber = league.Number};
    const LeagueReward* reward = league.GetRewardsPerVictory(arenaType);
    if (!reward) return bonus;
    bonus.Silver = reward->Silver;
    bonus.ExtraSilver = reward->ExtraSilver;
    for (const LeagueMaterialRewardExtra& material : reward->MaterialRewards)
        if (material.Count != 0) bonus.Materials.Add(DrawMaterial(material, material.ExtraCount));
    for (const LeagueRuneRewardExtra& rune : reward->RunesRewards)
        if (rune.Count != 0) bonus.Runes.Add({rune.Type, rune.Count, rune.ExtraCount});
    return bonus;
}

static AdDesc MakeAd(const LeagueAdRewardBalanceDesc& balance) {
    AdDesc ad;
    ad.Rewards = balance.Rewards;
    for (const LeagueMaterialReward& material : balance.MaterialRewards)
        ad.Rewards.Add({RewardType::Materials, base::Make<MaterialsRewardDesc>(DrawMaterial(material, 0))});
    for (const LeagueRuneReward& rune : balance.RunesRewards)
        ad.Rewards.Add({RewardType::Runes, base::Make<RunesRewardDesc>(RuneDesc{rune.Type, rune.Count, 0})});
    return ad;
}

BXList<base::Ref<AdDesc>> ZRRandomUtils::GenerateStreakAds(const ILeagueSettings& league) {
    BXList<base::Ref<AdDesc>> ads;
    for (const LeagueAdRewardBalanceDesc& balance : league.StreakAdRewards) {
        const auto& ad = ads.Add(base::Make<AdDesc>(MakeAd(balance)));
        ad->Available = ads.size() == 1;
    }
    return ads;
}

AdDesc ZRRandomUtils::GenerateOfferAd(const ILeagueSettings& league) {
    AdDesc ad = MakeAd(league.OfferAdReward);
    ad.Available = true;
    return ad;
}

}
