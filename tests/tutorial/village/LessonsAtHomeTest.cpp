#include "client/clans/ClanController.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "screens/shared/SubpanelsContainer.h"
#include "tutorial/Lesson.h"
#include "village/TestBattle.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/tasks/TaskController.h"

namespace {

/// A player whose buildings teach their use, one after the other. He has his first battle behind him, and does nothing
/// but what he is shown.
struct LessonsAtHomeTest : LessonTest, testing::WithParamInterface<CursorController::InputType> {
    LessonsAtHomeTest() : LessonTest(GetParam()) {
        for (const int screen : {1, 2})
            AddScreen(screen, "", R"({ "name": "end", "components": [{ "type": "EmptyTutorialAction" }] })");
        for (const int package : {5, 21, 27, 30}) AddScreensOf(package);
    }
    static TutorialController& Lessons() { return PlayersTutorial(); }
    static bool IsLed() { return Tutorial().IsPackagePlaying(); }
    void ComeHome() {
        Game->Start();
        GoHome();
        RunUntil([] { return Lessons().IsFirstTutorialFinished() && !IsLed(); });
        PressAll();
    }
    /// Battles against others, and what he gets for them.
    void Win(int battles) {
        for (PressAll(); Seen() != "MainVillagePanel"; PressAll()) Leave();
        for (; battles > 0; --battles) {
            TestBattle battle(true);
            Servers->Realm->Book({PlayersVillage().AccountID, battle.End});
        }
        PressAll();
    }
    /// To its end. After each screen his host knows the same.
    void FollowPackage(int32_t package) {
        RunUntil([=] { return Lessons().CurrentPackageID() == package; });
        while (IsLed() && !HasFailure()) {
            const int32_t screen = Lessons().CurrentScreenID();
            SCOPED_TRACE(base::Format("{0}_{1}", package, screen));
            try {
                FollowUntil([=] { return !IsLed() || Lessons().CurrentScreenID() != screen; }, 400);
            } catch (const std::exception& error) {
                std::string open;
                for (const auto& step : engine::Scene::FindAll<TutorialAction>())
                    if (step->IsShown()) open += " " + step->Name();
                FAIL() << error.what() << " The lesson waits for" << open;
            }
            ExpectEqualVillages();
        }
        EXPECT_FALSE(Tutorial().InputLocker().IsLocked());
    }
};
INSTANTIATE_TEST_SUITE_P(With, LessonsAtHomeTest, testing::ValuesIn(base::EnumValues<CursorController::InputType>()),
                         [](const auto& device) { return std::string(base::EnumName(device.param)); });

TEST_P(LessonsAtHomeTest, HeRaisesAHeroForgesMakesAGlyphAndJoinsAClan) {
    ComeHome();
    const int32_t heroes = Village().Arsenal().TotalCharactersCount();
    FollowUntil([] { return Lessons().CurrentPackageID() == 21; }, 300);
    FollowPackage(21);
    EXPECT_EQ(Village().Arsenal().TotalCharactersCount(), heroes + 1);
    if (HasFailure()) return;
    Win(1);
    PlayersVillage().TakeTaskReward(1);
    FollowPackage(27);
    if (HasFailure()) return;
    EXPECT_EQ(Village().InventoryEquip->Inventory().Count(), 1);
    Win(3);
    PlayersVillage().TakeTaskReward(2);
    FollowPackage(5);
    if (HasFailure()) return;
    EXPECT_TRUE(Village().InventoryEquip->LocketGlyphs()[0]);
    PlayersVillage().TakeTaskReward(5);
    FollowPackage(30);
    EXPECT_TRUE(PlayersClans().InClan());
}

}
