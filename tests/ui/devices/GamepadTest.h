#pragma once

#include "app/AsyncHeadless.h"
#include "engine/input/Input.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/JoystickInputController.h"

/// A player who uses a gamepad.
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

    static JoystickInputController& GetPad() { return JoystickInputController::Instance(); }
    /// Switches to the gamepad, or back to touch input. Like the next two functions, returns the recorded events.
    std::vector<std::string> UseGamepad(bool isUsed) {
        CursorController::Instance().ForcedInputType =
            isUsed ? CursorController::InputType::Gamepad : CursorController::InputType::Touch;
        return Step();
    }
    std::vector<std::string> MovePad(engine::PadPart part, float value) {
        engine::Input::Current().Report(engine::PadChange{part, value});
        return Step();
    }
    /// Runs frames for this time, but at least one.
    std::vector<std::string> Step(float seconds = 0) {
        while ((seconds -= 0.02f) > 0.001f) App->Step(0.02);
        App->Step(0.02);
        return engine::CallLog::PopLines();
    }
};
