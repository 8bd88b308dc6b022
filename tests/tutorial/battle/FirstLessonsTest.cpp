#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/battle/IMainManager.h"
#include "tutorial/Lesson.h"

namespace {

/// A new player's first lessons, in which he does nothing but what he is shown.
struct FirstLessons : LedPlayer {
    using LedPlayer::LedPlayer;
    void ComeToTheShore() {
        LetHimIn();
        RunUntil([] { return TutorialManager::Inited() && TutorialManager::Instance().CurrentScreen(); }, 30'000,
                 0.004);
    }
    static int32_t Screen() {
        const auto village = VillageSessionClient::Current();
        return village ? village->TutorialController->TutorialData()[19].CurrentScreenID : 0;
    }
    static bool IsShown(const std::string& step) {
        const auto screen = TutorialManager::Instance().CurrentScreen();
        const auto found = screen ? screen->GetObject().Find(step) : nullptr;
        return found && found->Get<TutorialAction>()->IsShown();
    }
    template <class F> void FollowTo(F isDone) {
        try {
            FollowUntil(isDone, 4000);
        } catch (const std::exception& error) {
            std::string open;
            for (const auto& step : engine::Scene::FindAll<TutorialAction>())
                if (step->IsShown()) open += " " + step->Name();
            FAIL() << error.what() << " The lesson waits for" << open;
        }
    }
    void FollowToTheEndOf(int32_t screen) {
        FollowTo([screen] { return HasVillage() && Screen() != screen; });
    }
};

struct FirstLessonsTest : FirstLessons, testing::WithParamInterface<CursorController::InputType> {
    FirstLessonsTest() : FirstLessons(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(With, FirstLessonsTest, testing::ValuesIn(base::EnumValues<CursorController::InputType>()),
                         [](const auto& device) { return std::string(base::EnumName(device.param)); });

/// He wins a battle, sees his village, and begins the next battle.
TEST_P(FirstLessonsTest, LeadFromTheShoreIntoTheNextBattle) {
    Game->Start();
    ComeToTheShore();
    FollowToTheEndOf(1);
    FollowToTheEndOf(2);
}

/// Nobody else fights meanwhile, so the battle is there for him after ten minutes, too.
TEST_F(FirstLessons, WaitForWhoStandsStill) {
    Game->Start();
    ComeToTheShore();
    RunUntil([] { return IsShown("walk"); });
    for (int i = 0; i < 3000; ++i) Step(0.2);
    FollowToTheEndOf(1);
    Come();
}

/// He can't die there, however hard he is hit, and closes whatever opens.
TEST_F(FirstLessons, GoOnForWhoFightsBadlyAndClosesAllScreens) {
    Game->Start();
    ComeToTheShore();
    for (const char* step : {"walk", "strike", "block", "burn"}) {
        FollowTo([step] { return IsShown(step); });
        const auto hero = MainManager::Instance()->InputController()->Player();
        ASSERT_TRUE(hero) << step;
        PunchInfo punch;
        punch.m_damageDone = hero->HealthController->MaxHealth() * 2;
        hero->CallEventMPTakeHit(punch);
        for (int i = 0; i < 40; ++i) {
            if (UIMessageBoard::Instance().CurrentMessage()) UIMessageBoard::Instance().HidePanel();
            engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, i % 4 < 2});
            Step();
        }
    }
    FollowToTheEndOf(1);
    Come();
}

/// The same screen comes again, or the next one, and each is paid once.
TEST_F(FirstLessons, ComeAgainForWhoWasCutOff) {
    Game->Start();
    ComeToTheShore();
    const int32_t silver = Village().Silver();
    for (const char* step : {"seen", "strike", "to_ship", "home"}) {
        FollowTo([step] { return IsShown(step); });
        End();
        ComeToTheShore();
        EXPECT_EQ(Screen(), 1) << step;
        EXPECT_EQ(Village().Silver(), silver) << step;
    }
    FollowTo([] { return !TutorialManager::Instance().CurrentScreen(); }); // the host may not know it yet
    End();
    ComeToTheShore();
    if (Screen() == 1) FollowToTheEndOf(1);
    Come();
    EXPECT_EQ(Screen(), 2);
    EXPECT_EQ(Village().Silver(), silver + 300);
}

/// His battle goes on without the host of his village, who hears of its end after the restart.
TEST_F(FirstLessons, EndAlsoWithoutTheHost) {
    Game->Start();
    ComeToTheShore();
    const int32_t silver = Village().Silver();
    FollowTo([] { return IsShown("strike"); });
    MultiPlayerManager::Instance().DisconnectFromHost();
    FollowTo([] { return !TutorialManager::Instance().CurrentScreen(); });
    RunUntil([] { return !CursorController::Inited(); });
    ComeToTheShore();
    Come();
    EXPECT_EQ(Screen(), 2);
    EXPECT_EQ(Village().Silver(), silver + 300);
}

}
