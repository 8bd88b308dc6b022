#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "core/utils/ITickable.h"
#include "ui/devices/NavigationReference.h"

class JoystickInputController;

/// A button, a stick or the triggers of a gamepad. It is polled as long as somebody counts as its user.
class JoysticPrimitive : public base::Object {
public:
    /// The axes that it reads tell it apart.
    const BXList<std::string>& Axes() const noexcept { return m_axes; }

protected:
    explicit JoysticPrimitive(BXList<std::string> axes) : m_axes(std::move(axes)) {}
    virtual void UpdateValue(JoystickInputController& controller) = 0;
    virtual void StopRepeating() {}
    /// In place of UpdateValue while input is blocked: what begins meanwhile is never told.
    virtual void UpdateBlocked() {}

private:
    friend JoystickInputController;
    const BXList<std::string> m_axes;
    int32_t m_counter = 0;      // of its users
    bool m_isUniversal = false; // polled whatever the player has in his hands
};

/// A stick. It tells when it leaves its rest and when it comes back to it, and again and again as long as it is held.
class JoysticAxis : public JoysticPrimitive {
public:
    JoysticAxis(std::string axisX, std::string axisY, float waitRepeatTime, float repeatTime)
        : JoysticAxis({axisX, axisY}, axisX, axisY, waitRepeatTime, repeatTime) {}

    ActionNative<std::string, std::string, Vector3i> EventJoystickMoved; ///< the names of its axes, and where to

protected:
    JoysticAxis(BXList<std::string> axes, std::string axisX, std::string axisY, float waitRepeatTime, float repeatTime)
        : JoysticPrimitive(std::move(axes)), m_axisX(std::move(axisX)), m_axisY(std::move(axisY)),
          m_waitRepeatTime(waitRepeatTime), m_repeatTime(repeatTime) {}
    virtual Vector3i ProcessAxis() const;

private:
    void UpdateValue(JoystickInputController& controller) override;
    void StopRepeating() override { m_timer = -1; }
    void UpdateBlocked() override;
    void Tell(JoystickInputController& controller) const;

    const std::string m_axisX, m_axisY;
    const float m_waitRepeatTime, m_repeatTime; // seconds to the first repeat, and between the others
    float m_timer = -1;
    Vector3i m_currentValue;
};

/// Four keys that stand for a stick. They don't repeat.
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

/// Both triggers, which are one axis.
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

    ActionNative<std::string> EventButtonDown, EventButtonUp; ///< with its name

    const std::string& Name() const { return Axes()[0]; }

private:
    void UpdateValue(JoystickInputController& controller) override;
    void UpdateBlocked() override;

    bool m_currentValue = false; // pressed
    bool m_isIgnored = false;    // this press and its release
};

/// Polls buttons and sticks, which content/input.json puts on gamepads, keys and the mouse, and tells what changes.
/// Whoever needs one that isn't among the usual ones registers it, and takes that back when he has done.
class JoystickInputController final : public BX::Core::Engine::SingletonSceneObjectManual<JoystickInputController>,
                                      public BX::Core::ITickable {
public:
    ZRAction<std::string> EventButtonDown, EventButtonUp;
    ZRAction<std::string, std::string, Vector3i> EventJoystickMoved; ///< axes x and y, and their signs
    ZRAction<std::string, Vector3i> EventTriggerMoved;               ///< the sign of the axis as z
    ZRAction<bool> EventJoystickAvailableChanged, EventKeyboardAvailableChanged;

    /// Whether anything but repeats is told.
    bool IsAvailableForChanging() const noexcept { return m_isAvailableForChanging; }
    /// What the player used last.
    bool IsJoystickAvailable() const noexcept { return m_isJoystickAvailable; }
    bool IsKeyboardAvailable() const noexcept { return m_isKeyboardAvailable; }
    bool IsKeyboardJoystickAvailable() const noexcept { return m_isJoystickAvailable || m_isKeyboardAvailable; }
    /// What the keyboard does now is written into something.
    bool IsWritten() const noexcept { return m_isWritten; }
    /// None where nothing is ever blocked.
    const base::Ref<ZR_Client::UI::NavigationReference>& Navigation() const noexcept { return m_navigation; }

    /// Sticks that are held are told no more until they are let go: the player has something else before him now.
    void StopRepeating() const;

    // Each counts one user more, or one less. None when the name belongs to something else, or to nothing.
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
    template <class T> base::Ref<T> Register(const base::Ref<T>& wanted);
    template <class T> base::Ref<T> Deregister(const BXList<std::string>& axes);
    JoysticPrimitive* Find(const BXList<std::string>& axes) const;

    base::Ref<ZR_Client::UI::NavigationReference> m_navigation;
    float m_waitRepeatTime = 0.7f, m_repeatTime = 0.3f; // seconds to the first repeat, and between the others
    BXList<std::string> m_universalButtons;             // polled whatever the player has in his hands

    BXList<base::Ref<JoysticPrimitive>> m_joystickControls;
    bool m_isAvailableForChanging = false;
    bool m_isJoystickAvailable = false, m_isKeyboardAvailable = false;
    bool m_wasWriting = false, m_isWritten = false;
};
