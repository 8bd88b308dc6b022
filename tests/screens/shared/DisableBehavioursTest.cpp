#include "screens/shared/DisableBehaviours.h"

#include "client/presentation/village/IDisabledBuildings.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionTest.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/BuildingPanel.h"
#include "village/session/TutorialController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

/// The bubble above a building, and the main screen that contains it.
struct TestBubble final : UIBehaviourBase, IBuildingBubble {
    engine::Handle<engine::SceneObject> FindPart(const char* name) const { return GetObject().FindInChildren(name); }
    engine::Handle<engine::SceneObject> ShowDummy() const override { return FindPart("open"); }
    engine::Handle<engine::SceneObject> HideDummy() const override { return FindPart("closed"); }
    engine::Handle<engine::SceneObject> EnabledDummy() const override { return FindPart("enabled"); }
    engine::Handle<engine::Button> Button() const override { return GetObject().Get<engine::Button>(); }
    RECORD(TestBubble)
};
struct TestMainPanel final : Panel, IBuildingBubbles {
    engine::Handle<IBuildingBubble> GetBuildingBubble(VillageBuildingType building) override {
        EXPECT_EQ(building, VillageBuildingType::Smithy);
        return GetObject().GetInChildren<IBuildingBubble>();
    }
    RECORD(TestMainPanel)
};
DESCRIBE(TestBubble, Base<UIBehaviourBase>)
DESCRIBE(TestMainPanel, Base<Panel>)

namespace {

using engine::CallLog;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr int32_t SmithyPackage = 27;

/// A village before the lesson about the smithy.
VillageSessionDesc VillageBeforeSmithy() {
    VillageSessionDesc village = TestVillage::LoadStored();
    for (TutorialDataDesc& data : village.TutorialData)
        if (data.PackageID == SmithyPackage) data.CurrentScreenID = 1;
    village.TasksDesc.TasksProgress.Clear();
    return village;
}

struct DisableBehavioursTest : VillageSessionTest, IDisabledBuildings {
    DisableBehavioursTest() : VillageSessionTest(VillageBeforeSmithy()) {
        BX::Core::SingletonManual<IDisabledBuildings>::SetInstance(this);
    }
    ~DisableBehavioursTest() override { BX::Core::SingletonManual<IDisabledBuildings>::SetInstance(nullptr); }
    bool IsDisabled(VillageBuildingType building) const override { return building == BlockedByLesson; }

    /// Shows a button with an area on top that receives touches.
    void ShowLockedButton(const std::string& lock) {
        Show("", R"({ "name": "smithy", "template": "templates/ui/kit/button", "components": [ )" + lock + R"( ],
                      "children": [ { "name": "cover", "template": "templates/ui/kit/area" },
                                    { "name": "open" }, { "name": "closed" } ] })");
    }
    /// Completes the first task without claiming its reward.
    static void CompleteTask() {
        TaskController& tasks = PlayerTasks();
        const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
        tasks.CreateTask(tasks.CreateProgress(*balance.GetTaskDescByID(1), /*premium*/ false));
        tasks.GetTaskByID(1)->SetCurrentScore(1);
    }
    bool IsShown(const char* name) const { return Screen->GetObject().FindInChildren(name)->IsActive(); }

    VillageBuildingType BlockedByLesson{};
};

TEST_F(DisableBehavioursTest, ABuildingIsUnlockedByItsLesson) {
    ShowLockedButton(
        R"({ "type": "TutorialDisableBuildingBehaviour", "m_buildingType": "Smithy", "m_enabledDummy": "@smithy/open",
                    "m_disabledDummy": "@smithy/closed", "m_enabledControl": "@smithy/cover" })");
    EXPECT_TRUE(IsShown("closed"));
    EXPECT_FALSE(IsShown("open"));
    BlockedByLesson = VillageBuildingType::Smithy;
    EXPECT_THAT(ScreenTest::Tap("cover"), ElementsAre("cover?", "cover")); // touched, then clicked
    WaitForBoard();
    EXPECT_FALSE(Boards().CurrentMessage()) << "while a lesson blocks the building, no board explains why";

    BlockedByLesson = VillageBuildingType::Undefined;
    ScreenTest::Tap("cover");
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::BuildingUnavailable);
    EXPECT_THAT(Board().Message(), HasSubstr("Fight beside others")) << "this task opens the building";
    VillageSessionTest::Tap(0);
    WaitForBoard();
    EXPECT_FALSE(Boards().CurrentMessage());
    BuildingPanel::Enter(VillageBuildingType::Smithy, [](const auto&) { FAIL() << "the smithy is still locked"; });
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::BuildingUnavailable)
        << "the board also appears if the player comes from another screen";
    VillageSessionTest::Tap(0);
    WaitForBoard();
    CompleteTask();
    ScreenTest::Tap("cover");
    WaitForBoard();
    EXPECT_THAT(Board().Message(), HasSubstr("Take the reward")) << "the player only has to claim the task's reward";
    VillageSessionTest::Tap(0);
    WaitForBoard();
    CallLog::PopLines();

    PlayerTutorial().PlayTutorialPackage(SmithyPackage);
    EXPECT_TRUE(IsShown("open"));
    EXPECT_FALSE(IsShown("closed"));
    EXPECT_THAT(ScreenTest::Tap("cover"), ElementsAre("cover?", "smithy?", "cover", "smithy"));
    Screen->Hide();
    Screen->Show();
    EXPECT_THAT(ScreenTest::Tap("cover"), ElementsAre("cover?", "smithy?", "cover", "smithy"))
        << "the button must be clicked only once";
}

TEST_F(DisableBehavioursTest, AButtonIsLockedUntilATaskIsRewarded) {
    ShowLockedButton(
        R"({ "type": "TaskDisableBehaviour", "_requaredTask": 1, "_collider": "@smithy", "_enabledDummy": "@smithy/open" })");
    EXPECT_FALSE(GetComponent<engine::Collider2D>("smithy").IsOn());
    EXPECT_FALSE(IsShown("open"));
    CompleteTask();
    Screen->DeInit(); // unlocks the button, since nothing could do so later
    EXPECT_TRUE(GetComponent<engine::Collider2D>("smithy").IsOn());
    Screen->Init(UIManager::Instance().UICamera());
    EXPECT_FALSE(IsShown("open")) << "the reward of the task hasn't been claimed yet";
    PlayerTasks().TakeTaskReward(1);
    EXPECT_TRUE(IsShown("open"));
    EXPECT_TRUE(GetComponent<engine::Collider2D>("smithy").IsOn());
}

TEST_F(DisableBehavioursTest, ABubbleNeedsTheLessonAndTheTaskOfItsBuilding) {
    auto& main = engine::Scene::Create("main").Add<TestMainPanel>();
    engine::DesignFile file;
    const auto design = engine::ReadTemplate(R"({ "components": [ { "type": "TestBubble" }, { "type": "Button" },
            { "type": "TutorialDisableBubbleBuildingBehaviour", "m_buildingType": "Smithy" },
            { "type": "TutorialTaskDisableBehaviour", "_requaredTask": 2, "_buildingType": "Smithy" } ],
          "children": [ { "name": "open" }, { "name": "closed" }, { "name": "enabled" } ] })",
                                             file);
    EXPECT_THAT(file.Errors, IsEmpty());
    const auto bubble = engine::Instantiate(*design, {.Parent = main.GetObject()}).Get<TestBubble>();
    main.Init(UIManager::Instance().UICamera());
    const auto states = [&] {
        return std::array{bubble->ShowDummy()->IsActive(), bubble->HideDummy()->IsActive(),
                          bubble->EnabledDummy()->IsActive(), bubble->Button()->IsOn()};
    };
    EXPECT_THAT(states(), ElementsAre(false, true, false, false));
    EXPECT_FALSE(bubble->TutorialDisableBuildingBehaviour->IsTutorialConditionsComplete());
    PlayerTutorial().PlayTutorialPackage(SmithyPackage);
    EXPECT_THAT(states(), ElementsAre(true, false, false, false));
    main.DeInit(); // unlocks the button, since nothing could do so later
    EXPECT_THAT(states(), ElementsAre(true, false, true, true));
}

}
