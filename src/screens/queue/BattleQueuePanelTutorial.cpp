/*
 * Imitates the battle queue for the tutorial: bots' avatars and the arena's number of slots are
 * filled in on showing, and accepting loads the tutorial battle directly instead of answering a
 * search.
 */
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
    m_player->ShowTutorial(ZR_Core::QueueClient(PlayerSession().PlayerDesc));
    ShowBots();
    ShowSlots();
}

void BattleQueuePanelTutorial::ShowBots() {
    const auto avatars = CallIfRegistered(&ITutorialFlow::BotAvatars);
    // The shorter list sets the limit, so surplus images keep their sprites and surplus avatars
    // are ignored.
    for (int32_t i = 0; i < std::min(m_botsAvatars.Count(), avatars.Count()); ++i)
        SetSprite(m_botsAvatars[i], AssetPathProvider::DefaultAvatar(avatars[i], /*halfResolution*/ false));
}

void BattleQueuePanelTutorial::ShowSlots() {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    const int32_t count = balance.BattleSettings[CallIfRegistered(&ITutorialFlow::CurrentArenaType)]->MaxPlayersPerTeam;
    // Both teams get the arena's size. With 3 players per team and 5 places, indices 0 to 2 are
    // turned on and 3 and 4 off.
    for (const auto* team : {&m_playerTeamDummies, &m_enemyTeamDummies})
        for (int32_t i = 0; i < team->Count(); ++i) (*team)[i]->SetActive(i < count);
}

void BattleQueuePanelTutorial::OnAcceptClick() {
    const auto& host = MultiPlayerManager::Instance().BattleHost();
    // Does nothing while a search is running or a battle host is connected, so the tutorial battle
    // isn't loaded on top of another battle.
    if (CallIfRegistered(&IBattleSearch::IsSearchingForBattle) || (host && host->IsConnected())) return;
    m_player->SetPlayerReady(true);
    CallIfRegistered(&ITutorialFlow::LoadCurrentTutorialBattle);
}
