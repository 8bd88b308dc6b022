/*
 * Describes the fields of the tutorial's targets and settings, and passes gamepad presses to the
 * tutorial's own button. That button subscribes while it is enabled and leaves a press to the
 * message board if one is showing a message.
 */
#include "ui/locks/TutorialTargets.h"

#include "base/Describe.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/devices/JoystickInputController.h"

DESCRIBE(TutorialClickTarget, Base<TutorialUniqueComponent>, m_control, m_isFromBelow)
DESCRIBE(TutorialDoubleClickTarget, Base<TutorialClickTarget>, m_doubleClickControl)
DESCRIBE(TutorialDragTarget, Base<TutorialUniqueComponent>, m_collider)
DESCRIBE(TutorialSceneObjectTarget, Base<TutorialUniqueComponent>, m_sceneObject)
DESCRIBE(TutorialMarkerTarget, Base<TutorialUniqueComponent>, m_tag)
DESCRIBE(TutorialCanvasGroupTarget, Base<TutorialUniqueComponent>, _canvasGroup)
DESCRIBE(TutorialButtonTarget, Base<TutorialCanvasGroupTarget>, _button)
DESCRIBE(TutorialToggleTarget, Base<TutorialCanvasGroupTarget>, _toggle)
DESCRIBE(TutorialInputableButton, Base<InputableButton>)
DESCRIBE(TutorialSettings, m_tutorialBattle3BotsAvatars)

void TutorialInputableButton::OnEnabled() {
    InputableButton::OnEnabled();
    auto& gamepad = JoystickInputController::Instance();
    m_presses.Add(gamepad.EventButtonDown, Method<&TutorialInputableButton::OnButtonDown>(this));
    m_presses.Add(gamepad.EventButtonUp, Method<&TutorialInputableButton::OnButtonUp>(this));
}

void TutorialInputableButton::OnDisabled() {
    // Undoes OnEnabled in reverse order, so no gamepad event arrives once the base class is
    // disabled.
    m_presses.Clear();
    InputableButton::OnDisabled();
}

void TutorialInputableButton::OnButtonDown(const std::string& buttonName) {
    const auto* const boards = UIMessageBoard::TryInstance();
    // Decided at the press and kept until the release. If the message closes in between, the
    // release is still ignored, and the button doesn't get a release without its press.
    m_isForBoard = boards && boards->CurrentMessage();
    if (!m_isForBoard) InputableButton::OnButtonDown(buttonName);
}
void TutorialInputableButton::OnButtonUp(const std::string& buttonName) {
    if (!m_isForBoard) InputableButton::OnButtonUp(buttonName);
}
