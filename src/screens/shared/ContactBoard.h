#pragma once

#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/inputs/InputFieldAdapter.h"

/// Lets the player write to support. The caller reads the text in the callback of the first button.
class ZRContactWithUsMessageBoard final : public ZRMessageBoardPanel {
public:
    void OnInit() override;
    void Show() override;
    const std::string& Text() const { return m_characterNameInputField->Text(); }
    RECORD(ZRContactWithUsMessageBoard)

private:
    void OnValueChanged(const std::string& value) { m_sendButton->SetActive(!value.empty()); }

    engine::Handle<ZR_Client::UI::Common::InputFieldAdapter> m_characterNameInputField; // for the message
    engine::Handle<ZR_Client::UI::MessageBoardButtonTwoState> m_sendButton;
};
