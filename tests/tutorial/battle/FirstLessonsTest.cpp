#include "EnvironmentNumber.h"
#include "TempFolder.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "tutorial/LessonTest.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"
#include "ui/locks/RandomInput.h"
#include "ui/locks/TutorialTargets.h"

namespace {

/// A new player's first lessons. The player only does what the arrows show.
struct FirstLessons : GuidedPlayerTest {
    using GuidedPlayerTest::GuidedPlayerTest;
    void WaitForFirstLesson() {
        RestoreServerKey(); // the game replaces the servers' key when it starts
        // Loading needs many short steps.
        RunUntil([] { return TutorialManager::Inited() && TutorialManager::Instance().CurrentScreen(); }, 30'000,
                 0.004);
    }
    /// The player's screen in package 19, the first of the tutorial. Screen 1 is the battle, 2 the village.
    static int32_t GetCurrentScreen() {
        const auto village = VillageSessionClient::Current();
        return village ? village->TutorialController->TutorialData()[19].CurrentScreenID : 0;
    }
    static bool IsShown(const std::string& step) {
        const auto screen = TutorialManager::Instance().CurrentScreen();
        const auto found = screen ? screen->GetObject().Find(step) : nullptr;
        return found && found->Get<TutorialAction>()->IsShown();
    }
    /// Like FollowArrowsUntil, but a failure reports which steps the lesson waits for.
    template <class F> void FollowLessonUntil(F isDone) {
        try {
            FollowArrowsUntil(isDone, 4000);
        } catch (const std::exception& error) {
            std::string shownSteps;
            for (const auto& step : engine::Scene::FindAll<TutorialAction>())
                if (step->IsShown()) shownSteps += " " + step->Name();
            FAIL() << error.what() << " The lesson waits for" << shownSteps;
        }
    }
    void FollowScreenToEnd(int32_t screen) {
        FollowLessonUntil([screen] { return HasVillage() && GetCurrentScreen() != screen; });
    }
};

struct FirstLessonsTest : FirstLessons, testing::WithParamInterface<CursorController::InputType> {
    FirstLessonsTest() : FirstLessons(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(With, FirstLessonsTest, testing::ValuesIn(base::EnumValues<CursorController::InputType>()),
                         [](const auto& device) { return std::string(base::EnumName(device.param)); });

/// The player wins a battle, sees the village, and starts the next battle.
TEST_P(FirstLessonsTest, LeadFromTheShoreIntoTheNextBattle) {
    Game->Start();
    WaitForFirstLesson();
    const base::DateTime begin = base::Clock::Device().UtcNow();
    FollowScreenToEnd(1);
    EXPECT_LT((base::Clock::Device().UtcNow() - begin).TotalMinutes(), 6);
    FollowScreenToEnd(2);
}

/// The lessons wait for the player's input, and the hero doesn't attack without it.
TEST_F(FirstLessons, WaitForPlayersWhoStandStill) {
    Game->Start();
    WaitForFirstLesson();
    for (const char* step : {"walk", "strike", "block", "win", "home"}) {
        FollowLessonUntil([step] { return IsShown(step); });
        for (int i = 0; i < 750; ++i) Step(0.2);
        EXPECT_TRUE(IsShown(step)) << step;
        const auto& time = TutorialKeyTracker::Find<TutorialSceneObjectTarget>("battle_time").GetObject();
        EXPECT_FALSE(time.Get<engine::Widget>()->IsOn())
            << step << ": the lesson has no time limit, so no clock is shown";
    }
    EXPECT_EQ(GameProgram().Session()->SessionState(), BattleSessionState::BattleFinishing)
        << "the battle must not end by itself while the result is shown";
    FollowScreenToEnd(1);
    WaitForVillage();
}

struct FirstLessonsByKeys : FirstLessons {
    FirstLessonsByKeys() : FirstLessons(Device::MouseKeyboard) {}
};

/// The hero can't die in the lessons, however often it is hit, and the player closes every screen that opens.
TEST_F(FirstLessonsByKeys, ContinueForPlayersWhoFightBadlyAndCloseAllScreens) {
    Game->Start();
    WaitForFirstLesson();
    for (const char* step : {"walk", "strike", "block", "burn"}) {
        FollowLessonUntil([step] { return IsShown(step); });
        const auto hero = MainManager::Instance()->InputController()->Player();
        ASSERT_TRUE(hero) << step;
        PunchInfo punch;
        punch.m_damageDone = hero->HealthController->MaxHealth() * 2;
        hero->CallEventMPTakeHit(punch);
        bool canQuit = false;
        for (int i = 0; i < 40; ++i) {
            canQuit |= ShownScreen() == "QuitGame";
            if (UIMessageBoard::Instance().CurrentMessage()) UIMessageBoard::Instance().HidePanel();
            engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, i % 4 < 2});
            Step();
        }
        EXPECT_TRUE(canQuit) << step << ": the player can quit at any time";
    }
    FollowScreenToEnd(1);
    WaitForVillage();
}

/// Random input during the lessons. SEED in the environment changes the input and the device. Only quitting the game is
/// excluded.
struct DisturbedTest : FirstLessons {
    DisturbedTest() : FirstLessons(Device(EnvironmentNumber("SEED", 1) % 3)) {}

    void Step(double seconds) override {
        if (!m_isDisturbed || ++m_steps % 8 != 0) return FirstLessons::Step(seconds);
        m_randomInput.PressRandomly([&] {
            if (ShownScreen() == "QuitGame") UIMessageBoard::Instance().HidePanel();
            FirstLessons::Step(seconds);
        });
    }
    using FirstLessons::Step;

protected:
    bool m_isDisturbed = false;

private:
    RandomInput m_randomInput{EnvironmentNumber("SEED", 1)};
    int m_steps = 0;
};

TEST_F(DisturbedTest, ThePlayerStillCompletesTheLessons) {
    Game->Start();
    WaitForFirstLesson();
    m_isDisturbed = true;
    FollowScreenToEnd(1);
    FollowScreenToEnd(2);
}

/// The player attacks the guard during the lesson about blocking, and burns the ship before the lesson about it.
TEST_F(FirstLessons, CanBeWonByFastPlayers) {
    Game->Start();
    WaitForFirstLesson();
    PunchInfo blow;
    blow.m_valid = true;
    blow.m_damageDone = 10'000;
    FollowLessonUntil([] { return IsShown("block"); });
    const auto guard = TutorialManager::Instance().CurrentScreen()->GetObject().Find("guard");
    guard->Get<TutorialCharacterRespawnContainer>()->Character()->CallEventMPTakeHit(blow);
    FollowLessonUntil([] { return IsShown("to_ship"); });
    blow.m_damageDone = 1;
    blow.m_enemyDBID = MainManager::Instance()->InputController()->Player()->DBID;
    GameProgram().BattleController()->DrakarManager->Objects[0]->TakeHit(blow);
    FollowScreenToEnd(1);
    WaitForVillage();
}

TEST_F(FirstLessons, HaveAnotherTorchForPlayersWhoLoseTheirs) {
    Game->Start();
    WaitForFirstLesson();
    FollowLessonUntil([] { return IsShown("burn"); });
    MainManager::Instance()->InputController()->Player()->TryDropFire(/*createTorch*/ true);
    FollowLessonUntil([] { return IsShown("lost"); });
    FollowScreenToEnd(1);
    WaitForVillage();
}

/// The game is interrupted when steps of the lessons change their state. Afterwards, the same screen or the next one
/// must be played, and each reward be paid once. KILLS=1000 in the environment tests every change, which takes an hour.
struct InterruptedLessonsTest : TempFolder, FirstLessons {
    InterruptedLessonsTest() : FirstLessons(Device::Touch, *this / "servers.db") {}

    void Step(double seconds) override {
        FirstLessons::Step(seconds);
        std::vector<TutorialAction::States> states;
        if (const auto screen = TutorialManager::Inited() ? TutorialManager::Instance().CurrentScreen() : nullptr)
            for (const auto& step : screen->GetObject().GetAllInChildren<TutorialAction>(engine::Inactive::Included))
                states.push_back(step->State());
        if (states != m_stepStates) ++m_changeCount;
        m_stepStates = std::move(states);
    }
    using FirstLessons::Step;

    void FollowUntilChange(int change) {
        m_changeCount = 0;
        FollowLessonUntil([=, this] { return m_changeCount > change || !TutorialManager::Instance().CurrentScreen(); });
    }
    void StartNewGame() {
        CloseGame(); // it starts again with the next frames
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ResetAccountData();
        account.IsAutoRegistrationSkipped = false;
        Profile::Instance().SaveAuthenticationSettings();
        WaitForFirstLesson();
    }
    void RestartServers() {
        StopServers();
        StartServers({.Content = "content", .StartsWithTutorial = true, .File = *this / "servers.db"});
    }
    void LogInAgain() {
        RestoreServerKey();
        RunUntil(
            [] {
                return HasVillage() && (TutorialManager::Instance().CurrentScreen() || ClientProgram::IsVillageShown());
            },
            30'000, 0.004);
    }

    static constexpr int MaxChanges = 60; ///< roughly the number in the first screen
    const int InterruptionCount = std::min(EnvironmentNumber("KILLS", 2), MaxChanges);

private:
    std::vector<TutorialAction::States> m_stepStates;
    int m_changeCount = 0;
};

TEST_F(InterruptedLessonsTest, TheGameAndTheServersEndAndRestart) {
    Game->Start();
    WaitForFirstLesson();
    const int32_t silver = Village().Silver();
    bool restartServersToo = false;
    for (const int32_t screen : {1, 2})
        for (int change = MaxChanges / InterruptionCount / 2; GetCurrentScreen() == screen;
             change += MaxChanges / InterruptionCount) {
            SCOPED_TRACE(base::Format("screen {0}, change {1}", screen, change));
            FollowUntilChange(change);
            CloseGame();
            if (std::exchange(restartServersToo, !restartServersToo)) RestartServers();
            LogInAgain();
            ASSERT_EQ(Village().Silver(), GetCurrentScreen() == 1 ? silver : silver + 300); // the reward for screen 1
            ExpectEqualVillages();
        }
    WaitForVillage();
}

/// The battle continues without the village host, which receives the result when the player has logged in again.
TEST_F(InterruptedLessonsTest, TheConnectionBreaksAndTheBattleContinues) {
    Game->Start();
    for (int i = 0; i < InterruptionCount; ++i) {
        const int change = (2 * i + 1) * MaxChanges / (2 * InterruptionCount);
        SCOPED_TRACE(change);
        i == 0 ? WaitForFirstLesson() : StartNewGame();
        const int32_t silver = Village().Silver();
        FollowUntilChange(change);
        MultiPlayerManager::Instance().DisconnectFromHost();
        FollowLessonUntil([] { return !TutorialManager::Instance().CurrentScreen(); });
        RunUntil([this] { // a board explains why the player must log in again, unless the game restarts first
            if (UIManager::Inited() && ShownScreen() == "Disconnected") AnswerNextBoard();
            return !UIManager::Inited();
        });
        LogInAgain();
        ASSERT_EQ(GetCurrentScreen(), 2);
        ASSERT_EQ(Village().Silver(), silver + 300);
        ExpectEqualVillages();
    }
}

}
