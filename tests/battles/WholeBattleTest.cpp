#include "app/Program.h"
#include "app/sound/SoundManager.h"
#include "app/ticking/TickableManager.h"
#include "base/ManualClock.h"
#include "battles/BattleWatch.h"
#include "client/workflow/LauncherClient.h"
#include "client/workflow/MainManager.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/session/BattleSessionBase.h"
#include "logging/Debug.h"

#include <gmock/gmock.h>

namespace ZR_EngineLauncher::Client {
namespace {

/// What can be asked for on the command line.
int Wish(const char* name, int fallback) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : fallback;
}

/// The program as it starts, with a clock that runs as fast as the battle is worked out.
struct WholeBattleTest : testing::Test {
    WholeBattleTest() {
        m_subscriptions.Add(Debug::EventLog,
                            [this](const std::string& text, const base::Object*, engine::LogType type) {
                                if (type == engine::LogType::Error || type == engine::LogType::Exception)
                                    Errors.push_back(text);
                            });
        Program.emplace();
        Program->Start();
    }
    void Step() {
        constexpr double Seconds = 1.0 / 30;
        Clock.Advance(base::TimeSpan::FromSeconds(Seconds));
        Program->Application->Step(Seconds);
    }
    /// Files are read in their own time.
    void WaitUntilLoaded() {
        while (!IsIn(BattleSessionState::WaitStartBattle) && Errors.empty()) Step();
        while (MainManager::Instance().CurrentGameState() != GameState::TutorialBattle && Errors.empty()) Step();
    }
    /// False when it takes longer.
    template <class F> bool RunUntil(double seconds, F condition) {
        const base::TimeSpan end = Clock.Elapsed() + base::TimeSpan::FromSeconds(seconds);
        while (Clock.Elapsed() < end && Errors.empty()) {
            if (condition()) return true;
            Step();
        }
        return false;
    }
    static bool IsIn(BattleSessionState state) {
        return ZRApplication::Launched() && Main().Session() && Main().Session()->SessionState() == state;
    }
    /// Fights the one that was loaded last, and returns what came of it.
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
        return BattleWatch::Result(now());
    }
    base::ManualClock Clock;
    std::optional<::Program<LauncherClient>> Program;
    std::vector<std::string> Errors;
    base::Unhandled::Subscription ErrorSubscription =
        base::Unhandled::Subscribe([this](auto, const auto& error) { Errors.push_back(base::ErrorMessage(error)); });

private:
    Subscriptions m_subscriptions;
};

/// BATTLES in the environment asks for more of them, ARENA for another one than Breendalen, SEED for other chances,
/// STRONGER=1 for a team 1 that fights better than team 2.
TEST_F(WholeBattleTest, IsFoughtToItsResultAndTheNextOneFollows) {
    const char* arena = std::getenv("ARENA");
    BX::Core::RandomUtils::Seed(uint32_t(Wish("SEED", 1)));
    WaitUntilLoaded();
    for (int battles = Wish("BATTLES", 1); battles > 0 && Errors.empty(); battles--) {
        if (arena) {
            auto& workflow = MainManager::Instance().Workflow();
            workflow.EndBattle();
            const auto silence = SoundManager::Instance().UnloadBattleSounds();
            while (!silence.IsCompleted()) Step();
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
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
