#pragma once

#include "engine/input/KeysAndButtons.h"

#include <bitset>

namespace engine {

/// The state of keys, mouse buttons or gamepad buttons, and how it has changed in this frame.
template <class Button, size_t Count> class Buttons {
public:
    bool IsHeld(Button button) const { return m_heldButtons.test(size_t(button)); }
    bool WentDown(Button button) const { return m_pressedButtons.test(size_t(button)); }
    bool WentUp(Button button) const { return m_releasedButtons.test(size_t(button)); }
    bool AnyWentDown() const { return m_pressedButtons.any(); }

    void BeginFrame() {
        m_pressedButtons.reset();
        m_releasedButtons.reset();
    }
    void Set(Button button, bool isDown) {
        if (IsHeld(button) == isDown) return;
        m_heldButtons.set(size_t(button), isDown);
        (isDown ? m_pressedButtons : m_releasedButtons).set(size_t(button));
    }
    /// True for a second change in the same frame, which code that checks once per frame would miss.
    bool IsTooSoon(Button button, bool isDown) const { return isDown ? WentUp(button) : WentDown(button); }

private:
    std::bitset<Count> m_heldButtons, m_pressedButtons, m_releasedButtons;
};

using KeyButtons = Buttons<Key, 256>;
using MouseButtons = Buttons<MouseButton, 3>;
using PadButtons = Buttons<PadPart, PadPartCount>;

}
