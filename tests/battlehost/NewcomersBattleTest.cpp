#include "EnvironmentNumber.h"
#include "UnhandledErrors.h"
#include "app/Program.h"
#include "base/ManualClock.h"
#include "battlehost/BattleClient.h"
#include "battlehost/BeginnerBot.h"
#include "battlehost/HostManager.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/session/Team.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/PlayerLooks.h"
#include "protocol/battle/BattleLoadout.h"
#include "servers/program/ServerContent.h"
#include "village/buildings/SmallBuildings.h"
#include "village/player/SimulatedVillage.h"
#include "village/session/SeasonControllers.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

namespace {

using Gameplay = base::Ref<ZR_Core::AccountGameplayInfo>;

/// Returns what a new player owns after a number of battles. After three, most players have filled their ship with
/// heroes. So from then on, this uses the village of players who start without the tutorial: its ship is full, too.
Gameplay MakeNewPlayer(int32_t battlesBefore) {
    auto desc = GameServers::ServerContent("content/server", /*teachesNewcomers*/ battlesBefore < 3).Village;
    desc.Statistic.IncreaseStatisticValue(ZR_Core::StatisticsActionType::TotalBattles, battlesBefore);
    desc.VillageDesc.LeagueDesc.Trophies = 20 * battlesBefore;
    return MakeBattleLoadout(TestVillage(desc));
}

/// Simulates a player like the one of `Month` in test_village, until they have upgraded their ship in this league.
/// Returns what they own then. If `isUpgraded` is false, they still have the previous ship.
Gameplay MakeShipUpgrader(int32_t league, bool isUpgraded) {
    constexpr int MaxDays = 80;
    Gameplay loadout;
    while (!loadout) {
        SimulatedVillage simulated(SimulatedVillage::MakeNewPlayer());
        const LeagueControllerBase& leagues = simulated.Village.LeagueController();
        Subscriptions subscriptions;
        subscriptions.Add(simulated.Owner.Drakkar().EventUpgradeFinished,
                          [&](const VillageBuilding&, bool hasFinished) {
                              if (hasFinished && leagues.LeagueNumber() == league)
                                  loadout = MakeBattleLoadout(simulated.Village);
                          });
        // New players are in league 0. Then the numbers fall from 10 to 1, the best league.
        for (int day = 0; !loadout && (day == 0 || leagues.LeagueNumber() >= league) && day < MaxDays; ++day)
            simulated.PlayDay();
    }
    if (!isUpgraded) loadout->DrakarLevel--;
    return loadout;
}

/// Simulates battles of a single player, usually a new one, among bots. The player's heroes are controlled by a normal
/// bot or by a BeginnerBot. The clock runs as fast as the battle can be simulated.
struct NewcomersBattleTest : testing::Test {
    static constexpr char Key[] = "key";
    static constexpr int32_t Account = 20001;

    static BattleSetup MakeSetup(const Gameplay& gameplay) {
        const char* const arena = std::getenv("ARENA");
        BattleSetup setup{.BattleID = 1, .SeasonNumber = 12}; // by then, all heroes have been released
        setup.ArenaType = arena ? base::ParseEnum<ArenaType>(arena) : ArenaType::Breendalen;
        BattleSetup::Player player;
        player.SessionInfo =
            base::Make<ZR_Core::SessionInfoPlayer>(/*isBot*/ false, Account, TeamType::Team1, /*maxSlots*/ 1);
        player.SessionInfo->SetName("Newcomer");
        player.GameplayInfo = gameplay;
        player.GameplayInfo->SecretKey = Key;
        setup.Players.Add(player);
        setup.Level = ZR_Core::Managers::BalanceManager::Instance().GetLeagueNumber(gameplay->PlayerTotalBattles,
                                                                                    gameplay->PlayerTrophies);
        for (const TeamType team :
             {TeamType::Team1, TeamType::Team1, TeamType::Team2, TeamType::Team2, TeamType::Team2})
            setup.Bots.Add({team, "Bot", AvatarType::Default1});
        return setup;
    }

    struct Outcome {
        bool HasBurnedShip = false, HasWon = false; // whether anybody burned a ship, and whether the player's team won
        int64_t BurnedShips = 0, LitTorches = 0, Damage = 0; // by the player
        int64_t TeamDamage = 0;                              // by the player's whole team
        std::vector<float> Lifetimes;                        // of the player's heroes, if a BeginnerBot plays
    };
    Outcome Fight(const Gameplay& gameplay, bool isBeginner) {
        const BattleSetup setup = MakeSetup(gameplay);
        base::ManualClock clock;
        Program<PlainLauncher> program;
        HostManager host(setup, *program.Application);
        std::optional<BeginnerBot> beginner;
        float seconds = 0;
        const auto runUntil = [&](auto condition) {
            for (constexpr float MaxSeconds = 600; !condition() && seconds < MaxSeconds && Errors.empty();) {
                clock.Advance(base::TimeSpan::FromSeconds(HostManager::FrameTime));
                host.Frame(HostManager::FrameTime);
                seconds += float(HostManager::FrameTime);
                if (beginner) beginner->Tick(float(HostManager::FrameTime));
            }
        };
        { // the player joins and leaves, so that a bot takes over
            const ZR_MultiplayerCore::BattleClient player(host.Url(), Account, Key);
            runUntil([&] {
                std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the network runs in real time
                return player.IsPlaying();
            });
        }
        if (isBeginner) beginner.emplace(Account);
        const BattleController& battle = *host.Battle().BattleController;
        std::map<CharacterViewType, std::pair<int, int>> heroes; // the normal bots' kills of heroes, and their deaths
        RegistrySubscriber<CharacterHuman> heroSubscriber;
        heroSubscriber.Start(*battle.CharacterManager, [&](CharacterHuman& hero, Subscriptions& subscriptions) {
            if (hero.IsNPC() || (beginner && hero.AccountID() == Account)) return;
            subscriptions.Add(hero.EventCharacterKill, [&](Character& killer, Character& victim, const PunchInfo&) {
                heroes[killer.ViewType].first += !victim.IsNPC();
            });
            subscriptions.Add(hero.EventDead,
                              [&](Character& dead, const PunchInfo&) { heroes[dead.ViewType].second++; });
        });
        runUntil([&] { return host.Report().has_value(); });
        heroSubscriber.Stop();
        EXPECT_TRUE(host.Report());
        Outcome outcome{.HasBurnedShip =
                            battle.DrakarManager->Objects.Exists([](const auto& ship) { return ship->IsDestroyed; }),
                        .HasWon = host.Battle().Team1->IsTeamWin};
        using enum ZR_Core::StatisticsActionType;
        for (const auto& item : battle.StatisticsController->Items()) {
            if (item->TeamUID == TeamType::Team1) outcome.TeamDamage += (*item)[TotalMakeDamage];
            if (item->AccountID != Account) continue;
            outcome.Damage += (*item)[TotalMakeDamage];
            outcome.BurnedShips += (*item)[TotalDrakarsBurns];
            outcome.LitTorches += (*item)[TotalTorchesTaken];
        }
        if (beginner) outcome.Lifetimes = beginner->Lifetimes;
        const auto& score = *battle.ScoreController;
        const auto& team = host.Battle().Team1->Players;
        const auto betterCount = std::ranges::count_if(team, [&](const auto& player) {
            return score.GetTotalScoreByAccount(player.Key) > score.GetTotalScoreByAccount(Account);
        });
        std::puts(
            fmt::format("{} after {:.0f} s, {}: {}. The player was number {} of their side, and took {} silver home",
                        outcome.HasWon ? "Won" : "Not won", seconds,
                        outcome.HasBurnedShip ? "a ship burned" : "no ship burned",
                        base::EnumText(host.Battle().SessionController->EndReason), betterCount + 1,
                        team[Account]->SilverProfit)
                .c_str());
        for (const auto& [type, counts] : heroes)
            std::puts(fmt::format("{} killed {} and died {} times", base::EnumText(type), counts.first, counts.second)
                          .c_str());
        return outcome;
    }

    UnhandledErrors Errors;
};

/// By default, this only checks that one battle ends without errors. With BATTLES=100, a ship must burn in eight of ten
/// battles, and the player's team must win often enough.
///
/// Environment: ARENA replaces Breendalen. PLAYED is the number of earlier battles of the new player, 2 by default.
/// LEAGUE=7 plays as somebody who is about to upgrade their ship in that league, and RAISED=1 adds the upgrade.
/// BEGINNER=1 uses a BeginnerBot. "tools/fairness" runs this test with various values.
TEST_F(NewcomersBattleTest, HasAGoalInReach) {
    constexpr int MinBattles = 100;
    const int battles = EnvironmentNumber("BATTLES", 1), league = EnvironmentNumber("LEAGUE", 0);
    int burned = 0, won = 0;
    for (int battle = 0; battle < battles && Errors.empty(); ++battle) {
        BX::Core::RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1) + battle));
        const Gameplay player = league ? MakeShipUpgrader(league, EnvironmentNumber("RAISED", 0) != 0)
                                       : MakeNewPlayer(EnvironmentNumber("PLAYED", 2));
        const Outcome outcome = Fight(player, EnvironmentNumber("BEGINNER", 0) != 0);
        burned += outcome.HasBurnedShip;
        won += outcome.HasWon;
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
    if (battles < MinBattles) return;
    std::puts(fmt::format("Of {} battles, a ship burned in {}, and the player won {}", battles, burned, won).c_str());
    EXPECT_GE(burned, battles * 0.8);
    EXPECT_GE(won, battles * (league ? 0.35 : 0.5));
}

/// The results of the beginner's bot in some battles.
struct BeginnerSummary {
    explicit BeginnerSummary(const std::vector<NewcomersBattleTest::Outcome>& battles)
        : Battles(double(battles.size())) {
        std::vector<float> lives;
        for (const auto& battle : battles) {
            Won += battle.HasWon / Battles;
            BurnedShips += (battle.BurnedShips > 0) / Battles;
            Torches += double(battle.LitTorches) / Battles;
            Damage += double(battle.Damage) / double(std::max<int64_t>(battle.TeamDamage, 1)) / Battles;
            lives.insert(lives.end(), battle.Lifetimes.begin(), battle.Lifetimes.end());
        }
        std::ranges::sort(lives);
        if (!lives.empty()) MedianLifetime = lives[lives.size() / 2];
    }
    void Print(std::string_view name) const {
        std::puts(
            fmt::format("{}, {} fought: won {:.0f} %, burned a ship in {:.0f} %, lit {:.1f} torches, lived {:.0f} s, "
                        "did {:.0f} % of their side's damage",
                        name, Battles, 100 * Won, 100 * BurnedShips, Torches, MedianLifetime, 100 * Damage)
                .c_str());
    }
    double Battles, Won = 0, BurnedShips = 0, Torches = 0, Damage = 0;
    float MedianLifetime = 0; ///< in seconds
};

/// Plays the first five battles in turn. With BATTLES=100, the player wins most of them, and burns a ship in one of
/// three.
TEST_F(NewcomersBattleTest, BeginnersHaveAChance) {
    constexpr int FirstBattles = 5, MinBattles = 100;
    const int battles = EnvironmentNumber("BATTLES", 1);
    std::vector<Outcome> outcomes, outcomesByNumber[FirstBattles];
    for (int battle = 0; battle < battles && Errors.empty(); ++battle) {
        BX::Core::RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1) + battle));
        outcomes.push_back(Fight(MakeNewPlayer(battle % FirstBattles), /*isBeginner*/ true));
        outcomesByNumber[battle % FirstBattles].push_back(outcomes.back());
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
    for (int number = 0; number < FirstBattles; ++number)
        if (!outcomesByNumber[number].empty())
            BeginnerSummary(outcomesByNumber[number]).Print(fmt::format("Battle {}", number + 1));
    const BeginnerSummary summary(outcomes);
    EXPECT_GT(summary.Damage, 0) << "the player must do damage";
    if (battles < MinBattles) return;
    summary.Print("All");
    EXPECT_GE(summary.MedianLifetime, 25);
    EXPECT_GE(summary.Won, 0.6);
    EXPECT_LE(summary.Won, 0.85);
    EXPECT_GE(summary.BurnedShips, 0.3);
}

}
