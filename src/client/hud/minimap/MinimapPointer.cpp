/*
 * Lets a gamepad's stick move an icon over the large map and hands the chosen place to a callback.
 * Show stores the callback and puts the icon at its parent's origin, Tick moves it within bounds
 * given in the minimap camera's viewport, and OnButtonUp hides the pointer before it reports a
 * position or a cancellation. m_isShown guards all of these steps.
 */
#include "client/hud/minimap/MinimapPointer.h"

#include "base/Describe.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/routine/Time.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/JoystickInputController.h"
#include "ui/manager/UIManager.h"

DESCRIBE(MinimapPointer, Base<engine::Component>, m_pointerIcon, m_sensitivity, m_boundsMin, m_boundsMax)

static const engine::Camera& PointerCamera() { return *UIManager::Instance().MinimapCamera(); }

void MinimapPointer::Show(Apply apply) {
    // A second call while the pointer is shown does nothing, so the first callback stays and the
    // new one is dropped.
    if (std::exchange(m_isShown, true)) return;
    m_applyCallback = std::move(apply);
    m_pointerIcon->SetLocalPosition({});
    EventShow.SafeInvoke(*this);
}

void MinimapPointer::Hide() {
    if (!std::exchange(m_isShown, false)) return;
    m_applyCallback = nullptr;
    m_pointerIcon->SetActive(false);
    EventHide.SafeInvoke(*this);
}

void MinimapPointer::HandleInputCollection(IInputContainer& container, bool isAdded) {
    isAdded ? container.OnInputableRegistered(*this, *this) : container.OnInputableDeregistered(*this, *this);
}

void MinimapPointer::StartReaction(JoystickInputController& controller) {
    for (const char* button : {GamepadAxis::ButtonA, GamepadAxis::ButtonB}) controller.RegisterButton(button);
}
void MinimapPointer::StopReaction(JoystickInputController& controller) {
    for (const char* button : {GamepadAxis::ButtonA, GamepadAxis::ButtonB}) controller.DeregisterButton(button);
}

void MinimapPointer::Tick() {
    const bool isUsed = m_isShown && CursorController::Instance().IsGamepadPresent();
    // Visibility is decided here rather than in Show, so the icon follows a gamepad that is
    // connected or removed meanwhile.
    m_pointerIcon->SetActive(isUsed);
    if (!isUsed) return;
    const engine::Input& input = engine::Input::Current();
    const float x = input.Axis(GamepadAxis::PrimaryAxisX), y = input.Axis(GamepadAxis::PrimaryAxisY);
    constexpr float DeadZone = 0.01f;
    if (std::abs(x) < DeadZone && std::abs(y) < DeadZone) return;
    const Vector3f previousPosition = m_pointerIcon->LocalPosition();
    const float seconds = engine::Time::RealFrameTime();
    m_pointerIcon->SetLocalPosition(previousPosition + Vector3f(x * m_sensitivity.X, y * m_sensitivity.Y, 0) * seconds);
    const Vector3f viewportPosition = PointerCamera().WorldToViewport(m_pointerIcon->Position());
    const bool isInside = m_boundsMin.X <= viewportPosition.X && viewportPosition.X <= m_boundsMax.X &&
                          m_boundsMin.Y <= viewportPosition.Y && viewportPosition.Y <= m_boundsMax.Y;
    // The step is tried first, because the check needs the icon's world position. It is undone as
    // a whole, so a diagonal move into an edge stops instead of sliding along it.
    if (!isInside) m_pointerIcon->SetLocalPosition(previousPosition);
}

/// The pointer is hidden before the callback, which may show it again.
void MinimapPointer::OnButtonUp(const std::string& buttonName) {
    if (!m_isShown || (buttonName != GamepadAxis::ButtonA && buttonName != GamepadAxis::ButtonB)) return;
    const Vector3f position = buttonName == GamepadAxis::ButtonA
                                  ? PointerCamera().WorldToScreen(m_pointerIcon->Position())
                                  : Vector3f::forward; // cancelled
    // Copied because Hide clears m_applyCallback.
    const Apply apply = m_applyCallback;
    Hide();
    if (apply) apply(position);
}
