#include "ui/navigation/InputableButton.h"

#include "base/Describe.h"
#include "client/input/CursorController.h"
#include "client/input/InputController.h"
#include "client/input/JoystickInputController.h"
#include "client/workflow/IMainManagerClient.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Common {

DESCRIBE(InputableElement, Base<UIBehaviourBase>)
DESCRIBE(InputableItem, Base<InputableElement>, m_buttonName)
DESCRIBE(InputableButton, Base<InputableItem>)
DESCRIBE(InputableButtonAlternativeLockable, Base<InputableButton>, m_lockedByAISelection)

void InputableItem::OnButtonDown(const std::string& buttonName) {
    if (IsCanReact() && buttonName == m_buttonName && Control()) Control()->Down();
}
void InputableItem::OnButtonUp(const std::string& buttonName) {
    if (IsCanReact() && buttonName == m_buttonName && Control()) Control()->Lift();
}

void InputableButton::StartReaction(JoystickInputController& controller) { controller.RegisterButton(ButtonName()); }
void InputableButton::StopReaction(JoystickInputController& controller) { controller.DeregisterButton(ButtonName()); }

void InputableButton::OnEnabled() {
    if (StartReactionOnEnable()) StartReaction(JoystickInputController::Instance());
}
void InputableButton::OnDisabled() {
    if (StartReactionOnEnable() && JoystickInputController::Inited()) StopReaction(JoystickInputController::Instance());
}

// ---- InputableButtonAlternativeLockable

void InputableButtonAlternativeLockable::StartReaction(JoystickInputController& controller) {
    using Self = InputableButtonAlternativeLockable;
    InputableButton::StartReaction(controller);
    CursorController& cursor = CursorController::Instance();
    m_isAlternativeEnabled = cursor.AlternativeKeyboardInput();
    m_reactionSubscriptions.Add(cursor.EventAlternativeKeyboardInput, Method<&Self::OnAlternativeChanged>(this));
    const auto main = BX::Core::SingletonManual<IMainManagerClient>::Instance();
    if (!main || !main->InputController()) return;
    m_isAISelectionEnabled = main->InputController()->AISelection();
    m_reactionSubscriptions.Add(main->InputController()->EventAISelectionChanged,
                                Method<&Self::OnAISelectionChanged>(this));
}

void InputableButtonAlternativeLockable::StopReaction(JoystickInputController& controller) {
    InputableButton::StopReaction(controller);
    m_reactionSubscriptions.Clear();
}

/// A press that began before the lock ends with it.
void InputableButtonAlternativeLockable::Change(bool& lock, bool isLocked) {
    const bool couldReact = IsCanReact();
    lock = isLocked;
    if (!couldReact && IsCanReact() && Control() && Control()->Pressed()) Control()->Lift();
}

}
