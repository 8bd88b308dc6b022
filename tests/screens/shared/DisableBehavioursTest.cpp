#include "screens/shared/DisableBehaviours.h"

#include "client/presentation/village/IDisabledBuildings.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionTest.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/BuildingPanel.h"
#include "village/session/TutorialController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

/// The sign of a building, and the main screen that contains it.
struct TestBubble final : UIBehaviourBase, IBuildingBubble {
    engine::Handle<engine::SceneObject> Part(const char* name) const { return GetObject().FindBelow(name); }
    engine::Handle<engine::SceneObject> ShowDummy() const override { return Part("open"); }
    engine::Handle<engine::SceneObject> HideDummy() const override { return Part("closed"); }
    engine::Handle<engine::SceneObject> EnabledDummy() const override { return Part("enabled"); }
    engine::Handle<engine::Button> Button() const override { return GetObject().Get<engine::Button>(); }
    RECORD(TestBubble)
};
struct TestMainPanel final : Panel, IBuildingBubbles {
    engine::Handle<IBuildingBubble> GetBuildingBubble(VillageBuildingType building) override {
        EXPECT_EQ(building, VillageBuildingType::Smithy);
        return GetObject().GetBelow<IBuildingBubble>();
    }
    RECORD(TestMainPanel)
};
DESCRIBE(TestBubble, Base<UIBehaviourBase>)
DESCRIBE(TestMainPanel, Base<Panel>)

namespace {

using engine::Diary;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr int32_t SmithyPackage = 27;

/// A village before the lesson about the smithy.
VillageSessionDesc BeforeTheSmithy() {
    VillageSessionDesc village = TestVillage::Stored();
    for (TutorialDataDesc& data : village.TutorialData)
        if (data.PackageID == SmithyPackage) data.CurrentScreenID = 1;
    village.TasksDesc.TasksProgress.Clear();
    return village;
}

struct DisableBehavioursTest : VillageSessionTest, IDisabledBuildings {
    DisableBehavioursTest() : VillageSessionTest(BeforeTheSmithy()) {
        BX::Core::SingletonManual<IDisabledBuildings>::SetInstance(this);
    }
    ~DisableBehavioursTest() override { BX::Core::SingletonManual<IDisabledBuildings>::SetInstance(nullptr); }
    bool IsDisabled(VillageBuildingType building) const override { return building == Disabled; }

    /// Shows a button with an area on top that receives touches.
    void ShowLocked(const std::string& lock) {
        Show("", R"({ "name": "smithy", "template": "templates/ui/kit/button", "components": [ )" + lock + R"( ],
                      "children": [ { "name": "cover", "template": "templates/ui/kit/area" },
                                    { "name": "open" }, { "name": "closed" } ] })");
    }
    bool IsShown(const char* name) const { return Screen->GetObject().FindBelow(name)->IsActive(); }

    VillageBuildingType Disabled{};
};

TEST_F(DisableBehavioursTest, ABuildingOpensWithTheTutorialThatLeadsThere) {
    ShowLocked(
        R"({ "type": "TutorialDisableBuildingBehaviour", "m_buildingType": "Smithy", "m_enabledDummy": "@smithy/open",
                    "m_disabledDummy": "@smithy/closed", "m_enabledControl": "@smithy/cover" })");
    EXPECT_TRUE(IsShown("closed"));
    EXPECT_FALSE(IsShown("open"));
    Disabled = VillageBuildingType::Smithy;
    EXPECT_THAT(ScreenTest::Tap("cover"), ElementsAre("cover?", "cover"));
    Wait();
    EXPECT_FALSE(Boards().CurrentMessage()) << "the tutorial has locked it";

    Disabled = VillageBuildingType::Undefined;
    ScreenTest::Tap("cover");
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::BuildingUnavailable);
    EXPECT_THAT(Board().Message(), HasSubstr("Fight beside others")) << "the task that opens it";
    VillageSessionTest::Tap(0);
    Wait();
    EXPECT_FALSE(Boards().CurrentMessage());
    Diary::Take();
    BuildingPanel::Enter(VillageBuildingType::Smithy, [](const auto&) { FAIL() << "it is no more than a plot"; });
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::BuildingUnavailable) << "also from other screens";
    VillageSessionTest::Tap(0);
    Wait();
    TaskController& tasks = PlayersTasks();
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    tasks.CreateTask(tasks.CreateProgress(*balance.GetTaskDescByID(1), false));
    tasks.GetTaskByID(1)->SetCurrentScore(1);
    ScreenTest::Tap("cover");
    Wait();
    EXPECT_THAT(Board().Message(), HasSubstr("Take the reward")) << "nothing else is left to do";
    VillageSessionTest::Tap(0);
    Wait();
    Diary::Take();

    PlayersTutorial().PlayTutorialPackage(SmithyPackage);
    EXPECT_TRUE(IsShown("open"));
    EXPECT_FALSE(IsShown("closed"));
    EXPECT_THAT(ScreenTest::Tap("cover"), ElementsAre("cover?", "smithy?", "cover", "smithy"));
    Screen->Hide();
    Screen->Show();
    EXPECT_THAT(ScreenTest::Tap("cover"), ElementsAre("cover?", "smithy?", "cover", "smithy")) << "once";
}

TEST_F(DisableBehavioursTest, AButtonOpensWithTheRewardOfATask) {
    ShowLocked(
        R"({ "type": "TaskDisableBehaviour", "_requaredTask": 1, "_collider": "@smithy", "_enabledDummy": "@smithy/open" })");
    EXPECT_FALSE(Get<engine::Collider2D>("smithy").IsOn());
    EXPECT_FALSE(IsShown("open"));
    PlayersTutorial().PlayTutorialPackage(SmithyPackage);
    PlayersTutorial().FinishTutorialScreen();
    EXPECT_FALSE(IsShown("open")) << "another reward";
    Screen->DeInit();
    EXPECT_TRUE(Get<engine::Collider2D>("smithy").IsOn());
    Screen->Init(UIManager::Instance().UICamera());
}

TEST_F(DisableBehavioursTest, SoDoesTheSignOfABuilding) {
    auto& main = engine::Scene::Create("main").Add<TestMainPanel>();
    engine::DesignFile file;
    const auto design = engine::ReadTemplate(R"({ "components": [ { "type": "TestBubble" }, { "type": "Button" },
            { "type": "TutorialDisableBubbleBuildingBehaviour", "m_buildingType": "Smithy" },
            { "type": "TutorialTaskDisableBehaviour", "_requaredTask": 2, "_buildingType": "Smithy" } ],
          "children": [ { "name": "open" }, { "name": "closed" }, { "name": "enabled" } ] })",
                                             file);
    EXPECT_THAT(file.Mistakes, IsEmpty());
    const auto bubble = engine::Instantiate(*design, {.Parent = main.GetObject()}).Get<TestBubble>();
    main.Init(UIManager::Instance().UICamera());
    const auto states = [&] {
        return std::array{bubble->ShowDummy()->IsActive(), bubble->HideDummy()->IsActive(),
                          bubble->EnabledDummy()->IsActive(), bubble->Button()->IsOn()};
    };
    EXPECT_THAT(states(), ElementsAre(false, true, false, false));
    EXPECT_FALSE(bubble->TutorialDisableBuildingBehaviour->IsTutorialConditionsComplete());
    PlayersTutorial().PlayTutorialPackage(SmithyPackage);
    EXPECT_THAT(states(), ElementsAre(true, false, false, false));
    main.DeInit();
    EXPECT_THAT(states(), ElementsAre(true, false, true, true));
}

}
