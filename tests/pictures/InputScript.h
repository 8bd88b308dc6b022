#pragma once

#include "engine/device/Screen.h"
#include "engine/input/Input.h"

/// Simulates input that is described in words:
///
///     W +W -W                              presses a key, holds it down, releases it
///     mouse:Left +mouse:Left -mouse:Left   the same for a mouse button
///     mouse:640,360                        moves the mouse to this pixel, counted from the upper left corner
///     wheel:1                              turns the wheel away from the player
///     pad:A +pad:A -pad:A                  presses a gamepad button, holds it down, releases it
///     pad:LeftStickX=-0.5                  moves a stick, which stays there until the next change
///     +finger:640,360 finger:640,300 -finger:640,300   moves a finger; finger2 is another one
class InputScript {
public:
    static bool IsInput(const std::string& move) {
        const std::string_view what = WithoutSign(move);
        // Numbers are times, but TryParseEnum would accept them as keys.
        return (std::isupper(what[0]) && base::TryParseEnum<engine::Key>(what)) || what.starts_with("mouse:") ||
               what.starts_with("pad:") || what.starts_with("finger") || what.starts_with("wheel:");
    }
    /// Splits a press into pressing and releasing.
    static std::vector<std::string> SplitPress(const std::string& move) {
        const bool isSingleStep = move[0] == '+' || move[0] == '-' || move.find_first_of(",=") != std::string::npos ||
                                  move.starts_with("wheel:");
        return isSingleStep ? std::vector{move} : std::vector{"+" + move, "-" + move};
    }
    static void Perform(const std::string& move) {
        const bool isDown = move[0] != '-';
        const std::string what(WithoutSign(move));
        const size_t colon = what.find(':');
        const std::string value = what.substr(colon + 1);
        if (colon == std::string::npos)
            Report(engine::KeyChange{base::ParseEnum<engine::Key>(what), isDown});
        else if (what.starts_with("pad:"))
            MovePad(value, isDown ? 1 : 0);
        else if (what.starts_with("wheel:"))
            Report(engine::WheelTurn{std::stof(value)});
        else if (what.starts_with("finger"))
            MoveFinger(what[6] == ':' ? 1 : what[6] - '0', ParsePoint(value), move[0]);
        else if (value.find(',') == std::string::npos)
            Report(engine::MouseClick{base::ParseEnum<engine::MouseButton>(value), isDown});
        else
            MoveMouse(ParsePoint(value));
    }

private:
    static void Report(engine::InputEvent event) { engine::Input::Current().Report(std::move(event)); }
    static std::string_view WithoutSign(std::string_view move) {
        return move.substr(move[0] == '+' || move[0] == '-' ? 1 : 0);
    }
    static Vector2f ParsePoint(const std::string& text) {
        const float x = std::stof(text), y = std::stof(text.substr(text.find(',') + 1));
        return {x, float(engine::Screen::Current().Size().Y) - y};
    }
    static void MovePad(const std::string& part, float value) {
        const size_t equals = part.find('=');
        if (engine::Input::Current().Pads().empty()) Report(engine::PadsChange{{"Gamepad"}});
        Report(engine::PadChange{base::ParseEnum<engine::PadPart>(part.substr(0, equals)),
                                 equals == std::string::npos ? value : std::stof(part.substr(equals + 1))});
    }
    static void MoveFinger(int64_t finger, Vector2f position, char sign) {
        if (sign == '+')
            Report(engine::FingerDown{finger, position});
        else
            Report(engine::FingerMove{finger, position});
        if (sign == '-') Report(engine::FingerUp{finger});
    }
    static void MoveMouse(Vector2f position) {
        const Vector2f from = engine::Input::Current().MousePosition();
        Report(engine::MouseMove{position, {position.X - from.X, position.Y - from.Y}});
    }
};
