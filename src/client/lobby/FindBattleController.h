#pragma once

#include "client/lobby/LobbyServer.h"
#include "game/data/records/BattleHostRecords.h"
#include "protocol/core/AsyncController.h"
#include "protocol/lobby/QueueCommands.h"

namespace MultiPlayerAsync {

/// One search for an online battle: from the connection to the lobby until the lobby names a battle host, the
/// search fails or the player leaves. Its data remains available to screens afterwards.
class FindBattleController final : public ZR_MultiplayerCore::AsyncController {
public:
    using QueueClient = ZR_Core::QueueClient;
    using LobbyState = ZR::MetagameService::LobbyState;

    FindBattleController(BXList<ArenaType> arenaTypes, ::BattleMode battleMode)
        : ArenaTypes(std::move(arenaTypes)), BattleMode(battleMode) {}

    /// Starts the search.
    void Init() override;
    void DeInit() override;

    const BXList<ArenaType> ArenaTypes;
    const ::BattleMode BattleMode;

    // ---- The lobby

    ActionNative<> EventConnectedToLobbyServer, EventDisconnectedFromLobbyServer;
    ActionNative<std::optional<int64_t>> EventFailedConnectToLobbyServer; ///< with the status code if the lobby refused
    // One of these three is raised at the end.
    ActionNative<const ZR_Core::ClientBattleInfo&> EventBattleStarted;
    ActionNative<> EventFailedStartBattle, EventFailedStartBattleNoBattleHost;

    // ---- The queue

    ActionNative<> EventWaitingForPings;
    ActionNative<> EventStartedFindBattle, EventStartedFindBattleWithWorstPing, EventNoAvailableClustersInRegion;
    /// With the number of players in the queue, the number that is still missing, and whether no battle host is free.
    ActionNative<int32_t, int32_t, bool> EventBattleQueueSizeChanged;
    ActionNative<LobbyState> EventChangeLobbyState;

    /// Called when the player leaves. Informs the lobby if the player was in its queue.
    void Cancel();
    /// Ends the search without informing the lobby.
    void ForceCancel();

    // ---- The teams, and whether all players are ready

    ActionNative<bool> EventTeamsCreated; ///< true if all players are ready already
    ActionNative<const QueueClient&, bool> EventPlayerReadyForBattle;
    ActionNative<> EventTeamsReady;

    void ReadyForBattle(bool isReady);
    const ZR_MultiplayerCore::QueueTeams& BattleQueueTeams() const noexcept { return m_teams; }
    /// Throws Exception if there is no player with the ID.
    QueueClient& GetQueueClient(uint32_t id);
    /// The answer of each player, by QueueClient::UniqueID.
    BXDictionary<uint32_t, bool> ReadyPlayers;
    // In seconds of TimeManager::Time.
    float BattlePrepareTimeEnd = 0;     ///< the time limit for the player's answer
    float BattlePostPrepareTimeEnd = 0; ///< the start of the battle
    std::string BattleClusterName;      ///< the location of the battle
    int32_t Team1WinChance = -1, Team2WinChance = -1;
    bool TeamsReady = false;

private:
    template <class T> void HandleOnce(Handler<T&> handle) {
        m_lobby->Connection->DoAddHandler<T>({}, std::move(handle), /*oneOff*/ true);
    }
    template <class T> void Send(base::Ref<T> message) {
        if (m_lobby) m_lobby->Connection->Send(std::move(message));
    }
    void OnLobbyEnded(const ServerLink::End& end);
    void SendStartBattle();
    void OnStartBattle(ZR_MultiplayerCore::CmdStartBattleAnswerDesc& answer);
    void OnSearchStarted(const ZR_MultiplayerCore::CmdStartBattleAnswerDesc& answer);
    void RequestPings(const ZR_MultiplayerCore::CmdStartBattleAnswerDesc& answer);
    void OnBattleHostsPinged();
    void FailForGroup();
    void OnBattleQueueSizeChanged(ZR_MultiplayerCore::CmdBattleQueueSizeChangedDesc& queue);
    void OnBattleTeamsCreated(ZR_MultiplayerCore::CmdBattleTeamsCreatedDesc& teams);
    void OnPlayerReadyForBattle(ZR_MultiplayerCore::CmdPlayerReadyForBattleDesc& player);
    void OnTeamsReadyForBattle(ZR_MultiplayerCore::CmdTeamsReadyForBattleDesc& teams);
    void OnFindBattleHost(ZR_MultiplayerCore::CmdFindBattleHostAnswerDesc& answer);

    base::Ref<LobbyServer> m_lobby;
    ZR_MultiplayerCore::QueueTeams m_teams;
    bool m_isInQueue = false;
    Subscriptions m_pingEvents;
};

}
