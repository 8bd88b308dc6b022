#include "screens/clans/ClanHallPanel.h"

#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/village/PlayersVillage.h"
#include "screens/clans/ClanBaseView.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"

DESCRIBE(ClanHallPanel, Base<BuildingPanel>, _createClanInfo, OPERATION(OnClanButtonClick),
         OPERATION(OnClanLeaderboardsButtonClick))

void ClanHallPanel::Show() {
    BuildingPanel::Show();
    _createClanInfo->SetActive(false);
    const base::Ref clans(&PlayersClans());
    ClanPanelUtils::Load(
        *this, [clans](auto token) { return clans->GetCurrentClan(token); },
        [clans, this] { _createClanInfo->SetActive(!clans->InClan()); });
}

void ClanHallPanel::ShowClan() { SubpanelsContainer::Current()->ShowPanel(PanelType::ClanInfoPanel); }
void ClanHallPanel::ShowClan(int32_t clanId) {
    SubpanelsContainer::Current()->Open<IClanInfoPanel>(
        PanelType::ClanInfoPanel, [clanId](IClanInfoPanel& clans) { clans.ShowSomeClan(clanId); });
}

void ClanHallPanel::OnClanLeaderboardsButtonClick() {
    SubpanelsContainer::Current()->Open<ILeaderboardsPanel>(
        PanelType::LeaderboardsPanel, [](ILeaderboardsPanel& rankings) { rankings.ForceShow(LeaderboardType::Clans); });
}
