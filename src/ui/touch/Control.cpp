/*
 * Turns touch actions into events and messages, with flags that filter repeats. A normal press
 * goes through Down, Up and Release: Up raises the click but leaves m_pressed set, so that Release
 * can still report the end.
 */
#include "ui/touch/Control.h"

#include "base/Describe.h"
#include "ui/touch/Locks.h"
#include "ui/touch/Presses.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(Control, Base<engine::Component>, Interactable, m_messageDown, m_messageClick, m_messageRelease,
         _releaseOnHoverOut, _pressOnHoverIn, _releaseOnDistance, _releaseDistance)

void ControlTouch::Clear() {
    FingerId = NoFinger;
    ScreenPosition = WorldPosition = {};
    AllControls.Clear();
    CapturedControl = CurrentControl = HoverControl = FocusedControl = nullptr;
}

bool Control::ShouldBeReleased(Vector2f position) const {
    // With a distance of 50, a press at (100, 100) ends at (130, 140), because hypot(30, 40) is
    // exactly 50.
    return _releaseOnDistance &&
           std::hypot(position.X - _clickPosition.X, position.Y - _clickPosition.Y) >= _releaseDistance;
}

/// The code for keys and gamepads calls this directly, so disabled controls have to be ignored here.
void Control::Down() {
    // The exchange comes last, so a refused press doesn't mark the control as pressed.
    if (!IsOn() || !IsTouchable(GetObject()) || std::exchange(m_pressed, true)) return;
    Presses::EventDown.SafeInvoke(*this);
    EventDown.SafeInvoke();
    SendMessageDown();
}

void Control::Down(Vector2f position) {
    // Repeated calls during a press keep the first position, from which ShouldBeReleased measures.
    if (!m_pressed) _clickPosition = position;
    Down();
}

void Control::DownOnHoverIn() {
    Down();
    EventDownOnHoverIn.SafeInvoke();
}

void Control::Up() {
    if (!m_pressed) return;
    EventClick.SafeInvoke();
    SendMessageClick();
}

void Control::Release() {
    if (std::exchange(m_pressed, false)) {
        EventRelease.SafeInvoke();
        SendMessageRelease();
    }
    // This is raised even if the control wasn't pressed.
    EventPostRelease.SafeInvoke();
}

void Control::HoverIn() {
    if (!std::exchange(m_hover, true)) EventHoverIn.SafeInvoke();
}

void Control::HoverOut() {
    if (std::exchange(m_hover, false)) EventHoverOut.SafeInvoke();
}

void Control::FocusGain() {
    m_focused = true;
    EventFocusGain.SafeInvoke();
}

void Control::FocusLost() {
    if (std::exchange(m_focused, false)) EventFocusLost.SafeInvoke();
}

}
