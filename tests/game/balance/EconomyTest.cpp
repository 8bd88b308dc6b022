/*
 * Loads the balance that the game ships with and tests economic rules on it rather than exact
 * prices, so designers can change numbers as long as the rules hold. Some tests look for trades
 * that would give players a profit, and others compare what the same thing costs in gold and in
 * silver. The last one lets a simulated player earn and spend for thirty days, and demands a
 * purchase on each of them.
 */
#include "base/Format.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/records/RewardContents.h"

#include <gmock/gmock.h>

// Checks that the prices in the game's own balance match what players earn.

namespace ZR_Core {
namespace {

using base::EnumText;
using base::EnumValues;

struct Economy : testing::Test {
    Economy() { Balance.Load(GameSettingsLoader(), "content/balance"); }
    // The manager is shared by the whole process, so it's freed to let each test begin with a
    // newly loaded one.
    ~Economy() override { Managers::BalanceManager::FreeInstance(); }

    Managers::BalanceManager& Balance = Managers::BalanceManager::Instance();
    const GeneralSettingsDesc& General() const { return *Balance.GeneralSettings; }
    /// The gold that a level of the season pass costs.
    int32_t PassLevelPrice() const { return Balance.BattlePass->OpenLevel.Count; }
};

TEST_F(Economy, ExchangeReturnsLessThanItCosts) {
    const auto kinds = EnumValues<ExchangeResourceType>();
    BXDictionary<ExchangeResourceType, BXDictionary<ExchangeResourceType, double>> bestRates; // after several exchanges
    // Fills in every pair, so that 0 means "no exchange known" and the lookups below find an
    // entry.
    for (const auto from : kinds)
        for (const auto to : kinds) bestRates.GetOrAdd(from).Add(to, 0);
    for (const ExchangePair& pair : General().ExchangeRates) {
        double& rate = bestRates[pair.From][pair.To];
        // A rate that is no longer 0 has been set by an earlier pair with the same two kinds.
        EXPECT_EQ(rate, 0) << EnumText(pair.From) << " has two rates to " << EnumText(pair.To);
        // For example, paying 100 for 20 gives a rate of 0.2.
        rate = static_cast<double>(pair.ToCount) / pair.FromCount;
    }
    // This is the Floyd-Warshall algorithm with products and maxima instead of sums and minima.
    // The kind in the middle has to be the outermost loop, otherwise some longer chains would be
    // missed. With rates of 0.5 there and 1.5 back, the way round yields 0.75.
    for (const auto via : kinds)
        for (const auto from : kinds)
            for (const auto to : kinds)
                bestRates[from][to] = std::max(bestRates[from][to], bestRates[from][via] * bestRates[via][to]);
    // A kind's rate to itself started at 0, so it now holds the best result of a round trip.
    // Breaking even at exactly 1 is refused too.
    for (const auto kind : kinds) EXPECT_LT(bestRates[kind][kind], 1) << EnumText(kind);
}

TEST_F(Economy, NothingReturnsMoreThanItsPrice) {
    for (const int32_t percent :
         {General().ReturningMaterialsPercent, General().ReturningSilverPercent,
          General().UpgradeCancelReturningResourcesPercent, General().ForgeCancelReturningResourcesPercent})
        EXPECT_LT(percent, 100);
    // For example, if a glyph costs 4 runes of a type and a status doubles the glyphs made, at
    // most 2 runes per glyph may be returned.
    for (const auto activity : EnumValues<GlyphActivity>())
        for (const RuneDesc& returned : Balance.GetReturnedRunesFromGlyph(activity))
            for (const auto& [status, desc] : Balance.VIPStatuses) // some double the number of glyphs made
                EXPECT_LE(returned.Count * desc->GlyphMultiplier,
                          Balance.GetRunesCountDesc(activity)->GetCount(returned.Type))
                    << EnumText(status) << " gets back more runes than a glyph costs";

    // Returns the gold in a reward, and 0 for other kinds of rewards.
    const auto gold = [](const RewardDesc& reward) {
        if (const auto* hero = dynamic_cast<const CharacterRewardDesc*>(reward.BalanceDesc.Get()))
            return hero->ResourceEquivalent.Count; // for players who own the hero already
        const auto* resource = dynamic_cast<const ChangeResourceCountRewardDesc*>(reward.BalanceDesc.Get());
        return resource && resource->ResourceType == ResourceType::Premium ? resource->ResourceCount : 0;
    };
    for (const auto& season : Balance.BattlePass->Seasons) {
        int32_t goldRewards = 0;
        for (const auto& level : season.Levels) goldRewards += gold(level.FreeReward) + gold(level.PremiumReward);
        // Counts the free and the premium rewards together. With 50 levels at 100 gold each, they
        // would have to stay below 5000, or buying the levels would pay for itself.
        EXPECT_LT(goldRewards, season.Levels.Count() * PassLevelPrice());
    }
}

/// Otherwise, players would exchange their gold for silver, and buy the same things more cheaply at the trader's.
TEST_F(Economy, GoldBuysNoLessThanItsValueInSilver) {
    // The gold that a player pays for this amount of silver.
    const auto goldFor = [&](int32_t silver) {
        return Balance.GetConvertedSourceResourceCount(ResourceConversionPair::SilverForGold, silver);
    };
    std::map<CardQuality, int32_t> cheapest;
    for (const auto& card : Balance.CardsSettings)
        for (const auto& [quality, settings] : card->Qualities) {
            const auto& cost = settings->Cost;
            // If 3000 silver can be bought for 30 gold, a card that costs 3000 silver may cost 30
            // gold at most.
            EXPECT_LE(cost.PremiumCost, goldFor(cost.SilverCost)) << EnumText(quality) << " card " << card->ID;
            // Inserts the price if the quality is new, and otherwise leaves the entry alone.
            // Either way, the reference leads to the stored minimum, which the next line lowers.
            int32_t& minimum = cheapest.try_emplace(quality, cost.PremiumCost).first->second;
            minimum = std::min(minimum, cost.PremiumCost);
        }
    // Uses the first sack on offer as the price of a sack, converted to gold if it's sold for
    // silver.
    const auto sackCost = [&](const BXList<SackStoreDesc>& sacks) {
        return sacks[0].ResourceType == ResourceType::Silver ? goldFor(sacks[0].Cost) : sacks[0].Cost;
    };
    const auto valueInGold = [&](const RewardBalanceDesc& reward) {
        if (const auto* money = dynamic_cast<const ChangeResourceCountRewardDesc*>(&reward))
            return money->ResourceType == ResourceType::Silver ? goldFor(money->ResourceCount) : money->ResourceCount;
        if (const auto* materials = dynamic_cast<const MaterialsSacksRewardDesc*>(&reward))
            return materials->MaterialsSackCount * sackCost(General().StoreSettings.MaterialSacks);
        if (const auto* runes = dynamic_cast<const RunesSacksRewardDesc*>(&reward))
            return runes->RunesSackCount * sackCost(General().StoreSettings.RuneSacks);
        // The cast to a reference throws for other kinds of rewards, so a new kind makes this test
        // fail until it's given a value here.
        const auto& cards = dynamic_cast<const RandomCardsRewardDesc&>(reward);
        // Relies on the loop over the cards above. at() throws if the balance has no card of this
        // quality.
        return cards.Count * cheapest.at(cards.Quality);
    };
    // The free reward alone has to be worth the price of its level, for each level and not just on
    // average.
    for (const auto& season : Balance.BattlePass->Seasons)
        for (const auto& level : season.Levels) EXPECT_GE(valueInGold(*level.FreeReward.BalanceDesc), PassLevelPrice());
}

/// Players pay gold to get silver, or to finish work immediately. Beyond the last row of a price table, the price stays
/// the same. So the tables must include large amounts of silver and the longest work.
TEST_F(Economy, LongerWorkAndMoreSilverCostMore) {
    int32_t longestUpgrade = 0, longestCraft = 0;
    for (const auto& [building, upgrades] : Balance.VillageBuildingUpgrades)
        for (const auto& upgrade : upgrades) longestUpgrade = std::max(longestUpgrade, upgrade->UpgradeTime);
    for (const auto& [id, recipe] : Balance.CraftingRecipes)
        longestCraft =
            std::max(longestCraft, Balance.GetCraftingTime(*recipe, MaterialQuality::Brilliant, /*reforging*/ false));
    // The last row has to reach at least as far as the longest work.
    EXPECT_LE(longestUpgrade, Balance.TimeCosts[TimeCostType::Upgrade].Last()->EndTime);
    EXPECT_LE(longestCraft, Balance.TimeCosts[TimeCostType::SmithyCraft].Last()->EndTime);
    const auto goldFor = [&](int32_t silver) {
        return Balance.GetConvertedSourceResourceCount(ResourceConversionPair::SilverForGold, silver);
    };
    // If the table ended before ten million, both amounts would get closer in price, and the
    // factor would fall below 10.
    EXPECT_GE(goldFor(10'000'000), 10 * goldFor(1'000'000));
}

/// Fights ten battles a day, wins half of them, and always makes the cheapest purchase.
class SimulatedPlayer {
    /// Something that a village can buy once for silver.
    struct Purchase {
        int32_t Price = 0;
        std::function<void()> Buy;
    };

public:
    // Every building starts at level 1 and is ready for an upgrade. The balance is kept as a
    // reference, so it has to outlive the player.
    explicit SimulatedPlayer(const Managers::BalanceManager& balance) : m_balance(balance) {
        for (const auto& [building, upgrades] : balance.VillageBuildingUpgrades) m_buildings.Add(building, {});
    }

    void Earn(int32_t day) {
        m_day = day;
        // The division drops the remainder, so days 0 to 3 are spent in league 10, and day 29 in
        // league 10 - 7 = 3. Day 44 would be the first with a negative league.
        const int32_t league = 10 - day / 4; // after a few battles in league 0, the leagues count down from 10
        const LevelGoodsDesc& goods = *m_balance.LevelGoods[ArenaType::Breendalen][league];
        const auto mean = [](const MinMaxCount& range) { return (range.MinCount + range.MaxCount) / 2; };
        const int32_t silverInArena = mean(goods.LootInBuildingsCount.Silver) +
                                      mean(goods.LootInLootObjectsCount.Silver) + mean(goods.SilverInNpcsCount);
        const int32_t loot = silverInArena / 2; // all players together find half of it
        const int32_t victory =
            m_balance.GetLeagueSettingsByNumber(league)->GetRewardsPerVictory(ArenaType::Breendalen)->Silver;
        constexpr int32_t Battles = 10, Victories = 5, Tasks = 900;
        // Multiplies before dividing, to lose less by rounding: with a loot of 55 and 20 players,
        // 10 * 55 / 20 is 27, while 10 * (55 / 20) would be 20.
        m_silver += Battles * loot / Managers::BalanceManager::MaxPlayersCount + Victories * victory + Tasks;
        // Adds the silver of each of the league's chests once a day.
        for (const auto& chest : m_balance.GeneralSettings->ChestsDesc[league]) m_silver += chest.Silver;
    }

    /// Returns the number of purchases.
    int32_t Spend() {
        for (int32_t count = 0;; ++count) {
            // Searched again after each purchase, since buying removes an offer and may open up
            // others, such as recipes for a higher level of the smithy.
            const auto purchases = FindPurchases();
            const auto cheapest = std::ranges::min_element(purchases, {}, &Purchase::Price);
            // The list may be empty, so this is checked before the price is read. If the cheapest
            // offer is too expensive, the others are as well, and the remaining silver is kept for
            // the next day.
            if (cheapest == purchases.end() || cheapest->Price > m_silver) return count;
            m_silver -= cheapest->Price;
            cheapest->Buy();
        }
    }
    /// True if anything is left to buy, even if the player can't afford it yet.
    bool HasMoreToBuy() { return !FindPurchases().empty(); }

private:
    struct Building {
        int32_t Level = 1;
        double ReadyDay = 0; // the day on which the upgrade is finished
    };

    std::vector<Purchase> FindPurchases() {
        std::vector<Purchase> purchases;
        for (const auto& [type, building] : m_buildings) {
            const auto upgrade = m_balance.GetBuildingUpgradeDesc(type, building.Level);
            // An upgrade that ends during the current day counts as finished: on day 3, one that
            // is ready at 3.5 allows the next, while one that is ready at 4.0 has to wait until
            // day 4.
            if (upgrade && building.ReadyDay < m_day + 1) // the player starts the game several times a day
                purchases.push_back(
                    {upgrade->Cost, [this, type, upgrade] {
                         // The new level applies at once, and ReadyDay just delays the next
                         // upgrade. There are 86400 seconds in a day, so 43200 seconds bought on
                         // day 3 give 3.5.
                         m_buildings[type] = {upgrade->Level + 1, m_day + upgrade->UpgradeTime / 86400.0};
                     }});
        }
        // Offers each recipe once, if the smithy's level reaches its rank and a Swordsman can use
        // the item.
        for (const auto& [id, recipe] : m_balance.CraftingRecipes)
            if (recipe->Rank <= m_buildings[VillageBuildingType::Smithy].Level && !m_forged.contains(id) &&
                HasAnyFlag(recipe->CharacterViewTypes, CharacterViewTypeFlag::Swordsman))
                purchases.push_back(
                    {m_balance.GetCraftingCost(*recipe, /*reforging*/ false), [this, id] { m_forged.insert(id); }});
        return purchases;
    }

    const Managers::BalanceManager& m_balance;
    // Set by Earn(), and read when offers are searched and when upgrades are bought.
    int32_t m_day = 0;
    // The silver that the player starts with. What isn't spent carries over from day to day.
    int32_t m_silver = 5000;
    BXDictionary<VillageBuildingType, Building> m_buildings;
    std::set<int32_t> m_forged;
};

TEST_F(Economy, EachDayOfAMonthHasSomethingNew) {
    SimulatedPlayer player(Balance);
    for (int32_t day = 0; day < 30; ++day) {
        // Comes before Spend(), which uses both the day and the silver that this sets.
        player.Earn(day);
        EXPECT_GT(player.Spend(), 0) << "on day " << day + 1;
        // Checked after spending, so the player always has something left to save for.
        EXPECT_TRUE(player.HasMoreToBuy()) << "on day " << day + 1;
    }
}

}
}
