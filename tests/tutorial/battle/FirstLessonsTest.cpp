#include "client/village/VillageSessionClient.h"
#include "tutorial/Lesson.h"

namespace {

/// A new player's first lessons, in which he does nothing but what he is shown.
struct FirstLessonsTest : LedPlayer, testing::WithParamInterface<CursorController::InputType> {
    FirstLessonsTest() : LedPlayer(GetParam()) {}
    void FollowToTheEndOf(int32_t screen) {
        const auto isOver = [screen] {
            const auto village = VillageSessionClient::Current();
            return village && village->TutorialController->TutorialData()[19].CurrentScreenID != screen;
        };
        try {
            FollowUntil(isOver, 4000);
        } catch (const std::exception& error) {
            std::string open;
            for (const auto& step : engine::Scene::FindAll<TutorialAction>())
                if (step->IsShown()) open += " " + step->Name();
            FAIL() << error.what() << " The lesson waits for" << open;
        }
    }
};
INSTANTIATE_TEST_SUITE_P(With, FirstLessonsTest, testing::ValuesIn(base::EnumValues<CursorController::InputType>()),
                         [](const auto& device) { return std::string(base::EnumName(device.param)); });

/// He wins a battle, sees his village, and begins the next battle.
TEST_P(FirstLessonsTest, LeadFromTheShoreIntoTheNextBattle) {
    Game->Start();
    LetHimIn();
    RunUntil([] { return TutorialManager::Inited() && TutorialManager::Instance().CurrentScreen(); }, 30'000, 0.004);
    FollowToTheEndOf(1);
    FollowToTheEndOf(2);
}

}
