#pragma once

#include "ui/navigation/InputableButton.h"

namespace ZR_Client::UI::Common {

/// A button of the battle that is disabled while its key has another function.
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

    bool m_lockedByAISelection = false; // also disabled while a pop-up over the lineup is open
    // Whether Space is held, so that clicks apply to the battlefield, and whether such a pop-up is open.
    bool m_isAlternativeEnabled = false, m_isAISelectionEnabled = false;
    Subscriptions m_reactionSubscriptions;
};

}
