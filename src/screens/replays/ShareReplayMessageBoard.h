#pragma once

#include "screens/shared/ShareReplay.h"
#include "ui/inputs/InputFieldAdapter.h"

/// Lets the player write a message that is sent with the link to a replay.
class ShareReplayMessageBoard final : public ZRMessageBoardPanel {
public:
    void OnInit() override;
    /// Throws if the ShareReplayMessageBoardSettings argument is missing.
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    const base::Ref<ShareReplayMessageBoardSettings>& Settings() const noexcept { return m_settings; }
    RECORD(ShareReplayMessageBoard)

private:
    engine::Handle<InputFieldAdapter> _inputField;
    base::Ref<ShareReplayMessageBoardSettings> m_settings;
};
