/*
 * Opens the screens of buildings and the pairs of halves shown within them, and checks which
 * halves appear, on which side and in what order. VillageSubpanels holds one half per side and
 * loads halves asynchronously, so a test requests them, waits for the screens and then compares
 * the log. The halves are test doubles that write a line to CallLog when they are shown or receive
 * a setting. Popping the log empties it, which lets a test prove that a repeated request showed
 * nothing anew.
 */
#include "base/Describe.h"
#include "base/RecordJson.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/scene/Scene.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/StatisticCommands.h"
#include "screens/shared/TestHalf.h"
#include "screens/shared/subpanels/SubpanelTabs.h"
#include "ui/screens/PanelType.h"
#include "ui/texts/ZRText.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"

DESCRIBE(TestHalf, Base<VillageBuildingSubpanel>)

struct TestAnimatedObject : UIBehaviourBase, IAnimatedObject {
    // Neither method plays anything or changes the progress; a test sets the progress itself.
    void PlayShow() override { engine::CallLog::Add("appears"); }
    void PlayHide() override { engine::CallLog::Add("disappears"); }
    RECORD(TestAnimatedObject)
};
DESCRIBE(TestAnimatedObject, Base<UIBehaviourBase>)

namespace {

using engine::CallLog;
using enum SubpanelType;
using enum PanelSide;
using testing::ElementsAre;
using testing::IsEmpty;

/// Most tests enter buildings through the ArsenalPanel, which only has what the screens of all buildings share.
struct VillageScreens : TestHalvesTest {
    // Returns the building in the village, not its screen. Its level is therefore current even
    // after an upgrade, and tests compare the shown text with it.
    VillageBuilding& GetSmithy() const {
        return Village().VillageBuildingsController->GetBuilding(VillageBuildingType::Smithy);
    }
};

TEST_F(VillageScreens, TheScreenOfABuildingShowsItsNameAndLevel) {
    auto& smithy = EnterBuilding(PanelType::ArsenalPanel, VillageBuildingType::Smithy);
    const auto text = [&](const char* path) { return smithy.GetObject().Find(path)->Get<ZRText>()->Text(); };
    EXPECT_EQ(text("window/texts/name"), "Smithy");
    EXPECT_EQ(text("window/texts/level"), base::Format("Level {0}", GetSmithy().Level()));
    // The upgrade is finished while the screen is open, so the level must be refreshed without
    // entering the building again.
    GetSmithy().StartUpgrade();
    GetSmithy().FinishUpgradeProcess();
    EXPECT_EQ(text("window/texts/level"), base::Format("Level {0}", GetSmithy().Level()));
    Tap(smithy, "window/leave");
    WaitForScreens();
    EXPECT_THAT(Frontend().CurrentPanel()->Name(), testing::StartsWith("MainVillagePanel"));
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(VillageScreens, ASecondHalfOpensNextToTheFirst) {
    EnterBuilding(PanelType::ArsenalPanel, VillageBuildingType::Smithy);
    auto& schemes = ShowHalf(SmithSchemes, Right);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("SmithSchemes: right in Smithy"));
    ShowHalf(SmithSupplies, Left);
    // Asking for an open half returns the same object and logs nothing, which is why the next
    // check finds only the line of the left half.
    EXPECT_EQ(&ShowHalf(SmithSchemes, Right), &schemes) << "this half is already open";
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("SmithSupplies: left in Smithy"));
    // Each half knows its neighbour: the one opposite the right half must sit in the "left"
    // container.
    EXPECT_EQ(schemes.OtherSubpanel()->GetObject().Parent()->Name(), "left");

    // The same half can be shown on both sides.
    ShowHalf(SmithEquipmentInfo, Left);
    // The left half has already replaced SmithSupplies. This one replaces SmithSchemes, which
    // makes that the last half to be hidden.
    ShowHalf(SmithEquipmentInfo, Right);
    EXPECT_EQ(schemes.Container()->LastSubpanel.Get(), &schemes); // it was hidden last
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("SmithEquipmentInfo: left in Smithy", "SmithEquipmentInfo: right in Smithy"));

    Subpanels().HidePanel();
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(VillageScreens, AHalfLoadsOnceHoweverManyAskForIt) {
    // No building is entered here, so the logged lines lack the "in Smithy" of the previous test.
    auto& halves = ShowSubpanel<VillageSubpanels>(PanelType::VillageSubpanels);
    // The second request comes while the first is still loading. It must join that load instead of
    // starting another, but both callbacks must run.
    for (int32_t i = 0; i < 2; ++i)
        halves.ShowSubpanelAsync(SmithSchemes, Right, [](auto&) { CallLog::Add("is there"); });
    // Input stays blocked while a half is loading, so the player can't act on a screen that is
    // about to change.
    EXPECT_FALSE(IsInputFree());
    WaitForScreens();
    // The half appears once, and only then are the two callbacks called.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("SmithSchemes: right", "is there", "is there"));

    // The same half is requested in both ways: the immediate load overtakes the one in progress,
    // which must not create a second object when it finishes.
    halves.ShowSubpanelAsync(SmithSupplies, Left);
    const auto& supplies = halves.GetPanel(SmithSupplies, Left); // loads it immediately
    WaitForScreens();
    EXPECT_EQ(halves.GetCurrentSubpanel(Left).Get(), &supplies);
    // One object for SmithSchemes and one for SmithSupplies; a third would mean that the overtaken
    // load had added its own.
    EXPECT_EQ(halves.AllSubpanels().Count(), 2);

    halves.ShowSubpanelAsync(SmithEquipmentInfo, Left);
    Subpanels().HidePanel(); // the half that is still loading isn't needed any more
    WaitForScreens();
    EXPECT_THAT(Errors, IsEmpty());
}

/// Returns any recipe from the balance.
static const ZR_Core::RecipeDesc& GetAnyRecipe() {
    // The balance must contain at least one recipe, since the first entry is dereferenced
    // unchecked.
    return *ZR_Core::Managers::BalanceManager::Instance().AllRecipes.begin()->Value;
}

TEST_F(VillageScreens, EachEntryPointShowsItsHalves) {
    using Halves = VillageSubpanels;
    const std::string me = PlayerSession().PlayerDesc.Name;
    // Pairs a way to open the halves with the complete log expected from it. The order matters
    // too: a half that gets a setting before it is shown logs the setting first, as
    // GreatHallCharacter does with "Rurik" before "left".
    const struct {
        std::function<void(Halves&)> Open;
        std::vector<std::string> ExpectedCalls;
    } entryPoints[] = {
        {&Halves::ShowStartSmith, {"SmithEquipment: left", "SmithSchemes: right"}},
        {[](Halves& halves) { halves.SmithRecipeSelected(GetAnyRecipe()); },
         {"SmithCraft: makes", "SmithSupplies: left", "SmithCraft: right"}},
        {[](Halves& halves) { halves.ShowProcess(nullptr); }, {}}, // nothing is being made
        {[](Halves& halves) { halves.ShowStartKnorr(KnorrPanelState::Materials); },
         {"KnorrMaterialStore: right", "KnorrSupplies: left", "KnorrSupplies: Materials"}},
        {[](Halves& halves) { halves.ShowStartKnorr(KnorrPanelState::Ammunition); },
         {"SmithEquipment: left", "KnorrAmmunition: right"}},
        {[](Halves& halves) { halves.ShowStartShipyard(ShipyardPanelState::Heads); },
         {"ShipyardSupplies: left", "ShipyardSupplies: Heads"}},
        {&Halves::ShowShipyardDrakkarStore,
         {"ShipyardSupplies: left", "ShipyardSupplies: Drakkar", "ShipyardDrakkarStore: right"}},
        {[](Halves& halves) { halves.ShowComicsBundleInfo(ComicsBundleType::Rurik); },
         {"GreatHallCharacter: Rurik", "GreatHallCharacter: left", "ArsenalCharacter: Rurik", "ArsenalCharacter: None",
          "ArsenalCharacter: right"}},
        {[](Halves& halves) { halves.ForceShowAccount(/*showWithMailArrow*/ true); },
         {"ProfileSocialNetwork: left", "ProfileAccount: right", "ProfileAccount: arrow"}},
        {[](Halves& halves) { halves.ShowChangePassword(ChangePasswordState::ResetPassword); },
         {"ProfileChangePassword: ResetPassword", "ProfileChangePassword: right"}},
        {[](Halves& halves) { halves.ShowPlayerStatistics(StatisticsOpenerType::ChallengeSeasons); },
         {"ProfilePlayerStatistics: back to ChallengeSeasons", "ProfilePlayerStatistics: of " + me,
          "ProfilePlayerStatistics: left", "ArsenalCharacters: All", "ArsenalCharacters: Statistics",
          "ArsenalCharacters: right"}},
    };
    for (const auto& entryPoint : entryPoints) {
        Halves::Open(entryPoint.Open);
        WaitForScreens();
        // Whole lists are compared, so an additional, missing or reordered call fails as well.
        EXPECT_EQ(CallLog::PopLines(), entryPoint.ExpectedCalls);
        EXPECT_TRUE(IsInputFree());
        // The next entry must start without open halves, because a half that is already open isn't
        // logged again. Two entries expect "SmithEquipment: left", for example.
        Subpanels().HidePanel();
        WaitForScreens();
    }
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(VillageScreens, StatisticsOfPlayersComeFromTheHost) {
    // Asks for the statistics of account 77. The input must be blocked right away, because the
    // halves can't open before the host has answered.
    const auto openStatistics = [&] {
        VillageSubpanels::ShowStatistics(*Frontend().CurrentPanel(), StatisticsOpenerType::Leaderboard, 77);
        EXPECT_FALSE(IsInputFree());
    };
    openStatistics();
    // The first of two answers: it brings the name that the left half shows later.
    Host->SendToClient<ZR_MultiplayerCore::CmdGetPlayerStatisticInfoAnswerDesc>([](auto& answer) {
        answer.StatisticInfo.AccountID = 77;
        answer.StatisticInfo.Name = "Torvi";
    });
    // The client requests the second part only after it has handled the first answer. Answering
    // before that request is seen would be too early.
    StepUntil(
        [&] { return testing::Value(Host->PopMessages(), testing::Contains(testing::HasSubstr("UpdatePlayer"))); });
    Host->SendToClient<ZR_MultiplayerCore::CmdUpdatePlayerStatisticAnswerDesc>();
    WaitForScreens();
    // The right half gets the additional flag OtherPlayer, which it doesn't get for the player's
    // own statistics.
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("ProfilePlayerStatistics: back to LeaderBoard", "ProfilePlayerStatistics: of Torvi",
                            "ProfilePlayerStatistics: left", "ArsenalCharacters: All",
                            "ArsenalCharacters: Statistics, OtherPlayer", "ArsenalCharacters: right"));
    // This time the connection ends before any answer, so no half may open.
    openStatistics();
    Host->CloseConnection();
    WaitForScreens();
    EXPECT_TRUE(IsInputFree()) << "input must be unblocked when the connection ends";
    EXPECT_THAT(CallLog::PopLines(), IsEmpty());
}

TEST_F(VillageScreens, AGamepadStartsInTheRequestedHalf) {
    // The gamepad is switched on before the halves open, so that one of them is selected from the
    // start.
    UseGamepad(true);
    VillageSubpanels::Open(&VillageSubpanels::ShowStartSmith);
    WaitForScreens();
    auto& halves = *VillageSubpanels::Current();
    auto& schemes = halves.GetPanel(SmithSchemes, Right);
    // ShowStartSmith() opens a half on each side, and the selection must begin in the right one.
    EXPECT_TRUE(schemes.IsGamepadSelected());
    EXPECT_TRUE(schemes.GetObject().Find("panel/chosen")->IsActive());
    // The stick is pushed to the left, which moves the selection to the half on that side.
    MovePad(engine::PadPart::LeftStickX, -1);
    EXPECT_TRUE(halves.GetPanel(SmithEquipment, Left).IsGamepadSelected());
    EXPECT_FALSE(schemes.IsGamepadSelected());
    // The selected half is replaced, and the selection must pass to its successor; otherwise the
    // gamepad would control nothing visible.
    halves.ShowSubPanel(Left, SmithSupplies);
    WaitForScreens();
    EXPECT_TRUE(halves.GetPanel(SmithSupplies, Left).IsGamepadSelected()) << "this half has replaced the selected one";
}

TEST_F(VillageScreens, AGamepadStartsOnTheRightByDefault) {
    UseGamepad(true);
    // Both sides get a half here as well, the social networks on the left and the account on the
    // right.
    VillageSubpanels::Open([](auto& halves) { halves.ForceShowAccount(/*showWithMailArrow*/ false); });
    WaitForScreens();
    EXPECT_TRUE(VillageSubpanels::Current()->GetPanel(ProfileAccount, Right).IsGamepadSelected());
}

TEST_F(VillageScreens, TheGreatHallHasTabs) {
    EnterBuilding(PanelType::ArsenalPanel, VillageBuildingType::GreatHall);
    VillageSubpanels::Open(&VillageSubpanels::ShowStartArsenal);
    WaitForScreens();
    auto& halves = *VillageSubpanels::Current();
    EXPECT_EQ(halves.GetCurrentSubpanel(Left).Get(), &halves.GetPanel(SmithEquipment, Left));
    EXPECT_EQ(halves.GetCurrentSubpanel(Right).Get(), &halves.GetPanel(DrakkarCharacters, Right));
    // The mark is looked up anew at each call, so the same check works before and after the hero
    // is moved.
    const auto isMarked = [&] {
        return halves.GetObject().Find("gamepad/right_tabs/ArsenalCharacters/mark")->IsActive();
    };
    EXPECT_FALSE(isMarked());
    // Takes the first hero on the ship, so at least one must be aboard.
    const BXList<int32_t> firstHero{Village().Arsenal().DrakkarCharacters().Keys()[0]};
    // The first list names heroes who board the ship and the second those who leave it. Only the
    // second is filled, which frees one slot.
    Village().Arsenal().MoveCharacters(/*toDrakkar*/ {}, firstHero);
    EXPECT_TRUE(isMarked()) << "the hero's slot on the ship is free";
    RunFrames(20);
    SavePicture("GreatHallFreeSlot");
    Tap(halves, "gamepad/right_tabs/ArsenalCharacters");
    WaitForScreens();
    EXPECT_EQ(halves.GetCurrentSubpanel(Right).Get(), &halves.GetPanel(ArsenalCharacters, Right));
    // This replaces the list in the right half with the page of one hero, but the chosen tab is
    // remembered for ShowActiveTab().
    halves.ShowCharacterView(*Village().VillageBuildingsController->Arsenal().Characters().begin()->Value, Right,
                             CharacterSource::Player);
    WaitForScreens();
    EXPECT_FALSE(halves.GetObject().Find("gamepad/right_tabs")->IsActive()) << "the page of a single hero has no tabs";
    halves.ShowActiveTab(Right);
    WaitForScreens();
    EXPECT_EQ(halves.GetCurrentSubpanel(Right).Get(), &halves.GetPanel(ArsenalCharacters, Right))
        << "the tab leads back to the list";

    halves.ShowStartArsenalForEquip();
    WaitForScreens();
    const auto& tabs = *halves.GetObject().Find("gamepad/right_tabs")->Get<UIToggleGroupBehaviour>();
    // The test doesn't fix which tab is selected for equipping. It only requires that the marked
    // tab and the visible half agree.
    EXPECT_EQ(halves.GetCurrentSubpanel(Right).Get(),
              &halves.GetPanel(tabs.SelectedToggle().GetObject().Get<ArsenalTab>()->SubpanelType(), Right));
}

TEST_F(VillageScreens, AScreenWithoutHalvesCloses) {
    EnterBuilding(PanelType::ArsenalPanel, VillageBuildingType::GreatHall);
    VillageSubpanels::Open([](VillageSubpanels&) {}); // opens no half
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel());
}

TEST_F(VillageScreens, AnOpenerLeadsToAHalf) {
    auto& room = EnterBuilding(PanelType::ArsenalPanel, VillageBuildingType::Smithy);
    auto& opener = room.GetObject().Add<SubpanelOpener>();
    // Fills the field from JSON. The opener knows its method only by this name and must find it
    // when it is clicked.
    base::Populate(opener.AsRecord(), R"({ "m_subpanelMethodName": "ShowStartSmith" })", {});
    opener.OnClick();
    WaitForScreens();
    // The halves are the same as after a direct call of ShowStartSmith().
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("SmithEquipment: left in Smithy", "SmithSchemes: right in Smithy"));
}

TEST_F(VillageScreens, AScreenCanHideItsAnimatedObjects) {
    auto& smithy = EnterBuilding(PanelType::ArsenalPanel, VillageBuildingType::Smithy);
    auto& object = smithy.GetObject().Add<TestAnimatedObject>();
    // The screen only controls objects that are registered with it; RemoveBehaviour() below ends
    // that.
    smithy.AddBehaviour(object);
    Frontend().HideAllAnimatedObjects();
    EXPECT_FALSE(smithy.IsAnimShow());
    // A single object in progress is enough for the whole screen to count as animated.
    object.SetInProggres(true);
    EXPECT_TRUE(smithy.IsAnimationInProgress());
    object.SetInProggres(false);
    smithy.ShowAllAnimatedObjects();
    smithy.RemoveBehaviour(object);
    // The object is no longer registered, so this must not reach it: the log has one "disappears",
    // from the first call.
    smithy.HideAllAnimatedObjects();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("disappears", "appears"));
}

TEST_F(VillageScreens, OverlaysAreDrawnByTheCameraOfBoards) {
    const auto& camera = *UIManager::Instance().GetObject().Find("MessageBoardCamera")->Get<engine::Camera>();
    // Creates a visible overlay. It is given the UI camera, yet its canvas must end up with the
    // camera of the boards.
    const auto show = [] {
        auto& object = engine::Scene::Create("results");
        object.Add<engine::Canvas>();
        auto& panel = object.Add<ZROverlayPanel>();
        panel.Init(UIManager::Instance().UICamera());
        panel.Show();
        return engine::Handle<ZROverlayPanel>(panel);
    };
    // Two overlays are visible at once, so the shared camera may only be switched off after both
    // are gone.
    const auto first = show(), second = show();
    EXPECT_EQ(first->GetObject().Get<engine::Canvas>()->Camera.Get(), &camera);
    first->Hide();
    // One of two overlays has finished hiding, and the camera must stay on for the other.
    first->HideFinish();
    EXPECT_TRUE(camera.IsOn());
    // Removing a visible overlay must release the camera just as hiding it does. It was the last
    // one, so the camera goes off.
    second->DeInit(); // while it is visible
    EXPECT_FALSE(camera.IsOn());
    first->DeInit();
}

}
