#include "tutorial/Lesson.h"

namespace {

/// Steps one after the other.
struct Course {
    /// It ends by itself.
    Course& Then(const std::string& type, const std::string& fields = "") { return Add(type, fields, m_last); }
    /// It ends after a moment.
    Course& Hold(const std::string& type, const std::string& fields = "") {
        const std::string after = m_last, held = NextName();
        Add(type,
            fields + R"(, "m_hideAfterTutorialSettings": { "m_action": "@)" + std::to_string(m_count + 1) +
                R"(", "m_state": "Hidden" })",
            after);
        Add("WaitTimeTutorialAction", R"("m_waitTime": 0.15)", held, "Shown");
        return Add("WaitTutorialActionsHiddenTutorialAction", R"("m_tutorialActions": ["@)" + held + "\"]", m_last);
    }
    /// The first one waits for what the second one does.
    Course& Until(const std::string& type, const std::string& fields, const std::string& cause,
                  const std::string& causeFields = "") {
        Add(type, fields, m_last);
        const std::string waiting = m_last;
        Add(cause, causeFields, waiting, "Shown");
        return Add("WaitTutorialActionsHiddenTutorialAction",
                   R"("m_tutorialActions": ["@)" + waiting + "\", \"@" + m_last + "\"]", waiting);
    }
    std::string Text;

private:
    std::string NextName() const { return std::to_string(m_count); }
    Course& Add(const std::string& type, const std::string& fields, const std::string& after,
                const std::string& state = "Hidden") {
        const std::string start = after.empty() ? ""
                                                : R"(, "m_showAfterTutorialSettings": { "m_action": "@)" + after +
                                                      R"(", "m_state": ")" + state + "\" }";
        m_last = NextName();
        m_count++;
        const std::string own = fields.empty() || fields.starts_with(',') ? fields : ", " + fields;
        Text += R"({ "name": ")" + m_last + R"(", "components": [{ "type": ")" + type + "\"" + own + start + " }] },\n";
        return *this;
    }
    int m_count = 0;
    std::string m_last;
};

struct BattleStepsTest : LessonTest {
    /// Plays them in a battle, and names those that don't come to an end.
    void PlayInBattle(const std::string& steps) {
        AddScreen(
            1, R"(, "m_sceneType": "TutorialBattle", "_battleMode": "Tutorial", "m_tutorialSpawnModeEnabled": true)",
            R"({ "name": "hero", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "player_team2_1a" }] },
                     { "name": "hero_other", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "player_team2_1b" }] },
                     { "name": "enemy", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "fisher_east" }] },
                     { "name": "place", "position": [36, 1.5, -6] },
                     )" +
                steps);
        AddScreen(2, "",
                  R"({ "name": "pause", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 99 }] })");
        Game->Start();
        Enter();
        RunUntil([] { return IsPlaying(); }, 30'000, 0.004);
        const auto screen = Tutorial().CurrentScreen();
        const auto open = std::make_shared<std::set<std::string>>(); // they may tell it after a failure too
        for (const auto& step : screen->GetObject().GetAllBelow<TutorialAction>(engine::Inactive::Included)) {
            const std::string name = step->Name() + " " + step.ClassName();
            open->insert(name);
            step->EventFinished += [open, name](TutorialAction&) { open->erase(name); };
        }
        for (int patience = 4000; screen && patience > 0; --patience) Step(0.03);
        EXPECT_THAT(*open, testing::IsEmpty());
        EXPECT_TRUE(Tutorial().IsAnyScreenFinished);
    }
};

/// Many kinds of steps, as a screen of the tutorial would have them.
TEST_F(BattleStepsTest, LeadAHeroThroughABattle) {
    Course course;
    course.Hold("DelayedStartBattleTutorialAction")
        .Hold("EnableMPRespawnTutorialAction", R"("m_respawnContainer": "@hero_other")")
        .Then("SpawnPlayerTutorialAction", R"("m_respawnContainer": "@hero")")
        .Then("RespawnNPCTutorialAction", R"("m_respawnContainer": "@enemy")")
        .Then("SetBotTutorialModeTutorialAction")
        .Then("SetAllNPCTutorialModeTutorialAction")
        .Then("SetAIModeTutorialAction", R"("m_container": "@enemy")")
        .Then("SetBotNamesTutorialAction", R"("m_enemyTeamNames": ["Olaf"])")
        .Then("EnsureCharacterSelectedTutorialAction", R"("_targetViewType": "Swordsman")")
        .Then("EnsureCharacterSlotSelectedTutorialAction", R"("_respawnContainer": "@hero")")
        // Who can do what.
        .Then("SetCharacterMaxHealthTutorialAction", R"("m_respawnContainer": "@enemy", "m_health": 9000)")
        .Then("SetCharacterMaxHealthTutorialAction", R"("m_respawnContainer": "@hero", "m_health": 9000)")
        .Then("FreezeCharacterHealthTutorialAction", R"("m_respawnContainer": "@hero", "m_healthPercent": 0.5)")
        .Then("SetWeaponPowerTutorialAction", R"("m_respawnContainer": "@enemy", "m_power": 1)")
        .Then("SetDodgingChanceTutorialAction", R"("m_respawnContainer": "@enemy")")
        .Then("ChangeCharacterPositionTutorialAction", R"("m_respawnContainer": "@enemy", "m_position": [36, 1.6, -6])")
        .Then("LookCharacterToPointTutorialAction",
              R"("m_container": "@hero", "m_point": "@place", "m_rotateTime": 0.1)")
        .Hold("ImmobilizeTargetTutorialAction", R"("_targetContainer": "@hero")")
        .Hold("ActivatePlayerGodModeTutorialAction", R"("m_actionAfterFirstDead": "@never")")
        .Hold("FreezeCharacterShockState", R"("_targetContainer": "@hero")")
        .Hold("FreezeCharacterStunState", R"("_targetContainer": "@enemy")")
        // They fight.
        .Until("WaitCharacterPunchedByCharacterTutorialAction",
               R"("m_defenderContainer": "@enemy", "m_attackerContainer": "@hero")", "AttackTutorialAction",
               R"("m_attackerContainer": "@hero", "m_defenderContainer": "@enemy", "m_countHits": 1)")
        .Then("CharacterLockTutorialAction", R"("m_attackerContainer": "@hero", "m_defenderContainer": "@enemy")")
        .Then("CancelAttackTutorialAction", R"("_characterContainer": "@hero", "_cancellationTime": 0.1)")
        .Then("SetCharacterStateTutorialAction", R"("m_respawnContainer": "@hero", "m_value": false)")
        .Until(
            "ActivateBlockTutorialAction", R"("_blockUserContainer": "@hero")", "ForceCharacterBlockTutorialAction",
            R"("_targetContainer": "@hero", "m_hideAfterTutorialSettings": { "m_action": "@soon", "m_state": "Hidden" })")
        // What is seen of them.
        .Then("ForceRenderVisibleTutorialAction", R"("m_respawnContainer": "@enemy")")
        .Then("NotHideRendererTutorialAction", R"("m_respawnContainer": "@enemy")")
        .Hold("ForceUpdateRendererTutorialAction", R"("_target": "@enemy")")
        .Hold("StopRendererAnimationTutorialAction", R"("_targetContainer": "@enemy")")
        .Then("EnableAllCharactersHealthBar", R"("m_enable": true)")
        .Then("EnableCharacterHealthBar", R"("m_respawnContainer": "@enemy", "m_enable": true)")
        .Hold("EnablePlayerHealthBar")
        .Then("EnableAllCharactersTutorialAction", R"("m_enableType": "EnableNormal")")
        // Things.
        .Then("OpenKeyGateTutorialAction")
        .Then("CloseKeyGateTutorialAction")
        .Then("OpenBreakableGateTutorialAction")
        .Then("SetActiveBreakableTutorialAction", R"("m_breakableType": "Barrel", "m_enabled": true)")
        .Until("WaitDestroyBreakableTutorialAction", R"("m_breakableType": "Barrel")",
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
        .Until("WaitAttachTorchTutorialAction", "", "AttachTorchTutorialAction", R"("_targetContainer": "@hero")")
        // The player's controls and cameras.
        .Hold("LockBattleInputTutorialAction")
        .Hold("LockCameraInputTutorialAction")
        .Hold("LockPlayerTapsTutorialAction")
        .Then("EnableMinimapTutorialAction", R"("m_enable": true)")
        .Then("EnableShowChoiceListTutorialAction")
        .Then("EnableRespawnControlsTutorialAction")
        .Then("LookCameraToPointTutorialAction", R"("m_point": "@place")")
        .Then("LookToPointTutorialAction", R"("m_point": "@place", "m_sqrInaccuracy": 9)")
        .Then("ResetCameraRotationSpeedTutorialAction")
        .Then("SetMainCameraTutorialAction", R"("m_cameraType": "Intellectual")")
        .Then("CameraMovingTutorialAction",
              R"("m_finishViewPoint": [30, 2, -8], "m_climbHeight": 2, "m_downhillHeight": 2)")
        .Hold("TimeScaleTutorialAction", R"("m_scale": 0.8)")
        .Hold("PointMarkerTutorialAction", R"("m_point": "@place")")
        .Hold("CharacterMarkerTutorialAction", R"("m_container": "@enemy")")
        .Hold("MinimapTaskMarkerTutorialAction")
        .Hold("PathDrawerTutorialAction")
        .Then("ShowTaskTutorialAction", R"("m_taskText": "objective_FiredTorchTask")")
        .Hold("ShowTaskWithEffectTutorialAction", R"("m_taskText": "objective_FiredTorchTask")")
        .Then("TutorialOverrideMaxActiveOpponents")
        // The end.
        .Until("WaitCharacterDeadTutorialAction", R"("m_container": "@enemy")", "KillCharactersTutorialAction",
               R"("_attackerContainer": "@hero", "_targetContainers": ["@enemy"])")
        .Until(
            "AddFakeRewardTutorialAction", R"("m_targetKey": "result_own")", "TransitMessageTutorialAction",
            R"("m_message": { "m_type": "ShowPanel", "m_containerType": "UIFrontend", "m_nextPanel": "BattleSubpanels" })")
        .Then("LogBattleResultsTutorialAction");
    PlayInBattle(course.Text + R"(
        { "name": "soon", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 60 }] },
        { "name": "never", "components": [{ "type": "EmptyTutorialAction" }] })");
}

}
