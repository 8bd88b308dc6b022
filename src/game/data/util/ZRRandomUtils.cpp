#include "game/data/util/ZRRandomUtils.h"

#include "game/data/balance/Leagues.h"
#include "game/data/records/BattleRecords.h"

namespace ZR_Core::Utils {

LeagueRewardDesc ZRRandomUtils::GenerateLeagueBonuses(const ILeagueSettings& league, ArenaType arenaType) {
    LeagueRewardDesc bonus{.LeagueNumber = league.Number};
    const LeagueReward* reward = league.GetRewardsPerVictory(arenaType);
    if (!reward) return bonus;
    bonus.Silver = reward->Silver;
    bonus.ExtraSilver = reward->ExtraSilver;
    for (const LeagueMaterialRewardExtra& material : reward->MaterialRewards)
        if (material.Count != 0)
            bonus.Materials.Add({.Type = BX::Core::RandomUtils::GetRandomElement(base::EnumValues<MaterialType>()),
                                 .Quality = material.Quality,
                                 .Count = material.Count,
                                 .ExtraCount = material.ExtraCount});
    for (const LeagueRuneRewardExtra& rune : reward->RunesRewards)
        if (rune.Count != 0) bonus.Runes.Add({rune.Type, rune.Count, rune.ExtraCount});
    return bonus;
}

}
