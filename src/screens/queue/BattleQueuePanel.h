#pragma once

#include "app/sound/SoundItem.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "protocol/lobby/QueueCommands.h"
#include "screens/queue/QueuePlayers.h"
#include "screens/shared/VillagePanel.h"
#include "ui/boards/UIMessageBoardType.h"

/// Shown when a battle has been found. The battle starts when all players have accepted in time.
class BattleQueuePanel final : public ZROverlayPanel {
public:
    using QueueClient = ZR_Core::QueueClient;

    void OnInit() override;
    void Show() override;
    void Hide() override;

    void OnAcceptButtonClick();
    void OnRejectButtonClick();
    RECORD(BattleQueuePanel)

protected:
    void OnTick() override { UpdateInfoLabel(); }
    void CreateHideAsyncWaiters() override;

private:
    bool MustPostpone(UIMessageBoardType board) const;
    void SubscribeToSearch();
    void ApplyMissedEvents();
    void SetTeamsCreated(const ZR_MultiplayerCore::QueueTeams& teams);
    void FillTeams(const ZR_MultiplayerCore::QueueTeams& teams, bool areReady);
    void UpdateInfoLabel();
    void ShowTrophies();

    void OnPlayerReadyForBattle(const QueueClient& client, bool isReady);
    void OnPlayerDeclined(bool isLocalPlayer);
    void OnTeamsReady();
    void OnFailedStartBattle();
    static void ReleaseInput();
    void OnChangeLobbyState(ZR::MetagameService::LobbyState state);

    engine::Handle<engine::SceneObject> m_exceptedRewardContainer; // the expected change of trophies
    engine::Handle<ZRText> m_winLabel, m_defeatLabel;              // trophies
    engine::Handle<ZRText> m_infoLabel, m_serverInfoLabel, m_arenaLabel;
    engine::Handle<QueueTeamContainer> m_friendlyTeam, m_enemyTeam;
    engine::Handle<engine::SceneObject> m_confirmationDummy; // parent of the accept and decline buttons
    /// In seconds. Lets players read why a battle was cancelled, but delays every other closing too.
    float m_closingDelayOnCancel = 2;
    BXList<SoundItem> _battleFoundSounds;
    SoundItem m_failedStartBattleSound;

    bool m_playerReady = false, m_teamsReady = false, m_battleCanceled = false, m_acceptButtonClicked = false;
    Subscriptions m_shownSubscriptions;
};
