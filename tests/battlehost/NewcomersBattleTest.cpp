#include "Wish.h"
#include "app/Program.h"
#include "base/ManualClock.h"
#include "battlehost/Guest.h"
#include "battlehost/HostManager.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/IMainManager.h"
#include "game/battle/world/Drakar.h"
#include "protocol/battle/BroughtIntoBattle.h"
#include "standin/program/ServerContent.h"
#include "village/TestVillage.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

namespace {

/// The third battle of a new account: he brings what newcomers have, alone among bots. One of them takes his place, who
/// counts as a player. Time passes as fast as the battle is worked out.
struct NewcomersBattleTest : testing::Test {
    static constexpr char Key[] = "key";
    static constexpr int32_t Before = 2; ///< battles that he has fought

    static BattleOrder::Player Newcomer() {
        auto desc = StandIn::ServerContent("content/server", true).Village;
        desc.Statistic.IncreaseStatisticValue(ZR_Core::StatisticsActionType::TotalBattles, Before);
        desc.VillageDesc.LeagueDesc.Trophies = 20 * Before;
        const TestVillage village(desc);
        BattleOrder::Player player;
        player.SessionInfo = base::Make<ZR_Core::SessionInfoPlayer>(false, village.AccountID, TeamType::Team1, 1);
        player.SessionInfo->SetName("Newcomer");
        player.GameplayInfo = BroughtIntoBattle(village);
        player.GameplayInfo->SecretKey = Key;
        return player;
    }
    static BattleOrder Order() {
        const char* const arena = std::getenv("ARENA");
        BattleOrder order{.BattleID = 1};
        order.ArenaType = arena ? base::ParseEnum<ArenaType>(arena) : ArenaType::Breendalen;
        order.Players.Add(Newcomer());
        order.Level = ZR_Core::Managers::BalanceManager::Instance().GetLeagueNumber(
            Before, order.Players[0].GameplayInfo->PlayerTrophies);
        for (const TeamType team :
             {TeamType::Team1, TeamType::Team1, TeamType::Team2, TeamType::Team2, TeamType::Team2})
            order.Bots.Add({team, "Bot", AvatarType::Default1});
        return order;
    }

    struct Outcome {
        bool HasBurned = false, HasWon = false;
    };
    Outcome Fight() {
        const BattleOrder order = Order(); // a village has a clock of its own
        base::ManualClock clock;
        Program<PlainLauncher> program;
        HostManager host(order, *program.Application);
        float seconds = 0;
        const auto runUntil = [&](auto condition) {
            for (constexpr float Longest = 600; !condition() && seconds < Longest && Errors.empty();) {
                clock.Advance(base::TimeSpan::FromSeconds(HostManager::FrameTime));
                host.Frame(HostManager::FrameTime);
                seconds += float(HostManager::FrameTime);
            }
        };
        {
            const ZR_MultiplayerCore::Guest player(host.Url(), order.Players[0].SessionInfo->AccountID, Key);
            runUntil([&] {
                std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the network has its own pace
                return player.IsPlaying();
            });
        }
        runUntil([&] { return host.Report().has_value(); });
        EXPECT_TRUE(host.Report());
        const auto& ships = host.Battle().BattleController->DrakarManager->Objects;
        const Outcome outcome{ships.Exists([](const auto& ship) { return ship->IsDestroyed; }),
                              host.Battle().Team1->IsTeamWin};
        std::puts(fmt::format("{} after {:.0f} s, {}: {}", outcome.HasWon ? "Won" : "Not won", seconds,
                              outcome.HasBurned ? "a ship burned" : "no ship burned",
                              base::EnumText(host.Battle().SessionController->EndReason))
                      .c_str());
        return outcome;
    }

    std::vector<std::string> Errors;
    base::Unhandled::Subscription ErrorSubscription =
        base::Unhandled::Subscribe([this](auto, const auto& error) { Errors.push_back(base::ErrorText(error)); });
};

/// In a hundred battles a ship burns in eight of ten, and his side wins five to eight: BATTLES=100 asks for them, and
/// ARENA=Trollheim for another arena than Breendalen. A few tell nothing but that he can fight them.
TEST_F(NewcomersBattleTest, HasAGoalInReach) {
    constexpr int Enough = 100;
    const int battles = Wish("BATTLES", 1);
    int burned = 0, won = 0;
    for (int battle = 0; battle < battles && Errors.empty(); ++battle) {
        BX::Core::RandomUtils::Seed(uint32_t(Wish("SEED", 1) + battle));
        const Outcome outcome = Fight();
        burned += outcome.HasBurned;
        won += outcome.HasWon;
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
    if (battles < Enough) return;
    std::puts(fmt::format("Of {} battles, a ship burned in {}, and he won {}", battles, burned, won).c_str());
    EXPECT_GE(burned, battles * 0.8);
    EXPECT_GE(won, battles * 0.5);
    EXPECT_LE(won, battles * 0.8);
}

}
