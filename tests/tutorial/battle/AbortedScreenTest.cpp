/*
 * Cuts short one tutorial screen after another in a running battle and compares the game's state
 * before and after each. The state is flattened into a map from names to texts, so a single
 * comparison covers input locks, the clock, cameras, water and two trees of widgets. A lesson
 * first brings the player's character into the battle and then just waits, while each tried step
 * gets a temporary screen of its own. The battle goes on between the two records, so parts that
 * the fight itself changes are left out.
 */
#include "app/sound/SoundManager.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/scenery/Water.h"
#include "engine/template/DesignFile.h"
#include "engine/ui/Widget.h"
#include "game/battle/session/TimeManager.h"
#include "tutorial/LessonTest.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"

namespace {

/// Tutorial screens that end in the middle of a battle, which continues.
struct AbortedScreenTest : LessonTest {
    using Record = std::map<std::string, std::string>;

    /// Records everything that steps can change, except for the battle itself.
    static Record RecordState() {
        Record record;
        const auto note = [&](const std::string& what, const auto& value) { record[what] = base::ToText(value); };
        const InputController& input = *MainManager::Instance()->InputController();
        note("input/move", input.LockMove);
        note("input/interact", input.LockInteract);
        note("input/taps", input.EnableTaps);
        note("input/locker", GetTutorialManager().InputLocker().IsLocked());
        note("clock", TimeManager::TimeScale());
        CameraManager& cameras = BattleRenderer::Instance().CameraManager();
        note("camera/main", int32_t(cameras.MainCameraInfo->CameraType));
        note("camera/input", cameras.IsEnabledStateController());
        // Records whether the listener hangs below the main camera, so a step that takes it away
        // and doesn't return it shows up as a difference.
        note("camera/listener",
             SoundManager::Instance().Listener()->GetObject().IsPartOf(cameras.MainCamera->GetObject()));
        // Inactive cameras are included because a camera missing from the later record would be
        // skipped by DescribeDifference, and a step that had switched it off would go unnoticed.
        for (const auto& camera :
             UIManager::Instance().GetObject().GetAllInChildren<engine::Camera>(engine::Inactive::Included))
            record["camera/" + camera->Name()] = base::ToText(camera->IsOn()) + " " + base::EnumText(camera->Clear);
        for (const auto& water : engine::Scene::FindAll<Water>())
            note("reflections/" + water->Name(), int64_t(water->ReflectionLayers().Bits));
        note("fighters", CharactersRenderer::Instance()->CharactersHolder()->IsActive());
        // The empty parent path makes these names start with a slash, as in "/root/part", so they
        // can't collide with names such as "camera/main".
        for (const auto& screens : {UIManager::UIFrontend.Instance(), UIManager::UIBattleHeader.Instance()})
            RecordObject(screens->GetObject(), "", record);
        return record;
    }
    static void RecordObject(const engine::SceneObject& object, const std::string& parentPath, Record& record) {
        const std::string path = parentPath + "/" + object.Name();
        // Siblings with the same name share one entry, so their states are appended: "active on"
        // followed by "inactive off" gives "active oninactive off". The order of the children
        // therefore counts as part of the state.
        std::string& state = record[path];
        // The slash makes the whole name of the object match: "/halo" fits "halo" but not
        // "big_halo". Returning here also leaves out the children, and the entry stays empty in
        // both records.
        for (const char* changing : {"/effects", "/halo", "/word"}) // the fight also changes these
            if (path.ends_with(changing)) return;
        state += object.IsActive() ? "active" : "inactive";
        for (const auto& part : object.GetAll<engine::Component>()) state += part->IsOn() ? " on" : " off";
        for (int32_t i = 0; i < object.ChildCount(); ++i) RecordObject(object.Child(i), path, record);
    }
    // Returns one line for each changed value, such as "/root/part: active on -> inactive on", or
    // an empty text if nothing differs. Names that occur in just one record are ignored, so
    // objects that the battle creates or removes meanwhile don't count.
    static std::string DescribeDifference(const Record& before, const Record& after) {
        std::string text;
        for (const auto& [what, value] : before)
            if (const auto now = after.find(what); now != after.end() && now->second != value)
                text += what + ": " + value + " -> " + now->second + "\n";
        return text;
    }

    /// Plays a step and ends the screen in the middle of it.
    void PlayAndInterrupt(const std::string& step) {
        engine::DesignFile file;
        // The text in `step` is pasted right after "type":, so it must begin with a quoted type
        // and may go on with more properties. The step shows together with "end", which waits for
        // 99 seconds, far longer than the screen is played.
        const auto design = engine::ReadTemplate(
            R"({ "name": "screen", "active": false, "components": [{ "type": "TutorialScreenPlayer" }], "children": [
                 { "name": "hero", "components": [{ "type": "TutorialCharacterRespawnContainer" }] },
                 { "name": "place", "position": [36, 1.5, -6], "components": [{ "type": "SphereCollider", "IsTrigger": true }, { "type": "TriggerDetecter" }] },
                 { "name": "end", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 99 }] },
                 { "name": "mark", "components": [{ "type": "PointMarkerTutorialAction", "m_point": "@place", "m_hideAfterTutorialSettings": { "m_action": "@end", "m_state": "Hidden" } }] },
                 { "name": "step", "components": [{ "type": )" +
                step + R"(, "m_showAfterTutorialSettings": { "m_action": "@end", "m_state": "Shown" } }] }] })",
            file);
        // A failed assertion leaves only this method, so the test still goes on to the next step.
        ASSERT_THAT(file.Errors, testing::IsEmpty()) << step;
        const auto screen = engine::Instantiate(*design).Get<TutorialScreenPlayer>();
        // This container has no respawn point; it gets the player's current character, so that
        // "@hero" means someone who is already fighting. The player must exist by now, which the
        // test waits for.
        screen->GetObject().Find("hero")->Get<TutorialCharacterRespawnContainer>()->SetCharacter(
            *MainManager::Instance()->InputController()->Player());
        screen->Play();
        // Five rounds of 0.02 seconds play the screen for 0.1 seconds, enough to begin the step.
        for (int i = 0; i < 5; ++i) {
            screen->Tick();
            Step(0.02);
        }
        screen->Stop();
        engine::Destroy(screen->GetObject());
        // Another 0.2 seconds of the game pass before the caller records the state again, so
        // changes that take a few frames can finish.
        for (int i = 0; i < 10; ++i) Step(0.02);
    }
};

/// If the screen ends in the middle of a step, everything must be restored: controls, the clock, cameras, sounds, water
/// and widgets.
TEST_F(AbortedScreenTest, EverythingIsRestored) {
    // Ties the hiding of a step to the end of the 99 seconds, so it is still active when the
    // screen stops.
    const std::string untilEnd = R"(, "m_hideAfterTutorialSettings": { "m_action": "@end", "m_state": "Hidden" })";
    const std::string widgets =
        R"("m_uniqueKeys": ["battle_stick", "battle_attack", "battle_block", "battle_stats", "battle_lines", "battle_task", "battle_hero_1", "battle_hero_2", "battle_switch", "battle_effects"])";
    std::vector<std::string> steps{
        R"("LockBattleInputTutorialAction")" + untilEnd,
        R"("LockCameraInputTutorialAction")" + untilEnd,
        R"("LockPlayerTapsTutorialAction")" + untilEnd,
        R"("UnlockInputLockerTutorialAction")" + untilEnd,
        R"("TimeScaleTutorialAction")" + untilEnd,
        R"("FadeTutorialAction")" + untilEnd,
        R"("EnablePlayerHealthBar")" + untilEnd,
        R"("ForceCharacterBlockTutorialAction", "_targetContainer": "@hero", "_addImmunity": false)" + untilEnd,
        R"("ShowTaskWithEffectTutorialAction", "m_taskText": "objective_FiredTorchTask")" + untilEnd,
        R"("ShowTaskTutorialAction", "m_taskText": "objective_FiredTorchTask")",
        R"("MoveToPointTutorialAction", "m_marker": "@mark", "m_triggerDetecter": "@place")",
        R"("CameraAnimationTutorialAction", "m_tag": "@place")",
        R"("CameraMovingTutorialAction", "m_finishViewPoint": [30, 2, -8])",
        R"("SetMainCameraTutorialAction", "m_cameraType": "Free")",
        R"("ShowCutsceneTutorialAction", "m_cutsceneName": "trollheim")",
        R"("EnableMinimapTutorialAction")",
        R"("EnableShowChoiceListTutorialAction")",
        R"("EnableAllCharactersTutorialAction")",
        R"("SetMessageContainerPausedTutorialAction", "m_containerKey": "battle_news", "m_isPaused": true)",
        R"("SetActiveCharacterSlotEffectTutorialAction", "m_targetKey": "battle_hero_1")",
        R"("DisableTargetUniqueTutorialAction", "_uniqueKeys": ["battle_attack"])",
    };
    for (const char* state :
         {"DisableAll", "DisableOnlyControl", "DisableOnlyBehaviour", "EnableAll", "DisableOnlyView"})
        steps.push_back(R"("SetActiveHUDElementTutorialAction", "m_activeState": ")" + std::string(state) + "\", " +
                        widgets);
    // "allow_spawn" stays until "moment" has waited for one second; its hiding then also hides
    // "begin" and shows "spawn", which brings in the player's character. "pause" keeps the lesson
    // from ending while the steps are tried.
    AddScreen(
        1, R"(, "m_sceneType": "TutorialBattle", "_battleMode": "Tutorial", "m_tutorialSpawnModeEnabled": true)",
        R"({ "name": "hero", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "player_team2_1a" }] },
                 { "name": "begin", "components": [{ "type": "DelayedStartBattleTutorialAction", "m_hideAfterTutorialSettings": { "m_action": "@allow_spawn", "m_state": "Hidden" } }] },
                 { "name": "allow_spawn", "components": [{ "type": "EnableMPRespawnTutorialAction", "m_respawnContainer": "@hero", "m_hideAfterTutorialSettings": { "m_action": "@moment", "m_state": "Hidden" } }] },
                 { "name": "moment", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 1 }] },
                 { "name": "spawn", "components": [{ "type": "SpawnPlayerTutorialAction", "m_respawnContainer": "@hero_other", "m_showAfterTutorialSettings": { "m_action": "@allow_spawn", "m_state": "Hidden" } }] },
                 { "name": "hero_other", "components": [{ "type": "TutorialCharacterRespawnContainer", "m_respawnPointName": "player_team2_1b" }] },
                 { "name": "pause", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 9999 }] })");
    Game->Start();
    WaitForTutorial();
    RunUntil([] { return IsPlaying(); }, 30'000, 0.004);
    Step(0.03);
    EXPECT_EQ(UIManager::UIFrontend.Instance()->GetObject().FindInChildren("large")->Get<ZRText>()->Text(), "")
        << "there is no countdown while a lesson pauses the battle";
    RunUntil([] { return bool(MainManager::Instance()->InputController()->Player()); });
    RunFor(12); // until the messages at the start of the battle have disappeared
    // The state is recorded afresh for each step, so something that one step fails to restore is
    // reported for that step and not again for the following ones.
    for (const std::string& step : steps) {
        const Record before = RecordState();
        PlayAndInterrupt(step);
        EXPECT_EQ(DescribeDifference(before, RecordState()), "") << step;
    }
}

}
