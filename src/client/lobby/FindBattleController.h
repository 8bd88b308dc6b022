#pragma once

#include "client/lobby/LobbyServer.h"
#include "game/data/records/BattleHostRecords.h"
#include "protocol/core/AsyncController.h"
#include "protocol/lobby/QueueCommands.h"

namespace MultiPlayerAsync {

/// One search for a battle with others, from the connection to the lobby until the lobby names a battle host, or the
/// search fails, or the player leaves. What it has learned by then stays for the screens.
class FindBattleController final : public ZR_MultiplayerCore::AsyncController {
public:
    using QueueClient = ZR_Core::QueueClient;
    using LobbyState = ZR::MetagameService::LobbyState;

    FindBattleController(BXList<ArenaType> arenaTypes, ::BattleMode battleMode)
        : ArenaTypes(std::move(arenaTypes)), BattleMode(battleMode) {}

    /// Begins.
    void Init() override;
    void DeInit() override;

    const BXList<ArenaType> ArenaTypes;
    const ::BattleMode BattleMode;

    // ---- The lobby

    ActionNative<> EventConnectedToLobbyServer, EventDisconnectedFromLobbyServer;
    ActionNative<std::optional<int64_t>> EventFailedConnectToLobbyServer; ///< with the status of its refusal
    // One of these three is the end.
    ActionNative<const ZR_Core::ClientBattleInfo&> EventBattleStarted;
    ActionNative<> EventFailedStartBattle, EventFailedStartBattleNoBattleHost;

    // ---- The queue

    ActionNative<> EventWaitingForPings;
    ActionNative<> EventStartedFindBattle, EventStartedFindBattleWithWorstPing, EventNoAvailableClustersInRegion;
    ActionNative<int32_t, int32_t, bool> EventBattleQueueSizeChanged; ///< connected, missing, no battle host is free
    ActionNative<LobbyState> EventChangeLobbyState;

    /// The player leaves. The lobby hears of it if he stood in its queue.
    void Cancel();
    /// Ends the search without a word to the lobby.
    void ForceCancel();

    // ---- The teams, and whether all want to play

    ActionNative<bool> EventTeamsCreated; ///< whether they are ready already
    ActionNative<const QueueClient&, bool> EventPlayerReadyForBattle;
    ActionNative<> EventTeamsReady;

    void ReadyForBattle(bool isReady);
    const ZR_MultiplayerCore::QueueTeams& BattleQueueTeams() const noexcept { return m_teams; }
    /// Throws Exception for an id that nobody has.
    QueueClient& GetQueueClient(uint32_t id);
    /// What each has said, by QueueClient::UniqueID.
    BXDictionary<uint32_t, bool> ReadyPlayers;
    // In seconds of TimeManager::Time.
    float BattlePrepareTimeEnd = 0;     ///< until then he has to say it
    float BattlePostPrepareTimeEnd = 0; ///< then the battle begins
    std::string BattleClusterName;      ///< where it will be
    int32_t Team1WinChance = -1, Team2WinChance = -1;
    bool TeamsReady = false;

private:
    template <class T> void Expect(Handler<T&> handle) {
        m_lobby->Connection->DoAddHandler<T>({}, std::move(handle), true);
    }
    template <class T> void Send(base::Ref<T> message) {
        if (m_lobby) m_lobby->Connection->Send(std::move(message));
    }
    void OnLobbyEnded(const ServerLink::End& end);
    void SendStartBattle();
    void OnStartBattle(ZR_MultiplayerCore::CmdStartBattleAnswerDesc& answer);
    void OnStarted(const ZR_MultiplayerCore::CmdStartBattleAnswerDesc& answer);
    void AskForPings(const ZR_MultiplayerCore::CmdStartBattleAnswerDesc& answer);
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
    Subscriptions m_pings;
};

}
