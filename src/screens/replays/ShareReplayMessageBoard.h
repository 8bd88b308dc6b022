#pragma once

#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/inputs/InputFieldAdapter.h"

/// What the player writes with the link to a recorded battle. Whoever asks makes one, hands it to the board as its only
/// argument, and reads it when the player has said yes.
struct ShareReplayMessageBoardSettings final : ZRMessageBoardPanelSettings {
    std::string ShareMessage;
    RECORD(ShareReplayMessageBoardSettings)
};

/// Lets the player write that.
class ShareReplayMessageBoard final : public ZRMessageBoardPanel {
public:
    void OnInit() override;
    /// Throws without such an argument.
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    const base::Ref<ShareReplayMessageBoardSettings>& Settings() const noexcept { return m_settings; }
    RECORD(ShareReplayMessageBoard)

private:
    engine::Handle<InputFieldAdapter> _inputField;
    base::Ref<ShareReplayMessageBoardSettings> m_settings;
};
