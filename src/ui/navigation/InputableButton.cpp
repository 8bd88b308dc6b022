/*
 * Maps named gamepad buttons to presses of a widget's control. OnButtonDown only presses it down;
 * the click follows in OnButtonUp. InputableButton ties the registration of its button to the
 * panel's input, and also to being enabled if StartReactionOnEnable returns true.
 */
#include "ui/navigation/InputableButton.h"

#include "base/Describe.h"
#include "ui/devices/JoystickInputController.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Common {

DESCRIBE(InputableElement, Base<UIBehaviourBase>)
DESCRIBE(InputableItem, Base<InputableElement>, m_buttonName)
DESCRIBE(InputableButton, Base<InputableItem>)

void InputableItem::OnButtonDown(const std::string& buttonName) {
    if (IsCanReact() && buttonName == m_buttonName && Control()) Control()->Down();
}
void InputableItem::OnButtonUp(const std::string& buttonName) {
    if (IsCanReact() && buttonName == m_buttonName && Control()) Control()->ClickAndRelease();
}

void InputableButton::StartReaction(JoystickInputController& controller) { controller.RegisterButton(ButtonName()); }
void InputableButton::StopReaction(JoystickInputController& controller) { controller.DeregisterButton(ButtonName()); }

void InputableButton::OnEnabled() {
    if (StartReactionOnEnable()) StartReaction(JoystickInputController::Instance());
}
void InputableButton::OnDisabled() {
    // The widget can be disabled after the controller is gone; then there is nothing to deregister
    // from.
    if (StartReactionOnEnable() && JoystickInputController::Inited()) StopReaction(JoystickInputController::Instance());
}

}
