/*
 * Runs a screen from the game's content on top of a training battle, so that tests can read its
 * widgets while the battle goes on. The constructor loads the screen, waits for the managers and
 * then shows it; after that, tests advance battle, application and screen together through Frame
 * or the methods built on it.
 */
#pragma once

#include "app/effects/EffectManager.h"
#include "app/profile/Profile.h"
#include "app/sound/SoundManager.h"
#include "client/battle/TrainingBattle.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "game/characters/CharacterManager.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/JoystickInputController.h"
#include "ui/panels/Panel.h"

/// A battle with one of its screens, built from the game's content.
template <class P> struct BattleScreen : TrainingBattleTest {
    explicit BattleScreen(const char* path)
        : Screen(*engine::Instantiate(*engine::Resources::Load<engine::SceneObject>(path)).Get<P>()) {
        (void)JoystickInputController::CreateInstanceAsync();
        (void)CursorController::CreateInstanceAsync();
        (void)SoundManager::CreateInstanceAsync();
        (void)EffectManager::CreateInstanceAsync();
        // Creating the managers is asynchronous, and the screen is initialised only once all four
        // are ready.
        Program.StepUntil([] {
            return SoundManager::Inited() && CursorController::Inited() && JoystickInputController::Inited() &&
                   EffectManager::Inited();
        });
        // The screen has to see the battle's own player as the local one, so this precedes Init.
        Profile::Instance().AuthenticationSettings.PlayerID = Battle->AccountID();
        Screen.Init(engine::Handle<engine::Camera>());
        Screen.Show();
        Screen.ShowFinish();
    }
    ~BattleScreen() override {
        // The screen goes first, while the managers still exist. They follow in the reverse order
        // of their creation.
        Screen.DeInit();
        (void)EffectManager::DisposeInstanceAsync();
        (void)SoundManager::DisposeInstanceAsync();
        (void)CursorController::DisposeInstanceAsync();
        (void)JoystickInputController::DisposeInstanceAsync();
    }

    void Frame() {
        Tick();
        Program.Application->Step(Step);
        Screen.Tick();
    }
    template <class Until> bool RunFramesUntil(float seconds, Until condition) {
        // The condition is tested before the first frame, so no frame runs if it already holds.
        for (const float end = Now + seconds; Now < end && !condition();) Frame();
        return condition();
    }
    void RunFor(float seconds) {
        RunFramesUntil(seconds, [] { return false; });
    }
    // The path must lead to an existing object that has this component, as both results are
    // dereferenced.
    template <class T> T& GetWidget(const char* path) { return *Screen.GetObject().Find(path)->template Get<T>(); }

    /// Waits until a bot of this team has a character, and returns that character.
    CharacterHuman& FindBot(TeamType team) {
        CharacterHuman* found = nullptr;
        EXPECT_TRUE(RunFramesUntil(30, [&] {
            // The search doesn't stop at the first match, so the last matching bot is returned.
            for (const auto& human : Battle->BattleController->CharacterManager->Humans())
                if (human->IsBotAccountCharacter() && human->TeamUID() == team) found = human.Get();
            return found;
        }));
        return *found;
    }

    P& Screen;
};
