/*
 * Plays complete battles through the client's main loop and checks that each one ends in a result
 * and that another battle follows. Fight steps the program while a BattleMonitor samples the
 * running battle, then checks the problems it collected and returns a description of the result.
 * The test repeats this for the requested number of battles, and a replaced IBattleVillage can
 * even out the teams in the meantime. Loading has to finish before each fight, because Fight
 * expects the battle state to arrive soon.
 */
#include "client/battle/WholeBattle.h"

#include "WaitUntil.h"
#include "app/sound/SoundManager.h"
#include "battles/BattleMonitor.h"
#include "game/battle/session/AccountGameplayInfo.h"

namespace ZR_EngineLauncher::Client {
namespace {

/// The player's village, with heroes as new as those of the bots, so that the teams are equal.
struct EqualTeamsVillage final : IBattleVillage {
    EqualTeamsVillage() { BX::Core::SingletonManual<IBattleVillage>::SetInstance(this); }
    // This body runs before the members are destroyed, so Village still holds the earlier instance
    // when it is put back.
    ~EqualTeamsVillage() override { BX::Core::SingletonManual<IBattleVillage>::SetInstance(Village.Get()); }
    Player LocalPlayer() const override {
        Player player = Village->LocalPlayer();
        for (auto& hero : player.GameplayInfo->Characters) {
            hero.Valor = hero.HealthIncrement = hero.DamageIncrement = 0;
            hero.Ability1Level = hero.Ability2Level = 1;
        }
        return player;
    }
    int32_t SeasonNumber() const override { return Village->SeasonNumber(); }
    int32_t LeagueNumber() const override { return Village->LeagueNumber(); }

    // Initialized before the constructor's body replaces the singleton, so it captures the earlier
    // village. If it were read afterwards, LocalPlayer would call itself without end.
    const base::Ptr<IBattleVillage> Village = BX::Core::SingletonManual<IBattleVillage>::Instance();
};

struct WholeBattleTest : WholeBattle {
    /// Fights the battle that was loaded last, and returns its result.
    std::string Fight() {
        EXPECT_TRUE(RunUntil(10, [] { return IsBattleInState(BattleSessionState::Battle); }));
        BattleMonitor monitor;
        monitor.IsTeam1Stronger = EnvironmentNumber("STRONGER", 0);
        // Times given to the monitor count from the start of this battle, not from the start of
        // the program, so several battles in one run are measured alike.
        const base::TimeSpan begin = Clock.Elapsed();
        const auto now = [&] { return float((Clock.Elapsed() - begin).TotalSeconds()); };
        // The condition doubles as a hook that runs while the battle goes on. It checks the state
        // first, so the monitor doesn't sample a battle that has already left the Battle state.
        EXPECT_TRUE(RunUntil(700, [&] {
            if (!IsBattleInState(BattleSessionState::Battle)) return true;
            monitor.Update(now());
            return false;
        }));
        EXPECT_THAT(monitor.Problems, testing::IsEmpty());
        EXPECT_LT(monitor.OverlapShare(), 0.05) << "too many characters overlap";
        return BattleMonitor::DescribeResult(now());
    }
};

/// Environment: BATTLES is the number of battles, ARENA replaces Breendalen, PLAYED=2 plays as somebody in their third
/// battle, and STRONGER=1 makes team 1 fight better than team 2.
TEST_F(WholeBattleTest, IsFoughtToItsResultAndTheNextOneFollows) {
    const char* arena = std::getenv("ARENA");
    // The default of -1 means that PLAYED is unset and leaves the count alone, while PLAYED=0 is a
    // real value and is applied.
    if (const int played = EnvironmentNumber("PLAYED", -1); played >= 0) SetBattlesPlayed(played);
    WaitUntilLoaded();
    // Stays empty if STRONGER is set, so the normal village remains. Otherwise the replacement
    // lasts until the end of the test, across all battles.
    std::optional<EqualTeamsVillage> village;
    if (!EnvironmentNumber("STRONGER", 0)) village.emplace();
    for (int battles = EnvironmentNumber("BATTLES", 1); battles > 0 && Errors.empty(); battles--) {
        if (arena) {
            auto& workflow = MainManager::Instance().Workflow();
            // The battle that was loaded by itself is ended and its sounds are unloaded before the
            // chosen arena is loaded. Unloading is asynchronous and needs Step to keep the program
            // running meanwhile.
            workflow.EndBattle();
            const auto unloading = SoundManager::Instance().UnloadBattleSounds();
            WaitUntil([&] { return unloading.IsCompleted(); }, [&] { Step(); });
            workflow.LoadTutorialBattle(BattleMode::Training, base::ParseEnum<ArenaType>(arena));
            WaitUntilLoaded();
        }
        std::puts(Fight().c_str());
        std::fflush(stdout);
        EXPECT_TRUE(RunUntil(30, [] { return IsBattleInState(BattleSessionState::BattleFinished); }));
        WaitUntilLoaded();
        std::puts(BattleMonitor::DescribeResourceUse().c_str());
    }
    // The battle after the last counted one must start too, so BATTLES=1 fights one battle and
    // sees a second begin.
    EXPECT_TRUE(RunUntil(10, [] { return IsBattleInState(BattleSessionState::Battle); }));
    const auto& seas =
        SoundManager::Instance().SoundLevels()[SoundLevel::BattleSoundsWaterLevel]->AudioSourceControllers;
    EXPECT_EQ(std::ranges::count_if(seas, &AudioSourceController::IsPlaying), 1)
        << "only the sea of the current arena should be heard";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
