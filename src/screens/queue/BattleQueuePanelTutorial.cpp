#include "screens/queue/BattleQueuePanelTutorial.h"

#include "app/assets/AssetPathProvider.h"
#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "client/connection/BattleHost.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "game/balance/BalanceManager.h"
#include "protocol/lobby/IBattleSearch.h"

using ZR_Client::ITutorialFlow;

DESCRIBE(BattleQueuePanelTutorial, Base<ZROverlayPanel>, m_player, m_playerTeamDummies, m_enemyTeamDummies,
         m_botsAvatars, OPERATION(OnAcceptClick))

void BattleQueuePanelTutorial::Show() {
    ZROverlayPanel::Show();
    m_player->ShowTutorial(ZR_Core::QueueClient(PlayersSession().PlayerDesc));
    ShowBots();
    ShowPlaces();
}

void BattleQueuePanelTutorial::ShowBots() {
    const auto avatars = Ask(&ITutorialFlow::BotsAvatars);
    for (int32_t i = 0; i < std::min(m_botsAvatars.Count(), avatars.Count()); ++i)
        SetSprite(m_botsAvatars[i], AssetPathProvider::DefaultAvatar(avatars[i], false));
}

void BattleQueuePanelTutorial::ShowPlaces() {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    const int32_t count = balance.BattleSettings[Ask(&ITutorialFlow::CurrentArenaType)]->MaxPlayersPerTeam;
    for (const auto* team : {&m_playerTeamDummies, &m_enemyTeamDummies})
        for (int32_t i = 0; i < team->Count(); ++i) (*team)[i]->SetActive(i < count);
}

void BattleQueuePanelTutorial::OnAcceptClick() {
    const auto& host = MultiPlayerManager::Instance().BattleHost();
    if (Ask(&IBattleSearch::IsSearchingForBattle) || (host && host->IsConnected())) return;
    m_player->SetPlayerReady(true);
    Ask(&ITutorialFlow::LoadCurrentTutorialBattle);
}
