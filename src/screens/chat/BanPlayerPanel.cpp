#include "screens/chat/BanPlayerPanel.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/village/actions/ChatActions.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "village/session/GameTime.h"

DESCRIBE(BanPlayerPanel, Base<ZROverlayPanel>, m_textConfirm, m_buttonsGroup, OPERATION(OnBanTimeButtonClick),
         OPERATION(OnOkButtonClick), OPERATION(OnCancelButtonClick))

/// In the order of the buttons; 0 bans for good.
static constexpr float BanDays[] = {1 / 48.0f, 1 / 24.0f, 0.25f, 1, 3, 7, 15, 30, 0};

void BanPlayerPanel::OnInit() {
    ZROverlayPanel::OnInit();
    m_subscriptions.Add(m_buttonsGroup->EventSelectedItemChange, [this](int32_t index) { m_banDays = BanDays[index]; });
}

void BanPlayerPanel::Show() {
    ZROverlayPanel::Show();
    const auto* const overlays = VillageOverlayUpperContainer::Current();
    if (!overlays) return;
    const auto& player = overlays->BanPlayerParameters;
    m_accountID = player.AccountID;
    m_textConfirm->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_confirm_ban"), player.PlayerName));
    m_buttonsGroup->SetSelectedIndex(0);
}

void BanPlayerPanel::OnOkButtonClick() {
    PlayerActions::BanPlayerChat(m_accountID,
                                 m_banDays == 0 ? base::DateTime::MaxValue : GameTime().AddDays(m_banDays));
    OnCancelButtonClick();
}
void BanPlayerPanel::OnCancelButtonClick() { VillageOverlayUpperContainer::Close(); }
