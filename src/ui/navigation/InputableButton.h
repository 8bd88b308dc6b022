#pragma once

#include "ui/navigation/Navigable.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// A widget that listens to gamepads and keys while its panel receives input.
class InputableElement : public UIBehaviourBase, public IInputableGamepadItem {
public:
    virtual bool IsCanReact() const { return GetObject().IsActiveInHierarchy(); }
    RECORD(InputableElement)
};

/// Presses the widget's control with a gamepad button. That button must be registered elsewhere.
class InputableItem : public InputableElement,
                      public IInputableGamepadButtonDownListener,
                      public IInputableGamepadButtonUpListener {
public:
    const std::string& ButtonName() const noexcept { return m_buttonName; }
    void OnButtonDown(const std::string& buttonName) override;
    void OnButtonUp(const std::string& buttonName) override;
    RECORD(InputableItem)

private:
    std::string m_buttonName;
};

/// An InputableItem that also registers its button.
class InputableButton : public InputableItem, public IInputableGamepadReactionListener {
public:
    bool IsCanReact() const override { return InputableItem::IsCanReact() && IsOn(); }
    void StartReaction(JoystickInputController& controller) override;
    void StopReaction(JoystickInputController& controller) override;
    RECORD(InputableButton)

protected:
    /// True if the button is also registered while the panel doesn't receive input.
    virtual bool StartReactionOnEnable() const { return false; }
    void OnEnabled() override;
    void OnDisabled() override;
};

}

using ZR_Client::UI::Common::InputableButton;
