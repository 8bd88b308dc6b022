#pragma once

#include "core/math/SmallVectors.h"
#include "engine/input/KeysAndButtons.h"

#include <string>
#include <variant>

namespace engine {

// What devices report. Places are pixels of the screen, from its lower left corner.

struct KeyChange {
    engine::Key Key;
    bool IsDown;
};
/// Backspace is "\b" and the return key "\n", also here. Shortcuts are the control characters of their letters.
struct TypedText {
    static constexpr char SelectAll = 'A' - '@', Copy = 'C' - '@', Paste = 'V' - '@', Cut = 'X' - '@';
    std::string Text; // UTF-8
};
struct MouseMove {
    Vector2f Position;
    Vector2f By; // known also while the cursor is locked
};
struct MouseClick {
    MouseButton Button;
    bool IsDown;
};
struct WheelTurn {
    float Steps; // away from the user
};
struct FingerDown {
    int64_t Finger; // the device's own number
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
    BXList<std::string> Names; // of all that are connected
};

using InputEvent = std::variant<KeyChange, TypedText, MouseMove, MouseClick, WheelTurn, FingerDown, FingerMove,
                                FingerUp, PadChange, PadsChange>;

}
