#pragma once

#include "screens/shared/VillagePanel.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UIToggleBehaviour.h"

/// Bans a player from the chats for some time. For moderators.
class BanPlayerPanel final : public ZROverlayPanel {
public:
    void OnInit() override;
    void Show() override;
    /// Designers can add buttons that call this with other durations.
    void OnBanTimeButtonClick(float days) { m_banDays = days; }
    void OnOkButtonClick();
    void OnCancelButtonClick();
    RECORD(BanPlayerPanel)

private:
    engine::Handle<ZRText> m_textConfirm;
    engine::Handle<UIToggleGroupBehaviour> m_buttonsGroup; // a button for each standard duration

    float m_banDays = 0; // 0 bans for good
    int32_t m_accountID = -1;
};
