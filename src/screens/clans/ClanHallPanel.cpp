/*
 * Shows the clan hall and opens the clan panel or the clan ranking from it. The label and the hint
 * for players without a clan depend on InClan, read when the panel opens and again at each clan
 * refresh event. The clan button uses the same check to choose between the player's clan and the
 * search.
 */
#include "screens/clans/ClanHallPanel.h"

#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/village/PlayersVillage.h"
#include "screens/clans/ClanBaseView.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/screens/PanelType.h"

DESCRIBE(ClanHallPanel, Base<BuildingPanel>, _createClanInfo, _clanText, OPERATION(OnClanButtonClick),
         OPERATION(OnClanLeaderboardsButtonClick))

void ClanHallPanel::OnInit() {
    BuildingPanel::OnInit();
    m_subscriptions.Add(PlayerClans().EventOnClanRefresh, Method<&ClanHallPanel::ShowMembership>(this));
}

void ClanHallPanel::Show() {
    BuildingPanel::Show();
    ShowMembership();
    // This must follow ShowMembership, which may just have switched the hint on.
    _createClanInfo->SetActive(false); // hidden until the clan is loaded
    const base::Ref clans(&PlayerClans());
    // No onDone is passed: after this, only EventOnClanRefresh brings the hint back, through
    // ShowMembership.
    ClanPanelUtils::Load(*this, [clans](auto token) { return clans->GetCurrentClan(token); });
}

void ClanHallPanel::ShowMembership() {
    const bool isMember = PlayerClans().InClan();
    _createClanInfo->SetActive(!isMember);
    _clanText->SetText(StringExt::Translate(isMember ? "lbl_my_clan" : "lbl_to_clans"));
}

void ClanHallPanel::ShowClan() { SubpanelsContainer::Open(PanelType::ClanInfoPanel); }
void ClanHallPanel::ShowClan(int32_t clanId) {
    SubpanelsContainer::Open<IClanInfoPanel>(PanelType::ClanInfoPanel,
                                             [clanId](IClanInfoPanel& clans) { clans.ShowSomeClan(clanId); });
}

void ClanHallPanel::OnClanButtonClick() {
    if (PlayerClans().InClan()) return ShowClan();
    SubpanelsContainer::Open<IClanInfoPanel>(PanelType::ClanInfoPanel, &IClanInfoPanel::ShowSearch);
}
void ClanHallPanel::OnClanLeaderboardsButtonClick() {
    SubpanelsContainer::Open<ILeaderboardsPanel>(
        PanelType::LeaderboardsPanel, [](ILeaderboardsPanel& rankings) { rankings.ForceShow(LeaderboardType::Clans); });
}
