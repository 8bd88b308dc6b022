#include "client/battle/WholeBattle.h"

#include "WaitUntil.h"
#include "app/sound/SoundManager.h"
#include "battles/BattleWatch.h"
#include "game/battle/session/AccountGameplayInfo.h"

namespace ZR_EngineLauncher::Client {
namespace {

/// The player's village, with heroes as new as those of the bots, so that the teams are equal.
struct EvenVillage final : IBattleVillage {
    EvenVillage() { BX::Core::SingletonManual<IBattleVillage>::SetInstance(this); }
    ~EvenVillage() override { BX::Core::SingletonManual<IBattleVillage>::SetInstance(Village.Get()); }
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

    const base::Ptr<IBattleVillage> Village = BX::Core::SingletonManual<IBattleVillage>::Instance();
};

struct WholeBattleTest : WholeBattle {
    /// Fights the battle that was loaded last, and returns its result.
    std::string Fight() {
        EXPECT_TRUE(RunUntil(10, [] { return IsIn(BattleSessionState::Battle); }));
        BattleWatch watch;
        watch.IsTeam1Stronger = Wish("STRONGER", 0);
        const base::TimeSpan begin = Clock.Elapsed();
        const auto now = [&] { return float((Clock.Elapsed() - begin).TotalSeconds()); };
        EXPECT_TRUE(RunUntil(700, [&] {
            if (!IsIn(BattleSessionState::Battle)) return true;
            watch.Look(now());
            return false;
        }));
        EXPECT_THAT(watch.Complaints, testing::IsEmpty());
        EXPECT_LT(watch.ShareOfOverlaps(), 0.05) << "crowds are heaps";
        return BattleWatch::Result(now());
    }
};

/// Environment: BATTLES is the number of battles, ARENA replaces Breendalen, PLAYED=2 plays as somebody in their third
/// battle, and STRONGER=1 makes team 1 fight better than team 2.
TEST_F(WholeBattleTest, IsFoughtToItsResultAndTheNextOneFollows) {
    const char* arena = std::getenv("ARENA");
    if (const int played = Wish("PLAYED", -1); played >= 0) BeginAfter(played);
    WaitUntilLoaded();
    std::optional<EvenVillage> village;
    if (!Wish("STRONGER", 0)) village.emplace();
    for (int battles = Wish("BATTLES", 1); battles > 0 && Errors.empty(); battles--) {
        if (arena) {
            auto& workflow = MainManager::Instance().Workflow();
            workflow.EndBattle();
            const auto silence = SoundManager::Instance().UnloadBattleSounds();
            WaitUntil([&] { return silence.IsCompleted(); }, [&] { Step(); });
            workflow.LoadTutorialBattle(BattleMode::Training, base::ParseEnum<ArenaType>(arena));
            WaitUntilLoaded();
        }
        std::puts(Fight().c_str());
        std::fflush(stdout);
        EXPECT_TRUE(RunUntil(30, [] { return IsIn(BattleSessionState::BattleFinished); }));
        WaitUntilLoaded();
        std::puts(BattleWatch::Leftovers().c_str());
    }
    EXPECT_TRUE(RunUntil(10, [] { return IsIn(BattleSessionState::Battle); }));
    const auto& seas =
        SoundManager::Instance().SoundLevels()[SoundLevel::BattleSoundsWaterLevel]->AudioSourceControllers;
    EXPECT_EQ(std::ranges::count_if(seas, &AudioSourceController::IsPlaying), 1) << "no arena is heard in the next one";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
