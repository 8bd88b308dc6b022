#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "tutorial/LessonTest.h"

namespace {

/// Waits until the player has pressed a button of the screen.
class TestPressAction final : public TutorialAction {
    void OnShown() override {
        m_shownSubscriptions.Add(m_control->EventClick, [this] { StartHide(); });
    }
    RECORD(TestPressAction)

private:
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_control;
};
DESCRIBE(TestPressAction, Base<TutorialAction>, m_control)

struct TutorialManagerTest : LessonTest {
    using LessonTest::LessonTest;
    static constexpr const char* Pause =
        R"({ "name": "pause", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 0.5 }] })";
    static constexpr const char* Button =
        R"({ "name": "press", "template": "templates/ui/tutorial/canvas", "components": [{ "type": "TestPressAction", "m_control": "@press/bubble/next" }],
             "children": [{ "name": "bubble", "template": "templates/ui/tutorial/bubble",
                            "children": [{ "name": "next", "active": true, "children": [{ "name": "arrow", "template": "templates/ui/tutorial/arrow" }] }] }] })";
    static int32_t Silver() { return ::Village().Silver(); }
};

TEST_F(TutorialManagerTest, ScreensFollowEachOtherAndGiveTheirRewardOnce) {
    AddScreen(1, "", Pause);
    AddScreen(2, "", Button);
    Game->Start();
    EnterVillage();
    RunUntil([] { return IsPlaying(); });
    const int32_t silverBefore = Silver();
    EXPECT_TRUE(GetTutorialManager().IsPackagePlaying());
    RunUntil([] { return GetNextScreen() == 2; });
    EXPECT_EQ(Silver(), silverBefore + 300); // the first screen's reward in tutorial_packages.json
    EXPECT_TRUE(GetTutorialManager().InputLocker().IsLocked());
    FollowArrowsUntil([] { return !GetTutorialManager().IsPackagePlaying(); });
    EXPECT_FALSE(GetTutorialManager().InputLocker().IsLocked());
    EXPECT_EQ(Silver(), silverBefore + 300);
    RestartGame();
    EXPECT_EQ(GetNextScreen(), -1);
    EXPECT_EQ(Silver(), silverBefore + 300);
    EXPECT_FALSE(GetTutorialManager().CurrentScreen());
}

/// The player gets to the village, and sees the screen after the next login if it is available by then.
TEST_F(TutorialManagerTest, AMissingScreenDoesNotBlockThePlayer) {
    Game->Start();
    EnterVillage();
    EXPECT_FALSE(GetTutorialManager().IsPackagePlaying());
    EXPECT_FALSE(GetTutorialManager().InputLocker().IsLocked());
    EXPECT_EQ(GetNextScreen(), 1);
    AddScreen(1, "", Pause);
    RestartGame();
    RunUntil([] { return GetNextScreen() == 2; });
    RunFor(0.5); // the second screen is missing
    EXPECT_FALSE(GetTutorialManager().InputLocker().IsLocked());
}

/// The connection to the village host breaks during the battle. The player continues to fight, and gets the reward
/// after the restart.
TEST_F(TutorialManagerTest, ABattleContinuesWithoutTheVillageHost) {
    AddScreen(1, R"(, "m_sceneType": "TutorialBattle", "_battleMode": "Tutorial")", Button);
    AddScreen(2, "", Button);
    Game->Start();
    WaitForTutorial();
    RunUntil([] { return IsPlaying(); }, 30'000, 0.004); // many short steps, since the battle has to load
    const int32_t silverBefore = Silver();
    MultiPlayerManager::Instance().DisconnectFromHost();
    RunFor(0.5);
    EXPECT_FALSE(HasVillage());
    MainManager::Instance()->Workflow().LoadVillageAfterTutorial(); // the player wants to go back, and has to wait
    RunFor(0.5);
    ASSERT_TRUE(GetTutorialManager().CurrentScreen());
    FollowArrowsUntil([] { return !GetTutorialManager().CurrentScreen(); });
    RunUntil([] { return !UIManager::Inited(); }); // the game restarts
    EnterVillage();
    EXPECT_EQ(GetNextScreen(), 2);
    EXPECT_EQ(Silver(), silverBefore + 300);
    RunUntil([] { return IsPlaying(); });
    EXPECT_TRUE(Profile::Instance().AuthenticationSettings.TutorialFinishData.empty())
        << "the host knows of the finished screen";
}

struct TutorialByMouseTest : TutorialManagerTest {
    TutorialByMouseTest() : TutorialManagerTest(Device::MouseKeyboard) {}
};
struct TutorialByGamepadTest : TutorialManagerTest {
    TutorialByGamepadTest() : TutorialManagerTest(Device::Gamepad) {}
};
TEST_F(TutorialByMouseTest, PressesTheTargetsOfArrows) {
    AddScreen(1, "", Button);
    Game->Start();
    EnterVillage();
    FollowArrowsUntil([] { return GetNextScreen() == 2; });
}
TEST_F(TutorialByGamepadTest, PressesTheTargetsOfArrows) {
    AddScreen(1, "", Button);
    Game->Start();
    EnterVillage();
    FollowArrowsUntil([] { return GetNextScreen() == 2; });
}

}
