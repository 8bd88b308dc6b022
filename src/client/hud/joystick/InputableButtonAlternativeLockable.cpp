#include "client/hud/joystick/InputableButtonAlternativeLockable.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/InputUtils.h"
#include "ui/devices/JoystickInputController.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Common {

DESCRIBE(InputableButtonAlternativeLockable, Base<InputableButton>, m_lockedByAISelection)

void InputableButtonAlternativeLockable::StartReaction(JoystickInputController& controller) {
    using Self = InputableButtonAlternativeLockable;
    using BX::Core::Engine::UILegacy::ControlTouch;
    InputableButton::StartReaction(controller);
    // The player may have released the key while another screen or a pop-up was open.
    const bool isHeld = InputUtils::GetAxisInt(ButtonName()) > 0;
    if (!isHeld && Control() && Control()->Touch.FingerId == ControlTouch::NoFinger) Control()->Release();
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

/// If the player lets go of the key while the button is locked, the button is clicked when it is unlocked.
void InputableButtonAlternativeLockable::SetLock(bool& lock, bool isLocked) {
    const bool couldReact = IsCanReact();
    lock = isLocked;
    const bool isHeld = InputUtils::GetAxisInt(ButtonName()) > 0;
    if (!couldReact && IsCanReact() && !isHeld && Control() && Control()->Pressed()) Control()->ClickAndRelease();
}

}
