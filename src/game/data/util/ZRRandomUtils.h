#pragma once

#include "base/Errors.h"
#include "core/collections/BXList.h"
#include "core/utils/RandomUtils.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Ads.h"

namespace ZR_Core {
struct LeagueRewardDesc;
}

namespace ZR_Core::Utils {

/// The draws that the rules of the game name. Any thread.
struct ZRRandomUtils {
    /// From 1 to 6.
    static int32_t ThrowDice() { return BX::Core::RandomUtils::GetRandomNumber(1, 7); }

    // What a league gives its players. Chance decides over the kinds of materials.

    /// For a victory, besides the reward of the battle.
    static LeagueRewardDesc GenerateLeagueBonuses(const ILeagueSettings& league, ArenaType arenaType);
    /// For adverts that are watched one after the other. Only the first is available.
    static BXList<base::Ref<AdDesc>> GenerateStreakAds(const ILeagueSettings& league);
    static AdDesc GenerateOfferAd(const ILeagueSettings& league);

    /// The place of an item that `check` accepts, each with the chance that its Weight has in their sum. Where they
    /// weigh nothing, it is the next one from a place drawn at random. 0 for an empty list; throws when none is
    /// accepted.
    template <class T, class Check> static int32_t GetRandomWeightIndex(const BXList<T>& weighted, Check check) {
        const int32_t count = weighted.Count();
        if (count == 0) return 0;
        int32_t sum = 0;
        for (const T& item : weighted)
            if (check(item)) sum += item.Weight;
        if (sum == 0) {
            const int32_t start = BX::Core::RandomUtils::GetRandomNumber(0, count);
            for (int32_t i = 0; i < count; ++i)
                if (check(weighted[(start + i) % count])) return (start + i) % count;
            throw base::Exception("There isn't possible element in collection.");
        }
        int32_t left = BX::Core::RandomUtils::GetRandomNumber(0, sum);
        for (int32_t i = 0; i < count; ++i)
            if (check(weighted[i]) && (left -= weighted[i].Weight) < 0) return i;
        return 0;
    }
};

}
