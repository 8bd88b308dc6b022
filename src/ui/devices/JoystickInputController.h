#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "core/utils/ITickable.h"
#include "ui/devices/NavigationReference.h"

class JoystickInputController;

/// A button, a stick or the triggers of a gamepad. It is polled as long as it has users.
class JoysticPrimitive : public base::Object {
public:
    /// The names that identify the control.
    const BXList<std::string>& Axes() const noexcept { return m_axes; }

protected:
    explicit JoysticPrimitive(BXList<std::string> axes) : m_axes(std::move(axes)) {}
    virtual void UpdateValue(JoystickInputController& controller) = 0;
    virtual void StopRepeating() {}
    /// Called instead of UpdateValue while input is blocked. Sticks and buttons never report presses that start during
    /// that time. The triggers report them afterwards, if they are still held.
    virtual void UpdateBlocked() {}

private:
    friend JoystickInputController;
    const BXList<std::string> m_axes;
    int32_t m_counter = 0;      // the number of users
    bool m_isUniversal = false; // polled regardless of the current device
};

/// A stick. Reports when it leaves the centre and when it returns, and repeatedly while it is held.
class JoysticAxis : public JoysticPrimitive {
public:
    JoysticAxis(std::string axisX, std::string axisY, float waitRepeatTime, float repeatTime)
        : JoysticAxis({axisX, axisY}, axisX, axisY, waitRepeatTime, repeatTime) {}

    ActionNative<std::string, std::string, Vector3i> EventJoystickMoved; ///< the names of the axes, the direction

protected:
    JoysticAxis(BXList<std::string> axes, std::string axisX, std::string axisY, float waitRepeatTime, float repeatTime)
        : JoysticPrimitive(std::move(axes)), m_axisX(std::move(axisX)), m_axisY(std::move(axisY)),
          m_waitRepeatTime(waitRepeatTime), m_repeatTime(repeatTime) {}
    virtual Vector3i ProcessAxis() const;

private:
    void UpdateValue(JoystickInputController& controller) override;
    void StopRepeating() override { m_timer = -1; }
    void UpdateBlocked() override;
    void Notify(JoystickInputController& controller) const;

    const std::string m_axisX, m_axisY;
    const float m_waitRepeatTime, m_repeatTime; // seconds before the first repeat, and between the others
    float m_timer = -1;
    Vector3i m_currentValue;
};

/// Four keys that act as a stick. They don't repeat.
class JoysticKeyboardAxis final : public JoysticAxis {
public:
    JoysticKeyboardAxis(const std::string& axisX, const std::string& axisY)
        : JoysticAxis(KeysOf(axisX, axisY), axisX, axisY, 0, 0) {}
    static BXList<std::string> KeysOf(const std::string& axisX, const std::string& axisY) {
        return {axisX + "Plus", axisY + "Plus", axisX + "Minus", axisY + "Minus"};
    }

private:
    Vector3i ProcessAxis() const override;
};

/// Both triggers, which share one axis.
class JoystickTriggers final : public JoysticPrimitive {
public:
    explicit JoystickTriggers(std::string axis) : JoysticPrimitive({std::move(axis)}) {}

private:
    void UpdateValue(JoystickInputController& controller) override;

    int32_t m_currentValue = 0;
};

class JoystickButton final : public JoysticPrimitive {
public:
    explicit JoystickButton(std::string name) : JoysticPrimitive({std::move(name)}) {}

    ActionNative<std::string> EventButtonDown, EventButtonUp; ///< with the name of the button

    const std::string& Name() const { return Axes()[0]; }

private:
    void UpdateValue(JoystickInputController& controller) override;
    void UpdateBlocked() override;

    bool m_currentValue = false; // pressed
    bool m_isIgnored = false;    // this press, including its release
};

/// Polls buttons and sticks and reports changes. The file content/input.json maps them to gamepads, keys and the mouse.
/// Code that needs additional controls registers them, and deregisters them afterwards.
class JoystickInputController final : public BX::Core::Engine::SingletonSceneObjectManual<JoystickInputController>,
                                      public BX::Core::ITickable {
public:
    ZRAction<std::string> EventButtonDown, EventButtonUp;
    ZRAction<std::string, std::string, Vector3i> EventJoystickMoved; ///< X axis, Y axis and their signs
    ZRAction<std::string, Vector3i> EventTriggerMoved;               ///< the sign of the axis is in Z
    ZRAction<bool> EventJoystickAvailableChanged, EventKeyboardAvailableChanged;

    /// False before the controller is initialised and after it has been disposed.
    bool IsAvailableForChanging() const noexcept { return m_isAvailableForChanging; }
    /// True if the player last used this device.
    bool IsJoystickAvailable() const noexcept { return m_isJoystickAvailable; }
    bool IsKeyboardAvailable() const noexcept { return m_isKeyboardAvailable; }
    bool IsKeyboardJoystickAvailable() const noexcept { return m_isJoystickAvailable || m_isKeyboardAvailable; }
    /// True if the keyboard is used for typing.
    bool IsTyping() const noexcept { return m_isTyping; }
    /// The buttons that are currently blocked. May be null.
    const base::Ref<ZR_Client::UI::NavigationReference>& Navigation() const noexcept { return m_navigation; }

    /// Stops reporting sticks until they are released, because the screen has changed.
    void StopRepeating() const;

    // These add or remove a user of a control, and return the control. Registering creates it if necessary;
    // deregistering returns null if it doesn't exist. Both return null if the name belongs to another type of control.
    base::Ref<JoystickButton> RegisterButton(const std::string& buttonName);
    base::Ref<JoystickButton> DeregisterButton(const std::string& buttonName);
    base::Ref<JoysticAxis> RegisterJoystick(const std::string& axisNameX, const std::string& axisNameY);
    base::Ref<JoysticAxis> DeregisterJoystick(const std::string& axisNameX, const std::string& axisNameY);
    base::Ref<JoysticKeyboardAxis> RegisterJoystickKeyboard(const std::string& axisNameX, const std::string& axisNameY);
    base::Ref<JoysticKeyboardAxis> DeregisterJoystickKeyboard(const std::string& axisNameX,
                                                              const std::string& axisNameY);
    base::Ref<JoystickTriggers> RegisterTriggers(const std::string& triggersAxis);
    base::Ref<JoystickTriggers> DeregisterTrigger(const std::string& triggersAxis);
    RECORD(JoystickInputController)

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;
    void Tick() override;
    void UpdateAvailable();
    template <class T> base::Ref<T> Register(const base::Ref<T>& newControl);
    template <class T> base::Ref<T> Deregister(const BXList<std::string>& axes);
    JoysticPrimitive* Find(const BXList<std::string>& axes) const;

    base::Ref<ZR_Client::UI::NavigationReference> m_navigation;
    float m_waitRepeatTime = 0.7f, m_repeatTime = 0.3f; // seconds before the first repeat, and between the others
    BXList<std::string> m_universalButtons;             // polled regardless of the current device

    BXList<base::Ref<JoysticPrimitive>> m_joystickControls;
    bool m_isAvailableForChanging = false;
    bool m_isJoystickAvailable = false, m_isKeyboardAvailable = false;
    bool m_isFieldFocused = false, m_isTyping = false;
};
