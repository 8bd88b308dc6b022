#pragma once

#include "base/Errors.h"
#include "core/collections/BXList.h"
#include "core/diagnostics/Guards.h"
#include "core/utils/RandomUtils.h"
#include "game/data/balance/Ranges.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Ads.h"
#include "game/data/records/Stacks.h"

namespace ZR_Core {
struct BattleRewardBalanceDesc;
struct BattleRewardDesc;
struct LeagueAdRewardBalanceDesc;
struct LeagueMaterialReward;
struct LeagueMaterialRewardExtra;
struct LeagueRewardDesc;
struct LeagueRuneReward;
struct LeagueRuneRewardExtra;
}

namespace ZR_Core::Utils {

/// Random functions used by the game rules. Thread-safe.
struct ZRRandomUtils {
    /// `chance` ranges from 0, which never succeeds, to 1.
    static bool CheckSuccess(float chance) { return chance >= 1 || BX::Core::RandomUtils::GetRandomNumber() < chance; }
    /// Returns a random number from `minDiceValue` to 6.
    static int32_t ThrowDice(int32_t minDiceValue = 1) {
        return BX::Core::RandomUtils::GetRandomNumber(minDiceValue, 7);
    }
    /// Returns a random number in the range, with both ends included.
    static int32_t DrawBetween(int32_t minimum, int32_t maximum) {
        return BX::Core::RandomUtils::GetRandomNumber(minimum, maximum + 1);
    }
    static int32_t Draw(MinMaxCount range) { return DrawBetween(range.MinCount, range.MaxCount); }
    static MaterialType GetRandomMaterialType();
    static MaterialQuality GetRandomMaterialQuality();
    /// Throws ArgumentOutOfRangeException if all types are disabled.
    static CharacterType GetRandomCharacterType(const std::function<bool(CharacterType)>& isCharacterDisabled);
    static BattleRewardDesc RandomizeBattleReward(const BattleRewardBalanceDesc& balance);

    // The materials and runes that a league gives. The types of the materials are random.

    static MaterialDesc ConvertToMaterialDesc(const LeagueMaterialReward& reward);
    static MaterialDesc ConvertToMaterialDesc(const LeagueMaterialRewardExtra& reward);
    static RuneDesc ConvertToRuneDesc(const LeagueRuneReward& reward);
    static RuneDesc ConvertToRuneDesc(const LeagueRuneRewardExtra& reward);
    static RewardDesc ConverToRewardDesc(const LeagueMaterialReward& reward);
    static RewardDesc ConverToRewardDesc(const LeagueRuneReward& reward);
    /// The league's bonus for a victory, in addition to the battle reward.
    static LeagueRewardDesc GenerateLeagueBonuses(const ILeagueSettings& league, ArenaType arenaType);
    /// Creates an advert that isn't available yet.
    static AdDesc GenerateStreakAd(const LeagueAdRewardBalanceDesc& balance);
    /// Creates adverts that are watched one after another. Only the first one is available.
    static BXList<base::Ref<AdDesc>> GenerateStreakAds(const ILeagueSettings& league);
    static AdDesc GenerateOfferAd(const ILeagueSettings& league);

    /// Picks items from different positions and returns them in the order in which they were picked. Throws
    /// AssertionException if there aren't enough.
    template <class T> static BXList<T> GetRandomElements(BXList<T> source, int32_t count) {
        BX::Core::BooleanGuard::ShouldBeTrue(source.Count() >= count);
        BXList<T> drawn;
        while (drawn.Count() < count) {
            const int32_t index = BX::Core::RandomUtils::GetRandomNumber(0, source.Count());
            drawn.Add(source[index]);
            source.RemoveAt(index);
        }
        return drawn;
    }

    /// Picks an item with a probability proportional to its Weight. Throws AssertionException for an empty list.
    template <class T> static const T& GetRandomWeight(const BXList<T>& weighted) {
        BX::Core::Int32Guard::ShouldBeGreater(weighted.Count(), 0, "Count", {}, "Weighted list should not be empty!");
        return weighted[GetRandomWeightIndex(weighted, [](const T&) { return true; })];
    }
    /// Picks the index of an item that `check` accepts, with a probability proportional to its Weight. If these weights
    /// add up to 0, returns the first such index from a random position on. Returns 0 for an empty list; throws if no
    /// item is accepted.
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
        int32_t remaining = BX::Core::RandomUtils::GetRandomNumber(0, sum);
        for (int32_t i = 0; i < count; ++i)
            if (check(weighted[i]) && (remaining -= weighted[i].Weight) < 0) return i;
        return 0;
    }
};

}
