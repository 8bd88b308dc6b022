#pragma once

#include "core/math/SmallVectors.h"
#include "engine/input/KeysAndButtons.h"

#include <string>
#include <variant>

namespace engine {

// The events that devices report. Positions are in pixels from the lower left corner of the screen.

struct KeyChange {
    engine::Key Key;
    bool IsDown;
};
/// Editing keys and shortcuts are reported as control characters: backspace as "\b", the return key as "\n", and the
/// others as the constants below.
struct TypedText {
    static constexpr char SelectAll = 'A' - '@', Copy = 'C' - '@', Paste = 'V' - '@', Cut = 'X' - '@';
    static constexpr char Left = 'B' - '@', Right = 'F' - '@', Delete = 'D' - '@';
    std::string Text; // UTF-8
};
struct MouseMove {
    Vector2f Position;
    Vector2f By; // also valid while the cursor is locked
};
struct MouseClick {
    MouseButton Button;
    bool IsDown;
};
struct WheelTurn {
    float Steps; // positive away from the user
};
struct FingerDown {
    int64_t Finger; // the finger's ID on the device
    Vector2f Position;
};
struct FingerMove {
    int64_t Finger;
    Vector2f Position;
};
struct FingerUp {
    int64_t Finger;
    bool IsCancelled = false;
};
struct PadChange {
    PadPart Part;
    float Value;
};
struct PadsChange {
    BXList<std::string> Names; // of all connected gamepads
};

using InputEvent = std::variant<KeyChange, TypedText, MouseMove, MouseClick, WheelTurn, FingerDown, FingerMove,
                                FingerUp, PadChange, PadsChange>;

}
