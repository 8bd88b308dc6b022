#pragma once

#include "ui/navigation/Navigable.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// A widget that listens to gamepads and keys as long as its panel has the input.
class InputableElement : public UIBehaviourBase, public IInputableGamepadItem {
public:
    virtual bool IsCanReact() const { return GetObject().IsActiveInHierarchy(); }
    RECORD(InputableElement)
};

/// Presses the widget's control with a button of the gamepad, if somebody else has registered that one.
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

/// The same, and registers the button itself.
class InputableButton : public InputableItem, public IInputableGamepadReactionListener {
public:
    bool IsCanReact() const override { return InputableItem::IsCanReact() && IsOn(); }
    void StartReaction(JoystickInputController& controller) override;
    void StopReaction(JoystickInputController& controller) override;
    RECORD(InputableButton)

protected:
    /// Whether the button is registered also while the panel doesn't have the input.
    virtual bool StartReactionOnEnable() const { return false; }
    void OnEnabled() override;
    void OnDisabled() override;
};

/// It doesn't react while keys mean something else.
class InputableButtonAlternativeLockable final : public InputableButton {
public:
    bool IsCanReact() const override {
        return InputableButton::IsCanReact() && !m_isAlternativeEnabled &&
               !(m_lockedByAISelection && m_isAISelectionEnabled);
    }
    void StartReaction(JoystickInputController& controller) override;
    void StopReaction(JoystickInputController& controller) override;
    RECORD(InputableButtonAlternativeLockable)

private:
    void OnAlternativeChanged(bool isEnabled) { Change(m_isAlternativeEnabled, isEnabled); }
    void OnAISelectionChanged(bool isEnabled) { Change(m_isAISelectionEnabled, isEnabled); }
    void Change(bool& lock, bool isLocked);

    bool m_lockedByAISelection = false; // also while the battle lets the gamepad choose targets
    bool m_isAlternativeEnabled = false, m_isAISelectionEnabled = false;
    Subscriptions m_reactionSubscriptions;
};

}

using ZR_Client::UI::Common::InputableButton;
