#include "screens/village/MainVillagePanel.h"

#include "app/profile/Profile.h"
#include "client/ITutorialFlow.h"
#include "client/lobby/BattleSearch.h"
#include "client/presentation/village/VillageRenderer.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/TaskControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "engine/scene/Scene.h"
#include "engine/template/DesignFile.h"
#include "game/balance/BalanceManager.h"
#include "screens/TestChallenges.h"
#include "screens/VillageScreensTest.h"
#include "screens/village/LockBuildingBehaviour.h"
#include "ui/texts/ZRText.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/session/GameTime.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

namespace {

using engine::SceneObject;
using testing::IsEmpty;
using enum VillageBuildingType;

/// Models of some buildings in front of a camera.
struct MainVillagePanelTest : VillageScreensTest, ZR_Client::UI::IVillageCamera {
    MainVillagePanelTest() {
        UIManager::UIVillageFrontend.Free(); // created again below, because the screen needs the scene from the start
        Scene = base::Make<VillageRenderer>();
        VillageRenderer::SetInstance(Scene.Get());
        BX::Core::SingletonManual<IVillageCamera>::SetInstance(this);
        UIManager::UIVillageFrontend.Create(UIManager::Instance().UICamera());
        WaitForScreens();
    }
    ~MainVillagePanelTest() override {
        Subpanels().HidePanel();
        WaitForScreens();
        Frontend().HidePanel();
        WaitForScreens();
        for (const auto& model : Models) Remove(*model);
        BX::Core::SingletonManual<IVillageCamera>::SetInstance(nullptr);
        VillageRenderer::SetInstance(nullptr);
        EXPECT_THAT(Errors, IsEmpty());
    }
    static MainVillagePanel& Screen() { return dynamic_cast<MainVillagePanel&>(*Frontend().CurrentPanel()); }
    VillageBuildingsRenderer& Buildings() const { return *Scene->VillageBuildingsRenderer; }
    VillageBuilding& Building(VillageBuildingType type) const {
        return Village().VillageBuildingsController->GetBuilding(type);
    }

    VillageBuildingRenderer& AddBuilding(VillageBuildingType type, Vector3f position = {0, 0, 10}) {
        engine::DesignFile file;
        const auto design = engine::ReadTemplate(R"({ "components": [
            { "type": "VillageBuildingRenderer", "m_bubbleSpawnPoint": "@", "m_effectSpawnPoint": "@" },
            { "type": "VillageBuildingBehaviour", "m_building": "@", "m_panelType": "ArsenalPanel" } ] })",
                                                 file);
        auto& model = *engine::Instantiate(*design).Get<VillageBuildingRenderer>();
        model.GetObject().SetPosition(position);
        model.Init(*Scene, Buildings(), Building(type));
        Buildings().EventBuildingExteriorRegistered.SafeInvoke(model);
        Models.Add(model);
        return model;
    }
    void Remove(VillageBuildingRenderer& model) {
        Buildings().EventBuildingExteriorWillBeDeregistered.SafeInvoke(model);
        model.DeInit();
        engine::DestroyNow(model.GetObject());
    }
    static MainVillagePanel::Bubble& FindSign(VillageBuildingType type) {
        return dynamic_cast<MainVillagePanel::Bubble&>(*Screen().GetBuildingBubble(type));
    }
    static SceneObject& FindSignWidget(VillageBuildingType type, const char* path) {
        return *FindSign(type).GetObject().Find(path);
    }
    static std::string TextAt(VillageBuildingType type, const char* path) {
        return FindSignWidget(type, path).Get<ZRText>()->Text();
    }
    void TapSign(VillageBuildingType type) {
        RunFrames(2);
        const Vector3f at = Screen().Camera()->WorldToScreen(FindSignWidget(type, "open").Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        RunFrames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFrames(3);
        WaitForScreens();
    }

    void SetActivePostEffects(bool) override {}
    void SetInputEnabled(bool) override {}
    engine::Handle<engine::Camera> GetMainCamera() const override { return VillageCamera; }

    engine::Handle<engine::Camera> VillageCamera = engine::Scene::Create("eye").Add<engine::Camera>();
    base::Ref<VillageRenderer> Scene;
    BXList<engine::Handle<VillageBuildingRenderer>> Models;
};

TEST_F(MainVillagePanelTest, ASignDescribesItsBuildingAndLeadsThere) {
    AddBuilding(Smithy);
    RunFrames(2);
    const Vector3f position = Screen().Camera()->WorldToViewport(FindSign(Smithy).GetObject().Position());
    EXPECT_NEAR(position.X, 0.5f, 0.01f) << "the sign is above the building";
    EXPECT_EQ(TextAt(Smithy, "open/texts/name"), "Smithy");
    EXPECT_EQ(TextAt(Smithy, "open/texts/level"), base::Format("Level {0}", Building(Smithy).Level()));
    Building(Smithy).StartUpgrade();
    RunFrames(2);
    EXPECT_TRUE(FindSignWidget(Smithy, "open/texts/upgrade").IsActive());
    EXPECT_NE(TextAt(Smithy, "open/texts/upgrade/time"), "");
    Building(Smithy).FinishUpgradeProcess();
    EXPECT_FALSE(FindSignWidget(Smithy, "open/texts/upgrade").IsActive());
    SavePicture("Signs");
    TapSign(Smithy);
    EXPECT_EQ(Frontend().Navigation.SelectedBuilding, Smithy);
    EXPECT_TRUE(dynamic_cast<BuildingPanel*>(Frontend().CurrentPanel().Get()));
}

TEST_F(MainVillagePanelTest, ABadgeShowsThatATaskIsDoneUntilTheTaskExpires) {
    constexpr int32_t LimitedTask = 1305; // expires within 28 days
    TaskController& tasks = PlayerTasks();
    tasks.CreateTask(tasks.CreateProgress(*Balance().GetTaskDescByID(LimitedTask), /*premium*/ false));
    const SceneObject& badge = *Screen().GetObject().Find("things/corner/tasks/badge");
    EXPECT_FALSE(badge.IsActive());
    Tasks::Task& task = *tasks.GetTaskByID(LimitedTask);
    task.SetCurrentScore(task.GoalScore());
    EXPECT_TRUE(badge.IsActive());
    EXPECT_EQ(badge.Find("count")->Get<ZRText>()->Text(), "!") << "not the number of tasks";
    Environment->Clock.Advance(std::chrono::days(28));
    Session->Tick();
    EXPECT_FALSE(badge.IsActive());

    PlayerTaskAttention().SetGeneralTaskEnabled(true);
    Session->EventControllersInited.SafeInvoke();
    EXPECT_FALSE(badge.IsActive()) << "the task expired before the player logged in";
}

TEST_F(MainVillagePanelTest, SignsShowPendingEvents) {
    for (const auto building : {Videzevud, Ting, Smithy}) AddBuilding(building);
    RunFrames(2);
    for (const auto building : {Videzevud, Ting, Smithy})
        EXPECT_FALSE(FindSignWidget(building, "open/news").IsActive());
    Village().Videzevud().SyncChestsState({{.Silver = 120, .State = ChestState::Closed}}, 1,
                                          base::TimeSpan::FromHours(5));
    Village().AddBattlePoints(20'000); // a level that unlocks the challenges
    const TestChallenges challenges{*Host, Session->AccountID, Environment->UtcNow()};
    challenges.Begin();
    RunFrames(2);
    EXPECT_TRUE(FindSignWidget(Videzevud, "open/news").IsActive());
    EXPECT_TRUE(FindSignWidget(Ting, "open/news").IsActive());
    EXPECT_FALSE(FindSignWidget(Smithy, "open/news").IsActive());

    PlayerChallenges().ViewChallenges();
    EXPECT_FALSE(FindSignWidget(Ting, "open/news").IsActive());
    for (const int32_t id : {TestChallenges::Daily, TestChallenges::Weekly, TestChallenges::Feast})
        challenges.SetStatus(id, ZR_Core::ChallengeStatus::Closed);
    EXPECT_TRUE(FindSignWidget(Ting, "open/news").IsActive()) << "the player has joined one of them";
}

TEST_F(MainVillagePanelTest, TheTradersSignAnnouncesNewWeapons) {
    // The player has seen the current cards, and the current weapons, which are replaced in five minutes.
    auto& settings = Profile::Instance().MiscSettings;
    settings.KnorrEquipmentAssortmentLastRefresh = GameTime().AddMinutes(5);
    settings.NewCardsViewedDay = PlayerCardList().NextUpdateCardsStoreTime();
    AddBuilding(Knorr);
    RunFrames(2);
    EXPECT_FALSE(FindSignWidget(Knorr, "event").IsActive());
    Environment->Clock.Advance(std::chrono::minutes(6));
    RunFrames(2);
    EXPECT_TRUE(FindSignWidget(Knorr, "event").IsActive());
}

TEST_F(MainVillagePanelTest, ABuildingKeepsItsSignWhenItsModelChanges) {
    AddBuilding(Drakkar);
    EXPECT_THAT(Screen().Buildings(), IsEmpty()) << "the ship has no sign of its own";
    auto& model = AddBuilding(Shipyard);
    auto& sign = FindSign(Shipyard);
    EXPECT_EQ(TextAt(Shipyard, "open/texts/name"), "Shipyard");
    EXPECT_FALSE(FindSignWidget(Shipyard, "open/texts/level").IsActive());
    Building(Drakkar).StartUpgrade();
    EXPECT_TRUE(FindSignWidget(Shipyard, "open/texts/upgrade").IsActive())
        << "the shipyard shows the upgrade of the ship";
    EXPECT_TRUE(FindSignWidget(Shipyard, "work/place_0").IsActive());
    Models.Remove(model);
    Remove(model);
    EXPECT_FALSE(sign.GetObject().IsActive());
    AddBuilding(Shipyard);
    EXPECT_EQ(&FindSign(Shipyard), &sign);
    EXPECT_TRUE(sign.GetObject().IsActive());
    EXPECT_EQ(FindSignWidget(Shipyard, "work/place_0").ChildCount(), 1); // no second icon of the worker
}

TEST_F(MainVillagePanelTest, WorkingSmithsAreShown) {
    auto& smithy = Village().VillageBuildingsController->Smithy();
    AddBuilding(Smithy);
    EXPECT_FALSE(FindSignWidget(Smithy, "work/place_0").IsActive());
    RecipeDesc recipe = *smithy.Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Trash; // the player's choice
    smithy.StartProductionProcess(recipe, Environment->UtcNow(), /*discount*/ 0);
    EXPECT_TRUE(FindSignWidget(Smithy, "work/place_0").IsActive());
    EXPECT_TRUE(FindSignWidget(Smithy, "work/place_0").Child(0).IsActive());
    EXPECT_FALSE(FindSignWidget(Smithy, "work/place_0").Child(1).IsActive()) << "no item is waiting for space";
    EXPECT_FALSE(FindSignWidget(Smithy, "work/place_1").IsActive());
    smithy.CancelProductionProcess(0);
    EXPECT_FALSE(FindSignWidget(Smithy, "work/place_0").IsActive());
}

struct BusyTutorial final : ZR_Client::ITutorialFlow {
    BusyTutorial() { BX::Core::SingletonManual<ITutorialFlow>::SetInstance(this); }
    ~BusyTutorial() override { BX::Core::SingletonManual<ITutorialFlow>::SetInstance(nullptr); }
    void DelayLoadBattle(BattleMode, std::function<void()>) override {}
    void DelayLoadVillage(BattleMode, std::function<void()>) override {}
    void PlayTutorialInBattle(BattleMode) override {}
    void OnLoadingScreenHidden() override {}
    bool IsBlockingBuildingAccess() const override { return true; }
};

TEST_F(MainVillagePanelTest, ALockedBuildingSaysSoAndStaysClosed) {
    AddBuilding(Smithy);
    const auto isOutside = [] { return dynamic_cast<MainVillagePanel*>(Frontend().CurrentPanel().Get()) != nullptr; };
    {
        const BusyTutorial tutorial;
        TapSign(Smithy);
        EXPECT_TRUE(isOutside());
    }
    Buildings().DisableBuildingTypes = {Smithy};
    TapSign(Smithy);
    EXPECT_TRUE(isOutside());
    Buildings().DisableBuildingTypes = {};

    auto& lock = Screen().GetObject().Add<LockBuildingBehaviour>();
    base::Populate(lock.AsRecord(), R"({ "m_buildingType": "Smithy" })", {});
    Screen().AddBehaviour(lock);
    EXPECT_FALSE(FindSignWidget(Smithy, "open").IsActive());
    EXPECT_TRUE(FindSignWidget(Smithy, "locked").IsActive());
    FindSign(Smithy).OnClick();
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ComingSoon);
    EXPECT_TRUE(isOutside());
    Hide();
}

}
