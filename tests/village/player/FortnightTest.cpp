#include "EnvironmentNumber.h"
#include "core/utils/RandomUtils.h"
#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/player/PlayerActions.h"
#include "village/player/RandomBattle.h"
#include "village/player/TestHost.h"
#include "village/session/SeasonControllers.h"

#include <iostream>

namespace {

using namespace std::chrono_literals;
using BX::Core::RandomUtils;

/// A new player who plays for an hour a day: six battles, after each of which they claim everything they can and buy
/// what they can afford.
class SimulatedNewPlayer {
public:
    explicit SimulatedNewPlayer(const VillageSessionDesc& desc) : m_village(desc), m_host(m_village) {
        m_subscriptions.Add(Owner().EventSilverChanged, [this](int32_t, int32_t change, const auto&) {
            (change > 0 ? EarnedSilver : SpentSilver) += std::abs(change);
        });
    }
    VillageController& Owner() { return *m_village.VillageController; }
    int32_t Trophies() { return m_village.LeagueController().Trophies(); }

    void PlayDay(int32_t day) {
        EarnedSilver = SpentSilver = 0;
        ActionCounts.clear();
        for (int32_t battle = 0; battle < 6; ++battle) {
            m_host.Fight();
            for (const char* reward : {"take a reward", "open a chest", "open a sack", "use a card", "throw dice"})
                for (int32_t i = 0; i < 10 && TryAction(reward); ++i) {
                }
            for (const char* action : {"upgrade a building", "forge an item", "put an item on", "take an item apart"})
                TryAction(action);
            if (day % 3 == 0) // the player saves money on the other days
                for (const char* action :
                     {"hire a hero", "take a hero aboard", "buy a figurehead", "change the figurehead", "buy a card"})
                    TryAction(action);
            AdvanceTime(10min);
        }
        AdvanceTime(23h);
    }

    int32_t EarnedSilver = 0, SpentSilver = 0;   ///< on the latest day
    std::map<std::string, int32_t> ActionCounts; ///< how often the player did each action on the latest day

private:
    /// Returns false if the action isn't possible.
    bool TryAction(std::string_view name) {
        ActionContext context{m_village, m_host};
        for (const auto part : {WorkshopActions(), HeroActions(), TradeActions(), TaskActions()})
            for (const PlayerAction& action : part)
                if (action.Name == name) return action.Try(context) && ++ActionCounts[action.Name];
        throw std::invalid_argument("Unknown player action: " + std::string(name));
    }
    void AdvanceTime(base::TimeSpan time) {
        m_village.AdvanceTime(time);
        m_host.Tick();
    }

    TestVillage m_village;
    TestHost m_host;
    Subscriptions m_subscriptions;
};

/// Returns the average silver for a victory and for a defeat, including the league's reward.
std::pair<int32_t, int32_t> MeasureBattleSilver(VillageSessionBase& village) {
    int64_t silver[2] = {}, count[2] = {};
    for (int32_t i = 0; i < 400; ++i) {
        TestBattle battle = MakeRandomBattle(village);
        const PlayerBattleRewardDesc& reward = battle.Reward();
        silver[reward.IsWon] += reward.BattleReward.Silver + reward.LeagueReward.Silver;
        ++count[reward.IsWon];
    }
    return {int32_t(silver[true] / count[true]), int32_t(silver[false] / count[false])};
}

TEST(Victory, IsWorthMoreThanAnAdvertOrTwoDefeatsInEachLeague) {
    constexpr int32_t Advert = 500; // more silver than any advert brings
    RandomUtils::Seed(1);
    TestVillage village;
    LeagueControllerBase& leagues = village.LeagueController();
    const auto checkBattleSilver = [&] {
        const auto [victory, defeat] = MeasureBattleSilver(village);
        std::cout << "League " << leagues.LeagueNumber() << ": " << victory << " for a victory, " << defeat
                  << " for a defeat\n";
        EXPECT_GT(victory, Advert);
        EXPECT_GT(victory, 2 * defeat);
    };
    checkBattleSilver(); // for a new player
    // After enough battles, the league depends on the trophies.
    village.VillageController->PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 50);
    for (const auto& league : ZR_Core::Managers::BalanceManager::Instance().LeagueDesc->LeaguesSettings) {
        leagues.SetTrophies(league.Value.MinCount);
        ASSERT_EQ(leagues.LeagueNumber(), league.Number);
        checkBattleSilver();
    }
}

/// In the environment, SEED=2 plays as another player, and DAYS=30 plays the whole month. After the first two weeks,
/// the player saves for several days at a time, so the last check fails on days without a purchase.
TEST(Fortnight, EachDayBringsSilverARewardAndAPurchase) {
    const TestVillage idleVillage; // installs the test's clock before the next lines read the date
    RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1)));
    VillageSessionDesc desc = TestVillage::LoadStored();
    desc.AccountInfo.CreateDate = base::Clock::Device().UtcNow();
    SimulatedNewPlayer player(desc);
    std::cout << "day | level | trophies | silver earned | spent | left | gold | actions\n";
    for (int32_t day = 1; day <= EnvironmentNumber("DAYS", 14); ++day) {
        SCOPED_TRACE(day);
        player.PlayDay(day);
        std::cout << day << " | " << player.Owner().Level() << " | " << player.Trophies() << " | "
                  << player.EarnedSilver << " | " << player.SpentSilver << " | " << player.Owner().Silver() << " | "
                  << player.Owner().Gold() << " |";
        for (const auto& [action, count] : player.ActionCounts) std::cout << " " << action << " " << count << ",";
        std::cout << "\n";
        const auto getCount = [&](const char* action) {
            return player.ActionCounts.contains(action) ? player.ActionCounts.at(action) : 0;
        };
        EXPECT_GT(getCount("take a reward"), 0);
        EXPECT_GT(player.EarnedSilver, 0);
        EXPECT_GT(getCount("upgrade a building") + getCount("forge an item") + getCount("hire a hero") +
                      getCount("buy a figurehead") + getCount("buy a card"),
                  0);
    }
}

}
