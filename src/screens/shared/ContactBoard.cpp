/*
 * Shows a message board that starts with an empty text and offers its send button only while there
 * is something to send.
 */
#include "screens/shared/ContactBoard.h"

#include "base/Describe.h"

DESCRIBE(ZRContactWithUsMessageBoard, Base<ZRMessageBoardPanel>, m_characterNameInputField, m_sendButton)

void ZRContactWithUsMessageBoard::OnInit() {
    ZRMessageBoardPanel::OnInit();
    m_subscriptions.Add(m_characterNameInputField->EventValueChanged,
                        Method<&ZRContactWithUsMessageBoard::OnValueChanged>(this));
}

void ZRContactWithUsMessageBoard::Show() {
    ZRMessageBoardPanel::Show();
    // OnValueChanged shows the button again once text is entered.
    m_sendButton->SetActive(false);
    m_characterNameInputField->SetText(""); // despite its name, this field is for the message
}
