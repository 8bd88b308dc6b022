#pragma once

#include "base/Enum.h"

namespace engine {

/// Keys by position, named as on an English keyboard. The values are USB key codes.
ENUM(Key, int32_t, None = 0, A = 4, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, Digit1,
     Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Digit0, Return, Escape, Backspace, Tab, Space,
     Minus, Equals, LeftBracket, RightBracket, Backslash, Semicolon = 51, Apostrophe, BackQuote, Comma, Period, Slash,
     CapsLock, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, PrintScreen, ScrollLock, Pause, Insert, Home, PageUp,
     Delete, End, PageDown, Right, Left, Down, Up, NumLock, KeypadDivide, KeypadMultiply, KeypadMinus, KeypadPlus,
     KeypadEnter, Keypad1, Keypad2, Keypad3, Keypad4, Keypad5, Keypad6, Keypad7, Keypad8, Keypad9, Keypad0,
     KeypadPeriod, LeftControl = 224, LeftShift, LeftAlt, LeftSystem, RightControl, RightShift, RightAlt, RightSystem)

ENUM(MouseButton, int32_t, Left, Right, Middle)

/// The axes of the sticks go from -1 to 1, where 1 is right or up. Each trigger goes from 0 to 1; `Triggers` is the
/// right one minus the left one. Buttons are 0 or 1. `LeftStick` and `RightStick` are buttons too, and `Up`,
/// `Down`, `Left` and `Right` are those of the directional pad.
ENUM(PadPart, int32_t, None, LeftStickX, LeftStickY, RightStickX, RightStickY, Triggers, LeftTrigger, RightTrigger, A,
     B, X, Y, Back, Start, LeftShoulder, RightShoulder, Up, Down, Left, Right, LeftStick, RightStick)
constexpr size_t PadPartCount = size_t(PadPart::RightStick) + 1;

}
