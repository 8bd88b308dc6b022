/*
 * Plays two long chains of tutorial steps in a tutorial battle and reports the steps that don't
 * finish. A StepSequence builds the text of a chain, and PlayInBattle puts it into a screen with
 * shared characters, starts the game and plays it. Where a step waits for the player, a response
 * chosen by the type of the step acts instead. The steps of a chain share one battle, so their
 * order matters: characters must spawn before other steps can use them, and the steps that kill
 * the enemy or finish the battle come near the end.
 */
#include "arena/scenario/ScenarioManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/SessionController.h"
#include "tutorial/StepSequence.h"
#include "tutorial/steps/Tutorial3dClikerBehaviour.h"

namespace {

// Supplies what both tests have in common, so that a test only lists its steps and the additional
// objects they refer to. Steps can refer to "@hero", "@hero_other", "@enemy" and "@place" without
// defining them.
struct BattleStepsTest : LessonTest {
    /// Plays the steps in a battle, and reports those that didn't finish.
    void PlayInBattle(const std::string& steps, const StepResponses& responses = {},
                      const std::string& playerType = "TutorialScreenPlayer") {
        // The screen is written out in full because the type of its player varies between the
        // tests. The given text lands between a comma and the closing bracket of the children, so
        // it has to begin with an object and end without a comma. Both tests ensure this by
        // putting their additional objects after the chain.
        AddTemplate(
            /*number*/ 1, TutorialController::FirstTutorialPackageID,
            R"({ "name": "screen", "components": [{ "type": ")" + playerType +
                R"(", "m_sceneType": "TutorialBattle", "_battleMode": "Tutorial", "m_tutorialSpawnModeEnabled": true }],
                         "children": [
                             { "name": "hero", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "player_team2_1a" }] },
                             { "name": "hero_other", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "player_team2_1b" }] },
                             { "name": "enemy", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "fisher_east" }] },
                             { "name": "place", "position": [36, 1.5, -6] },
                             )" +
                steps + "] }");
        // Gives the lesson a second screen to continue with after the first. It only waits, so it
        // does nothing that could disturb the battle or the village, and the second test can check
        // that the lesson has advanced to it.
        AddScreen(2, "",
                  R"({ "name": "pause", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 99 }] })");
        Game->Start();
        WaitForTutorial();
        // The steps need a running battle, so the game first gets up to 30,000 steps of 0.004
        // seconds, which is 120 seconds of game time, to load and start it.
        RunUntil([] { return IsPlaying(); }, /*maxSteps*/ 30'000, /*seconds*/ 0.004);
        // With the default, empty responses nobody reacts to a step, so each one has to finish by
        // itself or through another step of the chain.
        PlayAllSteps(*this, responses);
    }
};

/// Covers many types of steps.
TEST_F(BattleStepsTest, LeadAHeroThroughABattle) {
    // ThenWaitFor pairs a waiting step, given first, with the step that brings about what it waits
    // for. For example, the wait for a destroyed barrel is paired with setting the durability of
    // barrels to 0. ThenBriefly is used for steps that set a lasting condition, such as a lock, a
    // marker or a frozen state.
    StepSequence steps;
    // The hero and the enemy spawn first, since most later steps name their containers. Both get a
    // maximum health of 9000 before the attack, and the enemy is moved to [36, 1.6, -6],
    // practically the position of "place", which the hero is then turned towards. The enemy must
    // survive until the end of the chain: steps for rendering, health bars and markers still use
    // it, and only then does KillCharactersTutorialAction fulfil the wait for its death.
    steps.ThenBriefly("DelayedStartBattleTutorialAction")
        .ThenBriefly("EnableMPRespawnTutorialAction", R"("m_respawnContainer": "@hero_other")")
        .Then("SpawnPlayerTutorialAction", R"("m_respawnContainer": "@hero")")
        .Then("RespawnNPCTutorialAction", R"("m_respawnContainer": "@enemy")")
        .Then("SetBotTutorialModeTutorialAction")
        .Then("SetAllNPCTutorialModeTutorialAction")
        .Then("SetAIModeTutorialAction", R"("m_container": "@enemy")")
        .Then("SetBotNamesTutorialAction", R"("m_enemyTeamNames": ["Olaf"])")
        .Then("EnsureCharacterSelectedTutorialAction", R"("_targetViewType": "Swordsman")")
        .Then("EnsureCharacterSlotSelectedTutorialAction", R"("_respawnContainer": "@hero")")
        // What characters can do.
        .Then("SetCharacterMaxHealthTutorialAction", R"("m_respawnContainer": "@enemy", "m_health": 9000)")
        .Then("SetCharacterMaxHealthTutorialAction", R"("m_respawnContainer": "@hero", "m_health": 9000)")
        .Then("FreezeCharacterHealthTutorialAction", R"("m_respawnContainer": "@hero", "m_healthPercent": 0.5)")
        .Then("SetWeaponPowerTutorialAction", R"("m_respawnContainer": "@enemy", "m_power": 1)")
        .Then("SetDodgingChanceTutorialAction", R"("m_respawnContainer": "@enemy")")
        .Then("ChangeCharacterPositionTutorialAction", R"("m_respawnContainer": "@enemy", "m_position": [36, 1.6, -6])")
        .Then("LookCharacterToPointTutorialAction",
              R"("m_container": "@hero", "m_point": "@place", "m_rotateTime": 0.1)")
        .ThenBriefly("ImmobilizeTargetTutorialAction", R"("_targetContainer": "@hero")")
        .ThenBriefly("ActivatePlayerGodModeTutorialAction", R"("m_actionAfterFirstDead": "@never")")
        .ThenBriefly("FreezeCharacterShockState", R"("_targetContainer": "@hero")")
        .ThenBriefly("FreezeCharacterStunState", R"("_targetContainer": "@enemy")")
        // The fight.
        .ThenWaitFor("WaitCharacterPunchedByCharacterTutorialAction",
                     R"("m_defenderContainer": "@enemy", "m_attackerContainer": "@hero")", "AttackTutorialAction",
                     R"("m_attackerContainer": "@hero", "m_defenderContainer": "@enemy", "m_countHits": 1)")
        .Then("CharacterLockTutorialAction", R"("m_attackerContainer": "@hero", "m_defenderContainer": "@enemy")")
        .Then("CancelAttackTutorialAction", R"("_characterContainer": "@hero", "_cancellationTime": 0.1)")
        .Then("SetCharacterStateTutorialAction", R"("m_respawnContainer": "@hero", "m_value": false)")
        .ThenWaitFor(
            "ActivateBlockTutorialAction", R"("_blockUserContainer": "@hero")", "ForceCharacterBlockTutorialAction",
            R"("_targetContainer": "@hero", "m_hideAfterTutorialSettings": { "m_action": "@late", "m_state": "Hidden" })")
        // The appearance of characters.
        .Then("ForceRenderVisibleTutorialAction", R"("m_respawnContainer": "@enemy")")
        .Then("NotHideRendererTutorialAction", R"("m_respawnContainer": "@enemy")")
        .ThenBriefly("ForceUpdateRendererTutorialAction", R"("_target": "@enemy")")
        .ThenBriefly("StopRendererAnimationTutorialAction", R"("_targetContainer": "@enemy")")
        .Then("EnableAllCharactersHealthBar", R"("m_enable": true)")
        .Then("EnableCharacterHealthBar", R"("m_respawnContainer": "@enemy", "m_enable": true)")
        .ThenBriefly("EnablePlayerHealthBar")
        .Then("EnableAllCharactersTutorialAction", R"("m_enableType": "EnableNormal")")
        // Objects.
        .Then("OpenKeyGateTutorialAction")
        .Then("CloseKeyGateTutorialAction")
        .Then("OpenBreakableGateTutorialAction")
        .Then("SetActiveBreakableTutorialAction", R"("m_breakableType": "Barrel", "m_enabled": true)")
        .ThenWaitFor("WaitDestroyBreakableTutorialAction", R"("m_breakableType": "Barrel")",
                     "SetBreakableDurabilityTutorialAction", R"("m_breakableType": "Barrel", "m_durabilityValue": 0)")
        .Then("EnableDrakarsTutorialAction", R"("m_drakarPointNames": ["drakkar_team1_1"], "m_enable": true)")
        .Then("EnableDrakkarManualTargetingTutorialAction",
              R"("_drakarPointNames": ["drakkar_team1_1"], "_enable": true)")
        .Then("EnableManualTargetingTutorialAction",
              R"("_switchFireplaceTargeting": true, "_enableFireplaceTargeting": true)")
        .Then("SetDrakkarsGodModeTutorialAction")
        .Then("EnableZoneTutorialAction")
        .Then("EnableAllZonesTutorialAction")
        .Then("DisableThorHammerTutorialAction")
        .Then("RespawnThorHammerTutorialAction")
        .Then("DisableMonkTriggersTutorialAction")
        .Then("DisableBotInteractiveTargetingTutorialAction", R"("_disableInteractiveType": "Torch")")
        .Then("EnableDropLootTutorialAction")
        .Then("SetActiveInteractivObjectTutorialAction", R"("m_enabled": true)")
        .Then("SetGrailLootTutorialAction")
        .Then("RobBuildingsTutorialAction", R"("m_id": -1, "m_chanceToShow": -1)")
        .Then("SetAllRobbedTutorialAction")
        .ThenWaitFor("WaitAttachTorchTutorialAction", "", "AttachTorchTutorialAction", R"("_targetContainer": "@hero")")
        // The player's input and the cameras.
        .ThenBriefly("LockBattleInputTutorialAction")
        .ThenBriefly("LockCameraInputTutorialAction")
        .ThenBriefly("LockPlayerTapsTutorialAction")
        .Then("EnableMinimapTutorialAction", R"("m_enable": true)")
        .Then("EnableShowChoiceListTutorialAction")
        .Then("EnableRespawnControlsTutorialAction")
        .Then("LookCameraToPointTutorialAction", R"("m_point": "@place")")
        .Then("LookToPointTutorialAction", R"("m_point": "@place", "m_sqrInaccuracy": 9)")
        .Then("ResetCameraRotationSpeedTutorialAction")
        .Then("SetMainCameraTutorialAction", R"("m_cameraType": "Intellectual")")
        .Then("CameraMovingTutorialAction",
              R"("m_finishViewPoint": [30, 2, -8], "m_climbHeight": 2, "m_downhillHeight": 2)")
        .ThenBriefly("TimeScaleTutorialAction", R"("m_scale": 0.8)")
        .ThenBriefly("PointMarkerTutorialAction", R"("m_point": "@place")")
        .ThenBriefly("CharacterMarkerTutorialAction", R"("m_container": "@enemy")")
        .ThenBriefly("MinimapTaskMarkerTutorialAction")
        .ThenBriefly("PathDrawerTutorialAction")
        .Then("ShowTaskTutorialAction", R"("m_taskText": "objective_FiredTorchTask")")
        .ThenBriefly("ShowTaskWithEffectTutorialAction", R"("m_taskText": "objective_FiredTorchTask")")
        .Then("TutorialOverrideMaxActiveOpponents")
        // The end.
        .ThenWaitFor("WaitCharacterDeadTutorialAction", R"("m_container": "@enemy")", "KillCharactersTutorialAction",
                     R"("_attackerContainer": "@hero", "_targetContainers": ["@enemy"])")
        .Then("LogBattleResultsTutorialAction");
    // These two objects serve references in the chain. The forced block hides only after "late"
    // has waited for 60 seconds, so the hero keeps blocking while ActivateBlockTutorialAction
    // waits for it. The step for the god mode names "never" as its action after the first death.
    PlayInBattle(steps.Text + R"(
        { "name": "late", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 60 }] },
        { "name": "never", "components": [{ "type": "EmptyTutorialAction" }] })");
}

/// Returns the objects that the steps of WaitForBattleEvents need. The enemy blocks after the step `fight`.
/// Nothing is shown or hidden after the state "Default", since steps only get it when the screen is loaded.
std::string MakeSceneObjects(const std::string& fight) {
    // `fight` is a bare name, since the "@" is already in the text. "blocks" shows when that step
    // has hidden, "immune" shows as soon as "blocks" is shown, and "blocks" hides when "immune"
    // has hidden. This is no deadlock, because one waits for the start of the other and the other
    // for its end. "still_immune" comes after that. The two slots are the branches for
    // CheckPlayerSlotTutorialAction. The keys "press_of_test" and "button_of_test" link the
    // targets to the steps that use them, so they must be the same in the chain.
    return R"(
        { "name": "bot1", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "player_team1_1a" }] },
        { "name": "bot2", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "player_team1_1b" }] },
        { "name": "enemies", "components": [{ "type": "ForceRespawnTeamTutorialAction", "_respawnContainers": ["@bot1", "@bot2"] }] },
        { "name": "begin", "components": [{ "type": "DelayedStartBattleTutorialAction", "m_hideAfterTutorialSettings": { "m_action": "@enemies", "m_state": "Shown" } }] },
        { "name": "companion", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "player_team2_1a" }] },
        { "name": "first_slot", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 999 }] },
        { "name": "second_slot", "components": [{ "type": "WaitTimeTutorialAction", "m_showAfterTutorialSettings": { "m_action": "@first_slot", "m_state": "Default" } }] },
        { "name": "mark", "components": [{ "type": "PointMarkerTutorialAction", "m_point": "@goal", "m_hideAfterTutorialSettings": { "m_action": "@second_slot", "m_state": "Default" } }] },
        { "name": "goal", "position": [34, 1.6, -8], "components": [{ "type": "SphereCollider", "Radius": 0.1, "IsTrigger": true }, { "type": "TriggerDetecter" }] },
        { "name": "far_mark", "components": [{ "type": "PointMarkerTutorialAction", "m_point": "@far_goal", "m_hideAfterTutorialSettings": { "m_action": "@second_slot", "m_state": "Default" } }] },
        { "name": "far_goal", "position": [30.5, 1.7, -9], "components": [{ "type": "SphereCollider", "Radius": 2, "IsTrigger": true }, { "type": "TriggerDetecter" }] },
        { "name": "blocks", "components": [{ "type": "ForceCharacterBlockTutorialAction", "_targetContainer": "@enemy", "m_showAfterTutorialSettings": { "m_action": "@)" +
           fight +
           R"(", "m_state": "Hidden" }, "m_hideAfterTutorialSettings": { "m_action": "@immune", "m_state": "Hidden" } }] },
        { "name": "immune", "components": [{ "type": "CharacterIsShockImmuneTutorialAction", "_targetContainer": "@enemy", "m_showAfterTutorialSettings": { "m_action": "@blocks", "m_state": "Shown" } }] },
        { "name": "still_immune", "components": [{ "type": "CharacterShockImmunityStateThresholdTutorialAction", "_targetContainer": "@enemy", "_immunityThreshold": 0.2, "m_showAfterTutorialSettings": { "m_action": "@immune", "m_state": "Hidden" } }] },
        { "name": "body", "components": [{ "type": "CapsuleCollider" }] },
        { "name": "spot", "components": [{ "type": "SphereCollider" }] },
        { "name": "press", "components": [{ "type": "SphereCollider" }, { "type": "Control" }, { "type": "TutorialClickTarget", "m_uniqueKey": "press_of_test", "m_control": "@press" }] },
        { "name": "button", "components": [{ "type": "Rectangle" }, { "type": "CanvasGroup" }, { "type": "Button" }, { "type": "TutorialButtonTarget", "m_uniqueKey": "button_of_test", "_canvasGroup": "@button", "_button": "@button" }] },
        { "name": "open", "components": [{ "type": "InteractableTutorialAction", "_uniqueKey": "button_of_test" }] },
        { "name": "free", "components": [{ "type": "ControlTutorialAction", "m_uniqueKey": "press_of_test" }] },
        { "name": "dummy", "components": [{ "type": "BattleTutorialArrow" }, { "type": "BattleTutorialDisableBehaviour", "_enabledDummy": "@place" }] },
        { "name": "label", "components": [{ "type": "Rectangle" }, { "type": "ZRText" }] })";
}

/// Returns the player's reactions to the steps that wait for input.
StepResponses MakeResponses(BattleStepsTest& test) {
    // Looks up the player's character at the moment of a response. It can't be stored here,
    // because the responses are made before PlayInBattle starts the game.
    const auto hero = [] { return MainManager::Instance()->InputController()->Player(); };
    // The steps and "press" are children of the same screen, so the control is found through the
    // parent. Each call makes a complete press, down and then released, which is why the same
    // response suits the step that waits for the press and the one that waits for the release.
    const auto press = [](TutorialAction& step) {
        auto& control = *step.GetObject().Parent()->Find("press")->Get<BX::Core::Engine::UILegacy::Control>();
        control.Down();
        control.ClickAndRelease();
    };
    // Clicks only if the step has the second component for clicks. The chain has two attacks: the
    // one with 4 hits lacks that component and runs without the player, while the one with 1 hit
    // gets it and needs the click.
    const auto sendHero = [](TutorialAction& step) {
        if (step.GetObject().Get<Tutorial3dClikerBehaviour>()) step.GetObject().Call("OnClick");
    };
    // Responses are found by the type of a step, so steps of the same type share one, and it has
    // to tell them apart itself if they need different reactions. The lambda `hero` is captured by
    // copy because it is a local variable that is gone when this function returns; `test` is
    // captured by reference and must outlive the responses.
    return {{"AttackTutorialAction", sendHero},
            {"MoveToPointTutorialAction", sendHero},
            {"InteractTutorialAction",
             [hero](TutorialAction& step) {
                 // The click must come first, since it gives the hero the target that the next
                 // line reads.
                 step.GetObject().Call("OnClick");
                 // The cast gives null both if there is no target and if the target is another
                 // kind of object, so the assertion below covers the two cases.
                 auto* const fire = dynamic_cast<ZR_Core::Interactive::InteractiveObject*>(hero()->Target().Get());
                 ASSERT_TRUE(fire) << "the step makes the hero run to the fire";
                 // Reports the interaction as successfully completed at once, so the test doesn't
                 // have to wait until the hero has arrived and finished it.
                 fire->EndProcessInteract(*hero(), /*isSuccess*/ true);
             }},
            {"WaitRobbingStartTutorialAction",
             [hero](TutorialAction&) {
                 // The next step, ActivateScenarioObjectTutorialAction, activates this object.
                 Vevozu::Engine::ScenarioSettings::Active->_sceneObjects.Add(engine::Scene::Create("bridge"));
                 ::Battle().RobBuildingController->RobBuildings()[0]->StartRobbing(*hero(), nullptr);
             }},
            {"JoystickUsageTutorialAction",
             [](TutorialAction&) {
                 // The step ends when the moves add up to more than 3.
                 for (int i = 0; i < 4; ++i) MainManager::Instance()->InputController()->SetMove(1, 0);
             }},
            {"WaitMessageBoardTutorialAction",
             [](TutorialAction&) {
                 auto& boards = UIMessageBoard::Instance();
                 // This response serves two steps in a row. For the first there is no message, so
                 // one is shown, which ends the wait for opening. For the second, with
                 // "m_isWaitOpen" set to false, that message is still there and gets hidden. The
                 // order of the two steps in the chain must stay like this.
                 boards.CurrentMessage() ? boards.HidePanel() : boards.ShowMessage(UIMessageBoardType::QuitGame);
             }},
            {"ClickTutorialAction",
             [&test](TutorialAction&) {
                 test.RunFor(1); // the board gets all input until it has closed
                 engine::Input::Current().Report(engine::FingerDown{1, {5, 5}});
                 // A step between the two reports puts the press and the release of finger 1 into
                 // different frames, so that the game sees the finger down before it is lifted.
                 test.Step();
                 engine::Input::Current().Report(engine::FingerUp{1});
             }},
            {"ControlDownTutorialAction", press},
            {"ControlReleaseTutorialAction", press},
            {"ActivateInteractableTutorialAction",
             [](TutorialAction& step) { step.GetObject().Parent()->Find("button")->Get<engine::Button>()->Click(); }},
            {"WaitFinishBattleTutorialAction", [](TutorialAction&) {
                 ::Session().SessionController->SetTeamWin(TeamType::Team2, BattleEndReason::AllPlayersDead);
             }}};
}

/// Covers more types of steps, many of which wait for actions of characters or of the player.
TEST_F(BattleStepsTest, WaitForBattleEvents) {
    StepSequence steps;
    // One attack with 4 hits has to satisfy five waiting steps at once, from the start of an
    // action to the shock states. The enemy gets a maximum health of 9000 beforehand, as it is
    // needed long after the fight. It first walks to "goal", a trigger with a radius of only 0.1,
    // and is then placed at [36, 1.6, -6] for the attack.
    steps.Then("WaitHideLoadingScreenTutorialAction")
        .Then("ClearBattleResultTutorialAction")
        // Characters spawn.
        .ThenBriefly("EnableMPRespawnTutorialAction", R"("m_respawnContainer": "@hero_other")")
        .ThenWaitFor("WaitTeamSpawnTutorialAction", R"("m_respawnContainers": ["@hero"])",
                     "SpawnPlayerAITutorialAction", R"("m_respawnContainer": "@hero")")
        .Then("RespawnCharacterTutorialAction",
              R"("m_respawnContainer": "@companion", "_forceRespawn": true, "_forceRespawnViewType": "Spearman")")
        .Then("WaitSpawnBotsTutorialAction", R"("m_respawnContainers": ["@bot1"])")
        .Then("SpawnLancelotTutorialAction")
        .Then("CheckPlayerSlotTutorialAction",
              R"("m_firstSlotTutorialActions": ["@first_slot"], "m_secondSlotTutorialActions": ["@second_slot"])")
        .Then("RespawnNPCTutorialAction", R"("m_respawnContainer": "@enemy")")
        .Then("SetAIModeTutorialAction", R"("m_container": "@enemy")")
        .Then("SetCharacterMaxHealthTutorialAction", R"("m_respawnContainer": "@enemy", "m_health": 9000)")
        .Then("SetEnabledCharacterStateTutorialAction", R"("_container": "@enemy")")
        .Then("SetEnabledCharacterStateTutorialAction", R"("_container": "@enemy", "_state": true)")
        // The fight.
        .ThenWaitFor(
            "WaitReachMovePointTutorialAction", R"("m_container": "@enemy")", "MoveAIToPointTutorialAction",
            R"("m_container": "@enemy", "m_marker": "@mark", "m_triggerDetecter": "@goal", "m_timeLimitHack": 20)")
        .Then("ChangeCharacterPositionTutorialAction", R"("m_respawnContainer": "@enemy", "m_position": [36, 1.6, -6])")
        .ThenWaitFor({{"WaitActionStartedTutorialAction", R"("m_respawnContainer": "@hero")"},
                      {"WaitCharacterPunchedByPlayerTutorialAction", R"("m_defenderContainer": "@enemy")"},
                      {"ReachTargetHealthThresholdTutorialAction",
                       R"("_targetContainer": "@enemy", "_thresholdPercentage": 100)"},
                      {"CharacterShockStateThresholdTutorialAction", R"("_targetContainer": "@enemy")"},
                      {"CharacterShockBlockStateThresholdTutorialAction", R"("_targetContainer": "@enemy")"}},
                     "AttackTutorialAction",
                     R"("m_attackerContainer": "@hero", "m_defenderContainer": "@enemy", "m_countHits": 4)");
    // Taken while the fight is the newest part of the chain, because the name of the last step
    // changes with each further call. MakeSceneObjects uses it to let the enemy block after the
    // fight.
    const std::string fight = steps.GetLastName();
    // The properties of some steps contain "}, {": this closes the component of the step and opens
    // a second one, whose closing brace is the one that would have ended the step. Such a text
    // must therefore leave its last brace open. Later pairs rely on each other too: one opens the
    // battle panel and the next closes it again by going back to the first. The result of the
    // battle is decided before the reward is added, and the village is loaded after that.
    steps // the player sends the hero to the enemy and to a mark; a second component of the steps takes the clicks
        .Then(
            "AttackTutorialAction",
            R"("m_attackerContainer": "@hero", "m_defenderContainer": "@enemy", "m_countHits": 1, "m_collider": "@body" },
                 { "type": "Tutorial3dClikerBehaviour")")
        .Then("MoveToPointTutorialAction",
              R"("m_marker": "@far_mark", "m_triggerDetecter": "@far_goal", "m_lockMovementOnFinish": false },
                 { "type": "Tutorial3dClikerBehaviour")")
        .ThenWaitFor(
            "WaitHUDMessageTutorialAction",
            R"("m_containerKey": "battle_important", "m_messageType": "PlayerKilled", "m_messageState": "Showing")",
            "KillCharactersTutorialAction", R"("_attackerContainer": "@hero", "_targetContainers": ["@bot1"])")
        // Objects.
        .ThenWaitFor("DestroyBreakableAITutorialAction",
                     R"("m_breakableType": "Barrel", "m_attackers": ["@enemy"], "m_attackAfterHitTaken": false)",
                     "SetBreakableDurabilityTutorialAction", R"("m_breakableType": "Barrel", "m_durabilityValue": 0)")
        .Then("ChangeCharacterPositionTutorialAction",
              R"("m_respawnContainer": "@hero", "m_position": [23.5, 2, -9.5])")
        .ThenWaitFor("WaitInteractTutorialManager", "", "InteractTutorialAction",
                     R"("m_collider": "@spot" }, { "type": "Tutorial3dClikerBehaviour")")
        .Then("AttachTorchTutorialAction", R"("_targetContainer": "@companion")")
        .Then("LockOnDrakkarTutorialAction",
              R"("_targetDrakkarPoint": "drakkar_team1_1", "_attackerContainer": "@companion")")
        .ThenWaitFor("RobBuildingsTutorialAction", R"("m_id": -1)", "WaitRobbingStartTutorialAction", R"("m_id": -1)")
        .Then("ActivateScenarioObjectTutorialAction")
        // The battle screen.
        .ThenWaitFor("JoystickUsageTutorialAction",
                     R"("_joystickDummyKey": "battle_stick_here", "_dummyObject": "@dummy")",
                     "SetMessageContainerPausedTutorialAction", R"("m_containerKey": "battle_news")")
        .Then("SetActiveCharacterSlotEffectTutorialAction", R"("m_targetKey": "battle_hero_1", "m_enabled": true)")
        .Then("SetCharacterSortingTutorialAction",
              R"("m_choiceBehaviourKey": "battle_hero_1", "m_sortingOrder": ["Axefighter", "Berserk"])")
        .Then("SetCharacterSortingTutorialAction",
              R"("m_choiceBehaviourKey": "battle_hero_1", "m_sortingType": "DefaultSorting")")
        .ThenWaitFor("CameraAnimationTutorialAction", R"("m_tag": "@place")", "SetMainCameraTutorialAction",
                     R"("m_cameraType": "Intellectual")")
        .ThenWaitFor("WaitPanelTutorialAction", R"("m_type": "BattleSubpanels")",
                     "ShowBattleCharactersPanelTutorialAction")
        .ThenWaitFor("WaitPanelTutorialAction", R"("m_type": "BattleSubpanels", "m_isWaitOpen": false)",
                     "TransitMessageTutorialAction",
                     R"("m_message": { "m_type": "BackToFirst", "m_containerType": "UIFrontend" })")
        .Then("WaitMessageBoardTutorialAction")
        .Then("WaitMessageBoardTutorialAction", R"("m_isWaitOpen": false)")
        // The player's input.
        .Then("ClickTutorialAction")
        .Then("ControlDownTutorialAction", R"("m_uniqueKey": "press_of_test")")
        .Then("ControlReleaseTutorialAction", R"("m_uniqueKey": "press_of_test")")
        .Then("ActivateInteractableTutorialAction", R"("_uniqueKey": "button_of_test")")
        // Pictures and sounds.
        .ThenBriefly("DialogTutorialAction", R"("m_showingTime": 0.1, "m_hidingTime": 0.1, "m_finishPos": [3, 2, 0])")
        .Then("EnableObjectTutorialAction", R"("m_objectForEnable": "@dummy")")
        .Then("DisableObjectTutorialAction", R"("m_objectForDisable": "@dummy")")
        .Then("DisableTargetUniqueTutorialAction", R"("_uniqueKeys": ["button_of_test"])")
        .ThenBriefly("FPSCounterTutorialAction", R"("_fpsLabel": "@label")")
        .ThenBriefly("FadeTutorialAction", R"("m_showingTime": 0.1, "m_hidingTime": 0.1)")
        .ThenBriefly("PlayEffectTutorialAction", R"("m_uniqueKey": "battle_hero_1_here", "m_effectName": "slot_ready")")
        .Then("PlaySoundTutorialAction", R"("_soundItem": { "m_soundName": "click" })")
        .Then("PlayLocalizedSoundTutorialAction",
              R"("_soundItem": { "m_soundName": "click" }, "_soundTarget": "@place")")
        .Then("SendEventTutorialAction", R"("m_eventID": "test")")
        .ThenBriefly("SendEventWithDurationTutorialAction", R"("m_eventID": "test")")
        // The end.
        .Then("WaitFinishBattleTutorialAction")
        .Then("AddFakeRewardTutorialAction", R"("m_targetKey": "battle_result")")
        .Then("LoadVillageTutorialAction")
        .Then("ForceFinishScreenTutorialAction");
    // The chain comes first and the scene objects last, which leaves the text without a comma at
    // its end, as PlayInBattle needs it.
    PlayInBattle(steps.Text + MakeSceneObjects(fight), MakeResponses(*this), "TutorialScreenPlayerTrainingBattle");
    // The chain has asked for the village by now, but loading takes further time, so the check
    // below has to wait for it.
    WaitForVillage();
    // Screen 2 is the one that PlayInBattle added after the battle, so this shows that the lesson
    // counts screen 1 as completed and wouldn't repeat it.
    EXPECT_EQ(GetNextScreen(), 2);
}

}
