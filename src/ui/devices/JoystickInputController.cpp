/*
 * Turns polled axis values into events about sticks, triggers and buttons. In each frame, Tick
 * refreshes which device is in use and whether the player is typing, drops controls that have no
 * users, and lets the others compare their new value with the stored one. Sticks and buttons
 * report a change to their own subscribers first and then to the controller's, while triggers
 * report only through the controller. A control is identified by its list of axis names, so
 * registering the same list again returns the existing control with one more user.
 */
#include "ui/devices/JoystickInputController.h"

#include "base/Describe.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/InputUtils.h"
#include "ui/manager/UIManager.h"

DESCRIBE(JoystickInputController, Base<engine::Component>, m_navigation, m_waitRepeatTime, m_repeatTime,
         m_universalButtons)

static constexpr Vector3i AtRest;

// ---- Sticks, triggers, buttons

Vector3i JoysticAxis::ProcessAxis() const {
    return {InputUtils::GetAxisInt(m_axisX), InputUtils::GetAxisInt(m_axisY), 0};
}

// KeysOf puts the two plus keys at 0 and 1 and the minus keys at 2 and 3. Plus X together with
// minus Y gives {1, -1, 0}, and opposite keys cancel out: 1 - 1 = 0.
Vector3i JoysticKeyboardAxis::ProcessAxis() const {
    const auto isHeld = [this](int32_t axis) { return InputUtils::GetAxisRawInt(Axes()[axis]); };
    return {isHeld(0) - isHeld(2), isHeld(1) - isHeld(3), 0};
}

/// A held direction doesn't change until the stick returns to the centre.
void JoysticAxis::UpdateValue(JoystickInputController& controller) {
    if (controller.IsTyping()) return UpdateBlocked();
    const bool isHeld = m_currentValue != AtRest;
    // With the controller's default times, a held stick repeats after 0.7 seconds and then every
    // 0.3 seconds. Keyboard sticks have a wait time of 0, so their timer never gets above 0 and
    // this branch is skipped.
    if (isHeld && m_timer > 0) {
        m_timer -= engine::Time::RealFrameTime();
        if (m_timer <= 0) {
            Notify(controller);
            m_timer = m_repeatTime;
        }
    }
    const Vector3i value = ProcessAxis();
    // Once {1, 0} is stored, a move to {1, 1} is dropped here; only {0, 0} is accepted.
    if (value == m_currentValue || (isHeld && value != AtRest)) return;
    // Stored before the availability check, so a change that goes unreported now isn't reported
    // later either.
    m_currentValue = value;
    if (!controller.IsAvailableForChanging()) return;
    Notify(controller);
    m_timer = m_waitRepeatTime;
}

// A direction that was already held stays stored, so its release is still noticed after the block.
// A new one is stored silently, and the timer of -1 keeps it from repeating.
void JoysticAxis::UpdateBlocked() {
    if (m_currentValue != AtRest) return;
    m_currentValue = ProcessAxis();
    m_timer = -1;
}

// Subscribers get the axis names even from a keyboard stick, not the names of its four keys. The
// return to the centre arrives as {0, 0, 0}.
void JoysticAxis::Notify(JoystickInputController& controller) const {
    EventJoystickMoved.SafeInvoke(m_axisX, m_axisY, m_currentValue);
    controller.EventJoystickMoved.SafeInvoke(m_axisX, m_axisY, m_currentValue);
}

void JoystickTriggers::UpdateValue(JoystickInputController& controller) {
    const int32_t value = InputUtils::GetAxisInt(Axes()[0]);
    // Only a change of sign counts, so a held trigger doesn't repeat. If the sign flips between
    // two frames, -1 follows 1 without a 0 in between.
    if (std::exchange(m_currentValue, value) == value || !controller.IsAvailableForChanging()) return;
    controller.EventTriggerMoved.SafeInvoke(Axes()[0], {0, 0, value});
}

void JoystickButton::UpdateValue(JoystickInputController& controller) {
    const bool isPressed = InputUtils::GetAxisInt(Name()) > 0;
    if (std::exchange(m_currentValue, isPressed) == isPressed) return;
    // Decided at the press and kept until the next one, so the release of a key that was pressed
    // while typing stays silent even if the typing has ended by then.
    if (isPressed) m_isIgnored = controller.IsTyping();
    if (m_isIgnored) return;
    const auto& navigation = controller.Navigation();
    if ((navigation && navigation->IsBlocked(*this)) || !controller.IsAvailableForChanging()) return;
    (isPressed ? EventButtonDown : EventButtonUp).SafeInvoke(Name());
    (isPressed ? controller.EventButtonDown : controller.EventButtonUp).SafeInvoke(Name());
}

void JoystickButton::UpdateBlocked() {
    // A release isn't stored here. If the button was held before the block, its release is
    // therefore reported by the first UpdateValue afterwards.
    if (!m_currentValue && InputUtils::GetAxisInt(Name()) > 0) m_currentValue = m_isIgnored = true;
}

// ---- Lifecycle

/// Registers the default controls itself, so that they stay when other code deregisters them.
Duskel::Async::Task<> JoystickInputController::InitAsync() {
    m_isJoystickAvailable = CursorController::Instance().IsGamepadPresent();
    m_isKeyboardAvailable = CursorController::Instance().IsKeyboardPresent();
    using Axis = GamepadAxis;
    RegisterJoystick(Axis::PrimaryAxisX, Axis::PrimaryAxisY);
    RegisterJoystick(Axis::SecondaryAxisX, Axis::SecondaryAxisY);
    // Uses the same axis names as the left stick but is a separate control, because it is
    // identified by key names such as "PrimaryAxisXPlus".
    RegisterJoystickKeyboard(Axis::PrimaryAxisX, Axis::PrimaryAxisY);
    RegisterTriggers(Axis::Triggers);
    for (const char* button : {Axis::ButtonA, Axis::ButtonB, Axis::ButtonX, Axis::ButtonY, Axis::ButtonBack,
                               Axis::ButtonStart, Axis::ButtonLB, Axis::ButtonRB, Axis::KeyboardConfirm})
        RegisterButton(button);
    m_isAvailableForChanging = true;
    return {};
}

Duskel::Async::Task<> JoystickInputController::DisposeAsync() {
    m_isAvailableForChanging = false;
    m_joystickControls.Clear();
    return SingletonSceneObjectManual::DisposeAsync();
}

/// Controls that are registered during the update are polled from the next frame on.
void JoystickInputController::Tick() {
    // Must come first, since the controls below depend on the device and typing flags that it
    // sets.
    UpdateAvailable();
    // Deregistering only lowers the counter, and the removal waits until here. A handler can thus
    // deregister a control without shifting the list under the loop below.
    m_joystickControls.RemoveAll([](const auto& control) { return control->m_counter < 1; });
    if (UIManager::IsUIBlock()) {
        for (const auto& control : m_joystickControls) control->UpdateBlocked();
        return;
    }
    const int32_t count = m_joystickControls.Count();
    for (int32_t i = 0; i < std::min(count, m_joystickControls.Count()); ++i) // a handler may dispose the controller
        if (const auto control = m_joystickControls[i]; IsKeyboardJoystickAvailable() || control->m_isUniversal)
            control->UpdateValue(*this);
}

void JoystickInputController::StopRepeating() const {
    for (const auto& control : m_joystickControls) control->StopRepeating();
}

void JoystickInputController::UpdateAvailable() {
    const auto update = [](bool& isAvailable, bool isPresent, const ZRAction<bool>& event) {
        // The flag already has its new value when its event is raised. On a switch from gamepad to
        // keyboard, the joystick event comes first, and both flags are false while its handlers
        // run.
        if (std::exchange(isAvailable, isPresent) != isPresent) event.SafeInvoke(isPresent);
    };
    const CursorController& cursor = CursorController::Instance();
    update(m_isJoystickAvailable, cursor.IsGamepadPresent(), EventJoystickAvailableChanged);
    update(m_isKeyboardAvailable, cursor.IsKeyboardPresent(), EventKeyboardAvailableChanged);
    const bool isFieldFocused = cursor.IsKeyboardGamepadPresent() && cursor.IsSomeControlFocused();
    // The key that ends the typing belongs to it, and mustn't work as a button too.
    const bool wasFieldFocused = std::exchange(m_isFieldFocused, isFieldFocused);
    m_isTyping = (isFieldFocused || wasFieldFocused) && !CursorController::IsGamepadPressed();
}

// ---- Registration

JoysticPrimitive* JoystickInputController::Find(const BXList<std::string>& axes) const {
    const auto found = std::ranges::find(m_joystickControls, axes, &JoysticPrimitive::m_axes);
    return found == m_joystickControls.end() ? nullptr : found->Get();
}

template <class T> base::Ref<T> JoystickInputController::Register(const base::Ref<T>& newControl) {
    // If the names are already registered, the new object is discarded together with its settings,
    // such as the repeat times.
    if (!Find(newControl->Axes())) m_joystickControls.Add(newControl);
    JoysticPrimitive* control = Find(newControl->Axes());
    ++control->m_counter;
    return base::Ref<T>(dynamic_cast<T*>(control));
}

template <class T> base::Ref<T> JoystickInputController::Deregister(const BXList<std::string>& axes) {
    JoysticPrimitive* control = Find(axes);
    // The control stays in the list until the next Tick, so registering it again before then keeps
    // its state.
    if (control) --control->m_counter;
    return base::Ref<T>(dynamic_cast<T*>(control));
}

base::Ref<JoystickButton> JoystickInputController::RegisterButton(const std::string& buttonName) {
    const auto button = base::Make<JoystickButton>(buttonName);
    button->m_isUniversal = m_universalButtons.Contains(buttonName);
    return Register(button);
}
base::Ref<JoystickButton> JoystickInputController::DeregisterButton(const std::string& buttonName) {
    return Deregister<JoystickButton>({buttonName});
}

base::Ref<JoysticAxis> JoystickInputController::RegisterJoystick(const std::string& axisNameX,
                                                                 const std::string& axisNameY) {
    return Register(base::Make<JoysticAxis>(axisNameX, axisNameY, m_waitRepeatTime, m_repeatTime));
}
base::Ref<JoysticAxis> JoystickInputController::DeregisterJoystick(const std::string& axisNameX,
                                                                   const std::string& axisNameY) {
    return Deregister<JoysticAxis>({axisNameX, axisNameY});
}

base::Ref<JoysticKeyboardAxis> JoystickInputController::RegisterJoystickKeyboard(const std::string& axisNameX,
                                                                                 const std::string& axisNameY) {
    return Register(base::Make<JoysticKeyboardAxis>(axisNameX, axisNameY));
}
base::Ref<JoysticKeyboardAxis> JoystickInputController::DeregisterJoystickKeyboard(const std::string& axisNameX,
                                                                                   const std::string& axisNameY) {
    return Deregister<JoysticKeyboardAxis>(JoysticKeyboardAxis::KeysOf(axisNameX, axisNameY));
}

base::Ref<JoystickTriggers> JoystickInputController::RegisterTriggers(const std::string& triggersAxis) {
    return Register(base::Make<JoystickTriggers>(triggersAxis));
}
base::Ref<JoystickTriggers> JoystickInputController::DeregisterTrigger(const std::string& triggersAxis) {
    return Deregister<JoystickTriggers>({triggersAxis});
}
