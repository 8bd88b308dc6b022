#pragma once

#include "ui/navigation/InputableButton.h"

namespace ZR_Client::UI::Common {

/// A button of the battle. Its key, which can be a mouse button, has no effect while Space is held: clicks then apply
/// to the battlefield.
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
    void OnAlternativeChanged(bool isEnabled) { SetLock(m_isAlternativeEnabled, isEnabled); }
    void OnAISelectionChanged(bool isEnabled) { SetLock(m_isAISelectionEnabled, isEnabled); }
    void SetLock(bool& lock, bool isLocked);

    // If set, the key also has no effect while the player chooses a hero.
    bool m_lockedByAISelection = false;
    bool m_isAlternativeEnabled = false; // Space is held
    bool m_isAISelectionEnabled = false; // the player is choosing a hero
    Subscriptions m_reactionSubscriptions;
};

}
