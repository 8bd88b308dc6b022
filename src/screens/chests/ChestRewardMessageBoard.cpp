/*
 * Lets the player open one given chest and then shows the buttons for its contents. SetSettings
 * passes the chest to the carousel and shows the open button. OnOpenClick, reached from that
 * button or from a tap on the chest, starts the animation, and the carousel's event then swaps the
 * buttons.
 */
#include "screens/chests/ChestRewardMessageBoard.h"

#include "base/Describe.h"
#include "ui/navigation/GamepadPanelBehaviour.h"

DESCRIBE(ChestRewardMessageBoardSettings, Base<ZRMessageBoardPanelSettings>)
DESCRIBE(ChestRewardMessageBoard, Base<ZRMessageBoardPanel>, m_videzevudChestScreen, _openDummy, _buttonsDummy,
         OPERATION(OnOpenClick))

void ChestRewardMessageBoard::OnInit() {
    ZRMessageBoardPanel::OnInit();
    m_subscriptions.Add(m_videzevudChestScreen->EventOnAnimationPlayed, [this] { SetButtonsState(true); });
    m_subscriptions.Add(m_videzevudChestScreen->Carousel().EventItemClicked,
                        [this](BezierCurveItem&) { OnOpenClick(); });
}

void ChestRewardMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                          const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    m_videzevudChestScreen->Chests = {dynamic_cast<const ChestRewardMessageBoardSettings&>(settings).Chest};
    SetButtonsState(false);
}

void ChestRewardMessageBoard::SetButtonsState(bool isOpen) const {
    _openDummy->SetActive(!isOpen);
    _buttonsDummy->SetActive(isOpen);
    if (!isOpen) return;
    // The gamepad can't stay on the button that opens the chest, because that button is hidden now.
    GetObject().Get<ZR_Client::UI::Common::MessageBoardGamepad>()->SelectIn(*_buttonsDummy);
}

void ChestRewardMessageBoard::OnOpenClick() {
    // Hidden at once, while the other buttons wait for the event, so neither set shows during the
    // animation.
    _openDummy->SetActive(false);
    m_videzevudChestScreen->OpenChest();
}
