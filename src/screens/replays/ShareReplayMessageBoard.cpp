/*
 * Keeps the input field and the share settings in step: SetSettings fills the field from them, and
 * each edit is written back.
 */
#include "screens/replays/ShareReplayMessageBoard.h"

#include "base/Describe.h"

DESCRIBE(ShareReplayMessageBoard, Base<ZRMessageBoardPanel>, _inputField)

void ShareReplayMessageBoard::OnInit() {
    ZRMessageBoardPanel::OnInit();
    m_subscriptions.Add(_inputField->EventValueChanged, [this](const std::string&) {
        // The field can change before SetSettings has supplied an object to write to.
        if (m_settings) m_settings->ShareMessage = _inputField->Text();
    });
}

void ShareReplayMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                          const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    m_settings = arguments.At<base::Ref<ShareReplayMessageBoardSettings>>(0);
    _inputField->SetText(m_settings->ShareMessage);
}
