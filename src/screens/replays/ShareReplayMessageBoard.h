#pragma once

#include "screens/shared/ShareReplay.h"
#include "ui/inputs/InputFieldAdapter.h"

/// Lets the player write what goes with the link to a recorded battle.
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
