/*
 * Plays tutorial steps in a new player's village, with the client and a host that holds its own
 * copy of the village running in one process. A test first lets short pauses stand in for the
 * opening lessons, then may change the host's village and restart the game so that the client
 * loads the change. Steps are written as JSON text and started on both sides as a package. The
 * test then does what the step waits for, waits until the step or package ends, and usually
 * compares the two villages.
 */
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/AccountActions.h"
#include "client/village/actions/CraftActions.h"
#include "client/village/actions/HeroActions.h"
#include "engine/template/DesignFile.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "tutorial/StepSequence.h"
#include "ui/locks/IReplacements.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"

namespace {

/// Tests steps that only work in a village, in the village of a new player.
struct VillageStepsTest : LessonTest {
    static constexpr const char* Pause =
        R"({ "name": "pause", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 0.1 }] })";

    /// Replaces the first lessons with short pauses, and waits until these have ended.
    void SkipFirstLessons() {
        // The screens must be in place before the game starts, as the first lessons begin while
        // the village is being entered.
        for (const int screen : {1, 2}) AddScreen(screen, "", Pause);
        Game->Start();
        EnterVillage();
        // Both conditions count: no further screen is due (-1), and the package of the last one
        // has stopped playing.
        RunUntil([] { return GetNextScreen() == -1 && !GetTutorialManager().IsPackagePlaying(); });
        WaitUntilStable();
    }
    // Changes only the host's copy. The client doesn't notice until it loads the village again, so
    // callers whose change must be visible there call RestartGame() afterwards. The change is
    // captured by reference, so it has to run before Modify returns.
    template <class F> void ChangeHostVillage(F change) {
        Servers->Realm->Villages->Modify(VillageSession().AccountID,
                                         [&](GameServers::HostVillage& village) { change(village); });
    }
    void PlayNavigationSteps();
    /// Plays another package, wherever the player is in the village.
    void PlayPackage(int package, const std::string& steps) {
        // The steps become screen 1 of the given package.
        AddScreen(1, "", steps, package);
        // The host has to start the package too, before the client does, or the two would disagree
        // about which lesson is running.
        ChangeHostVillage([=](auto& village) {
            village.PlayTutorialPackage(package);
            village.ServerData.LessonGifts.Clear(); // as if it were the first time
        });
        VillageSession().TutorialController->PlayTutorialPackage(package);
        // Returns only once the lesson is playing, so callers can go straight on to act on its
        // steps.
        RunUntil([] { return IsPlaying(); });
    }
};

/// A screen is skipped if the player has already done its task, or can't do it now. In this village, the smithy has
/// level 1, and no dice have been thrown.
TEST_F(VillageStepsTest, SkipCompletedActions) {
    struct Case {
        // A fragment of JSON that begins with the value of "type" and may go on with more fields,
        // without the closing brace. For example, "LevelUpTutorialAction" alone gives a component
        // with default settings.
        const char* Step;
        // The expected answer of IsScreenFinished(): true means that the screen would be skipped.
        bool IsFinished;
    };
    // Several steps appear twice with different fields, so that both answers are seen in the same
    // village: a character count of 2 is finished, one of 99 isn't. The cases only ask and change
    // nothing, so their order doesn't matter.
    constexpr Case Cases[] = {
        {R"("CheckCharctersCountTutorialAction", "_charactersCount": 2)", true},
        {R"("CheckCharctersCountTutorialAction", "_charactersCount": 99)", false},
        {R"("CheckThrowedDiceTutorialAction")", false},
        {R"("CheckAppliedDiceTutorialAction")", true},
        // The screen is only for a smithy that has exactly this level.
        {R"("CheckBuildingLevelTutorialAction", "_buildingType": "Smithy", "_level": 1)", false},
        {R"("CheckBuildingLevelTutorialAction", "_buildingType": "Smithy", "_level": 2)", true},
        // How many things the building can work on at once: one for each smith, and always one in the shrine.
        {R"("CheckProcessesCountTutorialAction", "_buildingType": "Smithy", "_minProcessCount": 1)", true},
        {R"("CheckProcessesCountTutorialAction", "_buildingType": "Shrine", "_minProcessCount": 2)", false},
        {R"("CheckFirstChestCanOpenTutorialAction")", true},
        {R"("CheckEquipmentItemTutorialAction")", false},
        {R"("CheckEquipmentItemTutorialAction", "_minCount": 1, "_maxCount": 9, "_includeInProgress": true)", true},
        {R"("CheckGlyphTutorialAction", "_glyphActivity": "Active")", false},
        {R"("CheckGlyphTutorialAction", "_glyphActivity": "Active", "_minCount": 1, "_maxCount": 99)", true},
        {R"("CheckAlreadyEquippedGlyphsTutorialAction")", false},
        {R"("CheckDrakkarHeadBoughtTutorialAction")", false},
        {R"("CheckDrakkarHeadSetupTutorialAction")", false},
        {R"("LevelUpTutorialAction")", true},
        {R"("FinishProcessTutorialAction", "m_buildingType": "Smithy")", true},
        {R"("FinishProcessTutorialAction", "m_buildingType": "Smithy", "m_processType": "Upgrade")", true},
        // By default, the step waits for production in the arsenal. That takes no time, so the step ends at once, but
        // its screen isn't skipped.
        {R"("FinishProcessTutorialAction")", false},
    };
    SkipFirstLessons();
    for (const Case& testCase : Cases) {
        // A new file for each case keeps the errors of one step apart from those of the others.
        engine::DesignFile file;
        // The object is created inactive, because the step should only be asked about its screen
        // and not be played.
        const auto step = engine::ReadTemplate(
            std::string(R"({ "active": false, "components": [{ "type": )") + testCase.Step + " }] }", file);
        // Stops the test here, since a step that couldn't be read can't be instantiated below. A
        // wrong answer, in contrast, is only recorded with the step's text, and the remaining
        // cases still run.
        ASSERT_THAT(file.Errors, testing::IsEmpty());
        EXPECT_EQ(engine::Instantiate(*step).Get<TutorialAction>()->IsScreenFinished(), testCase.IsFinished)
            << testCase.Step;
    }
}

/// The step and the host use the same fixed values, so the player needn't wait for the host's answer.
TEST_F(VillageStepsTest, DiceFallAsTheLessonWants) {
    SkipFirstLessons();
    // Keeps the ID and not the hero, because the hero is looked up again after the restart.
    const int32_t id = Village().Arsenal().Characters().Values()[0]->DBID;
    // Gives the hero enough valor to raise a level, which is what allows the dice to be thrown.
    ChangeHostVillage([&](auto& village) { village.VillageController->Arsenal().AddValor(id, 9999); });
    RestartGame();
    WaitUntilStable();
    const auto hero = Village().Arsenal().Characters()[id];
    // Without a possible increase the throw couldn't happen, and with dice already thrown the
    // values compared below might come from an earlier throw.
    ASSERT_GT(hero->CanIncreaseParamsCount, 0);
    ASSERT_FALSE(hero->IsDicesThrown());
    const auto& dice = Servers->Content.LessonDice;
    // Gives one more JSON field with a leading comma, to be appended to an object that already has
    // fields: ("m_healthValue", 4) becomes , "m_healthValue": 4.
    const auto field = [](const char* name, int value) {
        return std::string(", \"") + name + "\": " + std::to_string(value);
    };
    // The step finds its button through the unique key "throw", so the package brings a control of
    // its own that carries this key. The four dice values come from the host's content, so both
    // sides work with the same numbers.
    PlayPackage(
        21,
        R"({ "name": "button", "components": [{ "type": "Control" }, { "type": "TutorialClickTarget", "m_uniqueKey": "throw", "m_control": "@button" }] },
                 { "name": "throw", "components": [{ "type": "ThrowDicesTutorialAction", "m_buttonUniqueKey": "throw")" +
            field("m_healthValue", dice.Health) + field("m_damageValue", dice.Damage) +
            field("m_ability1Value", dice.Ability1) + field("m_ability2Value", dice.Ability2) + " }] }");
    // Lets the step start first, because it has to be running when the dice are thrown.
    RunFor(0.3);
    PlayerActions::ThrowDices(id, ThrowMode::All);
    // Read directly after the throw, without running the game in between, so the values can only
    // have been set by the client itself.
    EXPECT_EQ(hero->CurrentHealthDiceValue, dice.Health);
    EXPECT_EQ(hero->CurrentAbility2DiceValue, dice.Ability2);
    RunUntil([] { return !GetTutorialManager().IsPackagePlaying(); });
    // A step that blocks the UI while it runs must have released it by the end of the package.
    EXPECT_FALSE(UIManager::IsUIBlock());
    ExpectEqualVillages();
}

/// Plays steps that open buildings, screens and heroes. The village must have an item that a hero can wear.
void VillageStepsTest::PlayNavigationSteps() {
    using BX::Core::SingletonManual;
    // The order matters. The arsenal is opened for equipping before the wait for "crew_hero_0",
    // and the steps after that use the crew list, which has to be on the screen by then.
    StepSequence steps;
    steps.ThenBriefly("DisableChestScrollingTutorialAction")
        .ThenBriefly("DisableChestSelectionTutorialAction")
        .Then("ForceLeaveBattleGroupTutorialAction")
        .ThenBriefly("HideCompletedProcessPopupTutorialAction")
        .ThenBriefly("LockBuildingsTutorialAction", R"("_buildingTypes": ["Smithy"])")
        .Then("ShowMainVillagePanelTutorialAction")
        .ThenBriefly("TaskWindowEffectTutorialAction")
        .Then("MoveVillageCameraTutorialAction", R"("m_uniqueKey": "place_of_test")")
        .Then("ZoomVillageCameraTutorialAction", R"("m_distance": 20)")
        .Then("SetVillageCameraStateTutorialAction")
        .Then("SetDefaultVillageCameraTutorialAction", R"("m_cameraName": "camera_village")")
        .ThenWaitFor("ShowBuildingPanelTutorialAction", R"("m_type": "Knorr")", "ShowVillageSubpanelsTutorialAction",
                     R"("m_buildingType": "Knorr")")
        .Then("ShowMainVillagePanelTutorialAction")
        .Then("ForceOpenPanelsTutorialAction", R"("m_openType": "GreatHallShowStartArsenalForEquip")")
        .Then("WaitUniqueComponentTutorialAction", R"("m_uniqueKey": "crew_hero_0")")
        .ThenBriefly("ScrollTutorialAction", R"("m_uniqueKey": "crew")")
        .ThenBriefly("MarkerCombineKeyTutorialAction",
                     R"("m_key": "crew_here_", "_tutorialKey": "@swordsman", "m_arrow": "@arrow")")
        .Then("ActivateControlCombineKeyTutorialAction",
              R"("m_uniqueKey": "crew_hero_", "_tutorialKey": "@who_can_wear")")
        .Then("ReplaceTutorialAction", R"("m_objectKey": "drag_of_test", "m_targetKey": "drag_of_test")");
    // The objects after the steps are helpers that the steps refer to with "@" and a name:
    // markers, keys and targets. The "if" object is a step as well; it gets an empty action for
    // the case that its condition is false.
    PlayPackage(21, steps.Text + R"(
        { "name": "arrow", "template": "templates/ui/tutorial/arrow", "active": false },
        { "name": "place", "position": [3, 0, 3], "components": [{ "type": "TutorialMarkerTarget", "m_uniqueKey": "place_of_test" }] },
        { "name": "swordsman", "components": [{ "type": "CharacterTypeTutorialKey", "_characterType": "Swordsman" }] },
        { "name": "who_can_wear", "components": [{ "type": "EquipCharacterTutorialKey" }] },
        { "name": "drag", "components": [{ "type": "Rectangle" }, { "type": "BoxCollider2D" }, { "type": "TutorialDragTarget", "m_uniqueKey": "drag_of_test", "m_collider": "@drag" }] },
        { "name": "if", "components": [{ "type": "IfTutorialAction", "_tutorialCondition": "@shown_in_smithy", "_falseTutorialAction": "@no" }] },
        { "name": "shown_in_smithy", "components": [{ "type": "HasOpenedCharacterCondition" }] },
        { "name": "no", "components": [{ "type": "EmptyTutorialAction" }] })");
    // Most steps here end without help. The two named ones wait for the player, so each gets a
    // function that plays the player's part.
    PlayAllSteps(*this, {{"ActivateControlCombineKeyTutorialAction",
                          [](TutorialAction& step) {
                              // Which hero can wear the item is known only while the step runs, so
                              // the key is read from the helper beside the step. A key of "0"
                              // would lead to the control "crew_hero_0".
                              const auto key = step.GetObject().Parent()->Find("who_can_wear")->Get<TutorialKeyBase>();
                              auto& control =
                                  *TutorialKeyTracker::Find<TutorialClickTarget>("crew_hero_" + key->Key()).Control();
                              // A click consists of pressing and releasing, so both are sent to
                              // the control.
                              control.Down();
                              control.ClickAndRelease();
                          }},
                         {"ReplaceTutorialAction", [](TutorialAction& step) {
                              // Reports a successful replacement directly instead of dragging
                              // something. The step's own object serves as both arguments.
                              SingletonManual<IReplacements>::Instance()->EventSuccessReplaced.SafeInvoke(
                                  step.GetObject(), step.GetObject(), true);
                          }}});
}

/// Each of these steps waits for an action on the real screens, and shows where it is done.
TEST_F(VillageStepsTest, WaitForThePlayersActions) {
    SkipFirstLessons();
    const int32_t id = Village().Arsenal().Characters().Values()[0]->DBID;
    // The step "level" needs a hero who can throw dice and then rise a level.
    ChangeHostVillage([&](auto& village) { village.VillageController->Arsenal().AddValor(id, 9999); });
    RestartGame();
    WaitUntilStable();
    auto recipe = *Village().Smithy().Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Trash;
    const auto forging = PlayerActions::SmithyStartProductionProcess(recipe, /*card*/ nullptr);
    // This waits for the start of the forging, not for its end: the item must still be in work
    // when the package begins, for "forge" and "quick" to have something to finish.
    RunUntil([&] { return forging.IsCompleted(); });
    const std::string arrow = R"("m_arrow": "@arrow")";
    // The steps share one screen and run side by side. Only "quick" is held back, until "name" is
    // hidden. The object "hint" is empty and stands wherever a step requires a bubble or a dialog
    // object.
    PlayPackage(12,
                R"({ "name": "arrow", "template": "templates/ui/tutorial/arrow", "active": false }, { "name": "hint" },
                 { "name": "name", "components": [{ "type": "AuthorizationTutorialAction", "m_okButtonMarkerKey": "profile_rename_here", "m_mbButtonMarkerKey": "board_yes_here",
                                                    "m_keysForEnable": ["profile_rename"], "m_avatarScrollItemKeyPrefix": "profile_face_", "m_dialogObjects": ["@hint"], )" +
                    arrow + R"( }] },
                 { "name": "level", "components": [{ "type": "IncreaseLevelTutorialAction", "m_freeBubble": "@hint", "m_paidBubble": "@hint", "m_applyBubble": "@hint", "m_applyArrow": "@hint" }] },
                 { "name": "forge", "components": [{ "type": "FinishProcessTutorialAction", "m_buildingType": "Smithy", "m_finishProcessMarker": "smithy_finish_here", "m_finishProcessClick": "smithy_finish", )" +
                    arrow + R"( }] },
                 { "name": "glyphs", "components": [{ "type": "CraftAnyGlyphAmountTutorialAction", "_amount": 1 }] },
                 { "name": "quick", "components": [{ "type": "ForceFinishProductionProcessTutorialAction", "m_buildingType": "Smithy", "m_showAfterTutorialSettings": { "m_action": "@name", "m_state": "Hidden" } }] })");
    // Asks for the current screen each time, as it can be gone once the package ends. No screen
    // counts as not shown, so a wait for a step to disappear also ends then.
    const auto isShown = [](const char* name) {
        const auto screen = GetTutorialManager().CurrentScreen();
        return screen && screen->GetObject().Find(name)->Get<TutorialAction>()->IsShown();
    };
    // Checks that the step is shown before acting. Otherwise the wait at the end would succeed at
    // once for a step that never appeared.
    const auto completeStep = [&](const char* name, auto action) {
        RunFor(0.2);
        EXPECT_TRUE(isShown(name)) << name;
        action();
        RunUntil([&] { return !isShown(name); });
    };
    // The step "name" points at controls of the profile, so its arrow can appear only after this
    // panel is open.
    VillageSubpanels::Open([](VillageSubpanels& subpanels) { subpanels.ShowProfile(); });
    RunUntil([] { return bool(FindArrow()); });
    completeStep("name", [] { PlayerActions::ChangeName("Sigrid"); });
    // Two actions in this order: the level can be raised only after the dice have been thrown and
    // the village has settled.
    completeStep("level", [&] {
        PlayerActions::ThrowDices(id, ThrowMode::All);
        WaitUntilStable();
        PlayerActions::IncreaseCharacterLevel(id);
    });
    RunUntil([&] { return !isShown("forge"); }); // the step "quick" finishes the forging as soon as "name" has ended
    // The forged item must have arrived, since PlayNavigationSteps() needs something that a hero
    // can wear.
    RunUntil([] { return Village().InventoryEquip->Inventory().Count() == 1; });
    // The amount of 1 is exactly what the step asks for. The result is dropped because the hiding
    // of the step shows that it worked.
    completeStep("glyphs", [] { (void)PlayerActions::StartRunespellProcess(CharacterEffectType::Ability02, 1); });
    RunUntil([] { return !GetTutorialManager().IsPackagePlaying(); });
    ExpectEqualVillages();
    // Comes last, because it starts another package and relies on the item forged above.
    PlayNavigationSteps();
}

/// LevelUpTutorialAction opens the boards about new levels, which don't open by themselves during lessons. The player
/// has already seen the one for the second level.
TEST_F(VillageStepsTest, AnnounceNewLevels) {
    SkipFirstLessons();
    // Adds points in portions of 100 on the host until the level is reached, and none if it
    // already is. If a level began at 250 points, a player with 0 would end with 300. The restart
    // then brings the new level to the client.
    const auto reachLevel = [this](int32_t level) {
        ChangeHostVillage([level](auto& village) {
            VillageController& owner = *village.VillageController;
            while (Balance().GetPlayerLevelByPoints(owner.BattlePoints()) < level) owner.AddBattlePoints(100);
        });
        RestartGame();
    };
    reachLevel(2);
    // Clears the boards for the second level now, so that those seen during the package belong to
    // later levels.
    AnswerAllBoards();
    reachLevel(4);
    // The guide "way" leads to the button "board_yes" and disappears as soon as "levels" is
    // hidden, so it can't keep the package playing after the boards are done.
    PlayPackage(12, R"({ "name": "arrow", "template": "templates/ui/tutorial/arrow", "active": false },
                 { "name": "levels", "components": [{ "type": "LevelUpTutorialAction", "m_firstMBMarkerKey": "board_yes_here", "m_arrow": "@arrow" }] },
                 { "name": "way", "template": "templates/ui/tutorial/lead", "components": [{ "type": "GuideTutorialAction", "m_way": [{ "m_key": "board_yes", "m_mouse": "tutorial_go_on" }],
                                                                                             "m_hideAfterTutorialSettings": { "m_action": "@levels", "m_state": "Hidden" } }] })");
    FollowArrowsUntil([] { return !GetTutorialManager().IsPackagePlaying(); });
    ExpectEqualVillages();
}

}
