#pragma once

#include "app/AsyncHeadless.h"
#include "engine/input/Input.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/JoystickInputController.h"

/// The player has a gamepad in his hands.
struct GamepadTest : AsyncHeadless {
    GamepadTest() {
        Await(CursorController::CreateInstanceAsync());
        Await(JoystickInputController::CreateInstanceAsync());
        UseGamepad(true);
    }
    ~GamepadTest() override {
        Await(JoystickInputController::DisposeInstanceAsync());
        Await(CursorController::DisposeInstanceAsync());
    }

    static JoystickInputController& Pad() { return JoystickInputController::Instance(); }
    /// Or fingers, in place of it. Answers what the diary tells, as the next two do.
    std::vector<std::string> UseGamepad(bool isUsed) {
        CursorController::Instance().ForcedInputType =
            isUsed ? CursorController::InputType::Gamepad : CursorController::InputType::Touch;
        return Step();
    }
    std::vector<std::string> Move(engine::PadPart part, float value) {
        engine::Input::Current().Report(engine::PadChange{part, value});
        return Step();
    }
    std::vector<std::string> Step(float seconds = 0) {
        while ((seconds -= 0.02f) > 0.001f) App->Step(0.02);
        App->Step(0.02);
        return engine::Diary::Take();
    }
};
