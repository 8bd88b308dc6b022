#include "base/RecordJson.h"
#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/session/TutorialController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

namespace {

using testing::ElementsAre;
using ZR_Core::Managers::BalanceManager;

/// Loads villages whose players have reached certain screens of the tutorial, and logs the tutorial's events. Each
/// lesson is a package of screens.
struct TutorialTest : testing::Test {
    std::shared_ptr<TestEnvironment> Environment = TestVillage().Environment;
    std::optional<TestVillage> Village;
    BXList<std::string> Events;

    /// `screens` contains the player's screen in each package, or -1 if the package is finished.
    TutorialController& LoadVillage(const BXDictionary<int32_t, int32_t>& screens) {
        VillageSessionDesc desc = TestVillage::LoadStored();
        desc.TutorialData.Clear();
        for (const auto& [package, screen] : screens)
            desc.TutorialData.Add({20001, package, screen}); // 20001: the player
        Village.reset();
        Village.emplace(desc);
        TutorialController& tutorial = *Village->TutorialController;
        const auto logEvent = [this](const char* what) {
            return [this, what](int32_t package, int32_t screen) {
                Events.Add(base::Format("{0} {1}.{2}", what, package, screen));
            };
        };
        tutorial.EventTutorialScreenPlay += logEvent("play");
        tutorial.EventScreenFinished += logEvent("finish");
        tutorial.EventPackageFinished += [this](int32_t package) { Events.Add("end " + base::ToText(package)); };
        return tutorial;
    }
    void SetPackages(const std::string& json) {
        Environment->ChangeBalance(&BalanceManager::TutorialPackageDescs, [&](auto& packages) {
            packages.Clear();
            for (auto& package : base::FromJson<BXList<TutorialPackageDesc>>(json)) {
                package.OnDeserialization();
                packages.Add(package.ID, ZR_Core::MakeRecord(package));
            }
        });
    }
};

TEST_F(TutorialTest, OnePackageLeadsToTheNext) {
    TutorialController& tutorial = LoadVillage({{5, -1}, {19, 1}, {21, 1}, {27, 1}, {30, -1}});
    EXPECT_EQ(tutorial.CurrentPackageID(), 19);
    EXPECT_FALSE(tutorial.IsFirstTutorialBattleFinished());
    const int32_t silver = Village->VillageController->Silver();
    Village->FinishTutorialScreen(/*saveProgress*/ true);
    EXPECT_TRUE(tutorial.IsFirstTutorialBattleFinished());
    Village->FinishTutorialScreen(/*saveProgress*/ true);
    EXPECT_EQ(Village->VillageController->Silver(), silver + 300);
    EXPECT_TRUE(tutorial.IsFirstTutorialFinished());
    EXPECT_THAT(Events, ElementsAre("finish 19.1", "play 19.2", "finish 19.2", "end 19"));

    Events.Clear(); // the great hall's lesson starts when the player opens the hall
    EXPECT_FALSE(tutorial.IsDiceThrowAvailable());
    Village->PlayTutorialPackage(21);
    EXPECT_TRUE(tutorial.IsDiceThrowAvailable());
    while (tutorial.CurrentPackageID() == 21) Village->FinishTutorialScreen(/*saveProgress*/ true);
    EXPECT_EQ(Events[0], "play 21.1");
    EXPECT_EQ(Events.Last(), "end 21");

    Events.Clear(); // the smithy's lesson waits for the reward of the first task
    EXPECT_FALSE(tutorial.IsBuildingAvailable(VillageBuildingType::Smithy));
    EXPECT_TRUE(tutorial.IsBuildingAvailable(VillageBuildingType::Knorr));
    Village->Tick();
    TaskController& tasks = *Village->TaskController;
    tasks.CreateTask(tasks.CreateProgress(*BalanceManager::Instance().GeneralTaskDescs[1], /*premium*/ false));
    tasks.TakeTaskReward(1);
    EXPECT_TRUE(tutorial.IsBuildingAvailable(VillageBuildingType::Smithy));
    EXPECT_THAT(Events, ElementsAre("play 27.1"));
}

TEST_F(TutorialTest, AnInterruptedPackageContinuesFirst) {
    const std::string screens = R"("StartScreenID":1,"TutorialScreenDescs":[{"ID":1,"NextID":2},{"ID":2,"NextID":-1}])";
    SetPackages("[{\"ID\":1," + screens + "},{\"ID\":2," + screens + "},{\"ID\":3,\"StartType\":\"ManualStart\"," +
                screens + "},{\"ID\":4,\"StartType\":\"ManualStart\",\"CanReUse\":true," + screens + "}]");
    EXPECT_EQ(LoadVillage({{1, 1}, {2, 1}}).CurrentPackageID(), 1);
    EXPECT_EQ(LoadVillage({{1, 1}, {2, 2}}).CurrentPackageID(), 2);
    EXPECT_EQ(LoadVillage({{1, 2}, {2, 2}}).CurrentPackageID(), 1);
    EXPECT_EQ(LoadVillage({{1, 2}, {2, 2}, {3, 2}}).CurrentPackageID(), 3); // the player started it, so it comes first
    EXPECT_EQ(LoadVillage({{99, 2}, {2, 1}}).CurrentPackageID(), 2) << "package 99 isn't in the balance";

    TutorialController& tutorial = LoadVillage({{3, 1}, {4, 2}});
    EXPECT_EQ(tutorial.CurrentPackageID(), -1); // package 3 hasn't begun; 4 can be repeated, so it isn't continued
    Village->PlayTutorialPackage(4);
    Village->PlayTutorialPackage(3);
    EXPECT_THAT(Events, ElementsAre("play 4.1")) << "package 3 can't interrupt package 4";
    // The player is on screen 1 of package 4.
    EXPECT_TRUE(tutorial.IsTutorialFinished(4, /*inProgress*/ true));
    EXPECT_FALSE(tutorial.IsTutorialFinished(3, /*inProgress*/ true));
    EXPECT_TRUE(tutorial.IsPackageCompletedOrInProgress(4, /*includeInProgress*/ true));
    EXPECT_FALSE(tutorial.IsPackageCompletedOrInProgress(4, /*includeInProgress*/ false));
    EXPECT_FALSE(tutorial.IsScreenCompletedOrInProcess(4, 2, /*includeInProgress*/ true));
}

/// The great hall's lesson starts when the player opens the hall, even during another lesson.
TEST_F(TutorialTest, AnInterruptionLocksNothing) {
    TutorialController& tutorial = LoadVillage({{5, 3}, {19, -1}, {21, 1}, {27, -1}, {30, 2}});
    const auto expectUnlocked = [&] {
        EXPECT_TRUE(Village->VillageController->IsRaidAvalible());
        EXPECT_TRUE(tutorial.IsPassiveGlyphsAvailable());
        EXPECT_TRUE(tutorial.IsCardsAvailable());
        EXPECT_FALSE(tutorial.IsClanAvailable()) << "this lesson isn't finished";
    };
    expectUnlocked();
    Village->PlayTutorialPackage(21);
    ASSERT_EQ(tutorial.CurrentPackageID(), 21);
    expectUnlocked();
    EXPECT_FALSE(LoadVillage({{19, -1}, {30, 1}}).IsPackageCompletedOrInProgress(30, /*includeInProgress*/ true));
}

}
