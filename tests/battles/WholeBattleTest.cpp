#include "app/Program.h"
#include "app/sound/SoundManager.h"
#include "app/ticking/TickableManager.h"
#include "base/ManualClock.h"
#include "client/workflow/LauncherClient.h"
#include "client/workflow/MainManager.h"
#include "core/utils/RandomUtils.h"
#include "engine/tree/BehaviourTree.h"
#include "game/battle/score/BattleStatisticsController.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "logging/Debug.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

namespace ZR_EngineLauncher::Client {
namespace {

using ZR_Core::StatisticsActionType;

/// What can be seen of the heroes of one battle.
class Watch {
public:
    static constexpr float LongestRest = 30;

    void Look(float now) {
        const auto& battle = *Main().BattleController();
        for (const auto& hero : battle.CharacterManager->Humans()) {
            if (hero->IsNPC() || hero->Dead() || !hero->Active()) {
                m_rests.erase(hero->UID());
                continue;
            }
            const Vector3f place = hero->Position();
            auto& rest = m_rests.try_emplace(hero->UID(), place, now).first->second;
            if (Vector3f::Distance(rest.Place, place) > 1) rest = {place, now};
            if (now - rest.Since > LongestRest) {
                Complaints.push_back(fmt::format("{:.0f} s: {} rests. {}", now, Describe(*hero), RunningSteps(*hero)));
                rest.Since = now;
            }
            constexpr float Deepest = -6, Highest = 12; // of the arenas' ground, with all that stands on it
            if (place.Y < Deepest || place.Y > Highest)
                Complaints.push_back(fmt::format("{:.0f} s: {} has left the ground", now, Describe(*hero)));
        }
    }

    std::vector<std::string> Complaints;

private:
    struct Rest {
        Vector3f Place;
        float Since = 0;
    };
    static std::string Describe(const CharacterHuman& hero) {
        const auto& target = hero.Target();
        return fmt::format("{} {} at {}, {} {} at {}", base::EnumText(hero.ViewType), hero.UID(),
                           hero.Position().ToString(), hero.StateController().IsRunToTarget ? "runs to" : "aims at",
                           target ? base::EnumText(target->TargetType()) : "nothing",
                           target && target->HasValidPosition() ? target->Position().ToString() : "");
    }
    /// The way through his behaviour tree.
    static std::string RunningSteps(const CharacterHuman& hero) {
        std::string steps;
        for (const auto& tree : engine::Scene::FindAll<engine::BehaviourTree>()) {
            if (!tree->GetObject().Name().starts_with(std::to_string(hero.UID()) + " - ")) continue;
            steps += tree->GetObject().Name() + ":";
            for (const auto* task : tree->Tasks())
                if (task->IsRunning()) steps += " " + task->GetObject().Name();
        }
        return steps;
    }

    std::map<uint32_t, Rest> m_rests;
};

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
        Watch watch;
        const base::TimeSpan begin = Clock.Elapsed();
        const auto now = [&] { return float((Clock.Elapsed() - begin).TotalSeconds()); };
        EXPECT_TRUE(RunUntil(700, [&] {
            if (!IsIn(BattleSessionState::Battle)) return true;
            watch.Look(now());
            return false;
        }));
        EXPECT_THAT(watch.Complaints, testing::IsEmpty());
        return Summary(now());
    }
    static std::string Summary(float seconds) {
        const auto& session = *Main().Session();
        const auto sum = [&](StatisticsActionType type) {
            std::array<int64_t, 2> teams{};
            for (const auto& item : session.BattleController->StatisticsController->Items())
                teams[item->TeamUID == TeamType::Team2] += (*item)[type];
            return fmt::format("{}:{}", teams[0], teams[1]);
        };
        int32_t houses = 0;
        for (const auto& [hero, item] : session.BattleController->BattleStatisticsController->StatisticsItems())
            houses += item.Count(ZR_Core::BattleStatisticsType::TotalRobbedBuildings);
        std::array<int32_t, 2> glyphs{};
        for (const auto& [account, gameplay] : session.PlayersGameplayInfo)
            for (const auto& glyph : gameplay->Locket)
                if (glyph)
                    glyphs[session.GetTeamByAccount(account).TeamUID == TeamType::Team2] +=
                        glyph->InitialCount - glyph->GlyphDesc.Count;
        using enum StatisticsActionType;
        return fmt::format("RESULT {} {} team{}{} {:.0f} s, kills {}, ships {}, torches {}, houses {}, gates {}, "
                           "abilities {}, glyphs {}, souls {}",
                           base::EnumText(session.ArenaType()), base::EnumText(session.SessionController->EndReason),
                           session.Team1->IsTeamWin ? "1" : "", session.Team2->IsTeamWin ? "2" : "", seconds,
                           sum(TotalKills), sum(TotalDrakarsBurns), sum(TotalTorchesTaken), houses,
                           sum(TotalDestroyGates), sum(TotalUsedAbilities), fmt::format("{}:{}", glyphs[0], glyphs[1]),
                           sum(TotalChangeSoulsDone));
    }

    base::ManualClock Clock;
    std::optional<::Program<LauncherClient>> Program;
    std::vector<std::string> Errors;
    base::Unhandled::Subscription ErrorSubscription =
        base::Unhandled::Subscribe([this](auto, const auto& error) { Errors.push_back(base::ErrorMessage(error)); });

private:
    Subscriptions m_subscriptions;
};

/// BATTLES in the environment asks for more of them, ARENA for another one than Breendalen, SEED for other chances.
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
    }
    EXPECT_TRUE(RunUntil(10, [] { return IsIn(BattleSessionState::Battle); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
