#pragma once

#include "screens/shared/VillagePanel.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UIToggleBehaviour.h"

/// A moderator keeps a player out of the chats for a while.
class BanPlayerPanel final : public ZROverlayPanel {
public:
    void OnInit() override;
    void Show() override;
    void OnOkButtonClick();
    void OnCancelButtonClick();
    RECORD(BanPlayerPanel)

private:
    engine::Handle<ZRText> m_textConfirm;
    engine::Handle<UIToggleGroupBehaviour> m_buttonsGroup; // one for each time that there is

    float m_banDays = 0; // 0: for ever
    int32_t m_accountID = -1;
};
