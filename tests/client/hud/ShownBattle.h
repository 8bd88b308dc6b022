#pragma once

#include "client/battle/WholeBattle.h"
#include "client/hud/frontend/UIFrontend.h"
#include "client/hud/joystick/JoystickPanel.h"
#include "client/input/InputController.h"
#include "engine/input/Input.h"
#include "game/battle/session/BattleController.h"
#include "ui/manager/UIManager.h"

/// The complete program in a battle, with its screens.
struct ShownBattle : WholeBattle {
    using WholeBattle::WholeBattle;
    static constexpr double LoadingTimeout = 120; // the maximum time for loading a battle or a screen, in seconds

    static UIFrontend& Frontend() { return *UIManager::UIFrontend.As<UIFrontend>(); }
    template <class P> static P* FindPanel() { return dynamic_cast<P*>(Frontend().CurrentPanel().Get()); }
    void RunFrames(int count) {
        while (count-- > 0) Step();
    }
    /// Presses the widget with a finger and releases it.
    void Tap(const engine::SceneObject& object) {
        engine::Input& devices = engine::Input::Current();
        const Vector3f position = UIManager::Instance().UICamera()->WorldToScreen(object.Position());
        devices.Report(engine::FingerDown{1, {position.X, position.Y}});
        RunFrames(2);
        devices.Report(engine::FingerUp{1});
        RunFrames(3);
    }
    /// Waits until the player has a hero, and stops the bot that plays for them.
    InputController& TakeControl() {
        WaitUntilLoaded();
        InputController& input = *MainManager::Instance()->InputController();
        EXPECT_TRUE(RunUntil(LoadingTimeout, [&] {
            return FindPanel<JoystickPanel>() && IsShow(FindPanel<JoystickPanel>()->State()) &&
                   IsBattleInState(BattleSessionState::Battle) && input.Player();
        }));
        SetBotPlaying(false);
        return input;
    }
};
