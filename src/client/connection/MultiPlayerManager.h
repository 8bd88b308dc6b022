#pragma once

#include "app/loading/IUpdateDownload.h"
#include "app/singletons/SingletonSceneObjectManual.h"
#include "async/TaskFunctions.h"
#include "async/TaskTracker.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/BattleHostsPings.h"
#include "client/connection/HostSearch.h"
#include "client/connection/MainThreadQueue.h"
#include "client/connection/ServerLink.h"
#include "game/data/metagame/ChatMessages.h"
#include "game/data/metagame/Containers.h"
#include "net/connections/Requests.h"
#include "net/core/NetExceptions.h"
#include "protocol/services/ReportCommands.h"
#include "ui/diagnostics/DiagnosticWidgets.h"
#include "ui/manager/UIServices.h"

class BattleHost;
class BattleSearch;
class OnlineVillage;
class TimeControllerClient;
class VillageHost;

namespace ZR_Client::Accounts {
class ExpiredTokensUpdater;
}
namespace ZR_Core {
struct ClientBattleInfo;
struct QueueClient;
}
namespace ZR_MultiplayerCore {
struct CmdAcceptInviteInGroupAnswerDesc;
struct CmdCommunicationServerAvailableDesc;
struct CmdConnectHostAnswerDesc;
struct CmdDisconnectDesc;
struct CmdGetVillageAnswerDesc;
struct CmdInviteInBattleGroupAnswerDesc;
struct CmdLobbyServerAvailableDesc;
struct CmdPlayersCountChangedDesc;
struct CmdReceiveContainerDesc;
}
namespace BX::Core::Engine {
class UIBlock;
}

/// The client's access to the servers. It takes the player from the login to their village, sends the game's messages
/// to the right server and reports what happens to the connections:
///
///     auto& servers = MultiPlayerManager::Instance();
///     servers.SendToHost(std::move(command));
///     const auto answer = co_await servers.SendToHostRequestAsync(CmdDesc::Get<CmdGetSeasonDesc>(), token);
///
/// A lost connection is never restored. Usually, the player gets a message whose button restarts the game.
class MultiPlayerManager final : public BX::Core::Engine::SingletonSceneObjectManual<MultiPlayerManager>,
                                 public IHostLog,
                                 public IUpdateDownload,
                                 public ZR_Client::UI::IOnlinePlayers,
                                 public IPingSource {
public:
    using CmdDesc = BX::Network::CmdDesc;
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using FireAndForget = Duskel::Async::FireAndForget;

    MultiPlayerManager();
    ~MultiPlayerManager() override;

    // ---- Sending to the servers. Messages to a server that isn't connected are simply dropped.

    void SendToHost(base::Ref<CmdDesc> message);
    /// Throws CommandRequestException if the host isn't connected or doesn't answer.
    template <class TResponse>
    Task<base::Ref<TResponse>> SendToHostRequestAsync(base::Ref<BX::Network::CmdRequestDesc<>> request,
                                                      base::CancellationToken token = {}) {
        const auto host = HostConnection();
        if (!host) return Duskel::Async::FaultedValTask<base::Ref<TResponse>>(NoHostConnection());
        return BX::Network::ICmdRequestDescExtensions::SendRequestAsync<TResponse>(host, std::move(request),
                                                                                   std::move(token));
    }
    /// Sends a request whose class defines the type of its response.
    template <class TRequest>
    requires requires { typename TRequest::Response; }
    auto SendToHostRequestAsync(base::Ref<TRequest> request, base::CancellationToken token = {}) {
        return SendToHostRequestAsync<typename TRequest::Response>(
            base::Ref<BX::Network::CmdRequestDesc<>>(std::move(request)), std::move(token));
    }
    void SendToBattleHost(base::Ref<CmdDesc> message, BX::Network::DeliveryMethod deliveryMethod);
    /// Asks the host to save the village now.
    void SendSaveVillageCommand();
    void SendProblemReportMessage(ZR_MultiplayerCore::ProblemReportType type, std::string message);

    // Events for analytics, created by HostLog.

    /// If the event can't be sent now, one more attempt follows when the player is in their village again.
    void SendLogEventToHost(ZR_Core::LogEventData event) override;
    static void SendLogEventToMasterServer(ZR_Core::LogEventData event);

    // ---- The village host

    /// Null if there is no connection.
    base::Ref<BX::Network::ClientNetworkConnection> HostConnection() const;
    /// The round-trip time in milliseconds, or -1 if there is no connection.
    int64_t HostPing() const;
    /// The player's village. Null until its host is connected, and in battles that continue without the host.
    const base::Ref<OnlineVillage>& VillageSession() const noexcept { return m_village; }
    bool IsVillageSessionValid() const noexcept { return bool(m_village); }
    double HostDeltaTime = 0; ///< seconds by which the host's clock is ahead of this device's

    bool LobbyServerAvailable = false;         ///< the server that finds battles
    bool CommunicationServerAvailable = false; ///< the server for chats and groups
    uint32_t TotalPlayersCount() const override { return m_totalPlayersCount; }
    uint32_t BattlePlayersCount() const override { return m_battlePlayersCount; }

    /// Raised when the village has been filled with the host's data.
    ActionNative<const ZR_MultiplayerCore::CmdGetVillageAnswerDesc&> EventVillageReceived;
    ActionNative<bool> EventLobbyServerAvailable, EventCommunicationServerAvailable;
    /// Raised once for each connection, whether it has ended or could not be opened.
    ActionNative<> EventDisconnectedFromHost;
    /// Ends the connection, for example before an online battle or if the host can't be reached. Does nothing if there
    /// is none.
    void DisconnectFromHost();

    // ---- The login

    /// Logs the player in, or returns them to the battle that they have left.
    void StartNetworking();
    /// Logs the player in, even if they have left a battle.
    void FindHost();
    /// The current login, or null.
    const base::Ref<MultiPlayerAsync::HostSearch>& FindHostController() const noexcept { return m_hostSearch; }
    /// Connects to the village host after the login.
    void ConnectToHost();
    ActionNative<MultiPlayerAsync::HostSearch&> EventFindHostControllerCreated, EventFindHostControllerDestroyed;
    ActionNative<> EventFindHostCompleted; ///< raised while the login still exists
    /// Stops renewing the account's token. Each login starts it again.
    void ResetTokenUpdater();

    // ---- Online battles

    /// True if the player is in a battle group, or still has the chat of an earlier one.
    static bool IsBattleGroupChatAvailable(const OnlineVillage& village);
    /// The latencies to the clusters of battle hosts. They are measured after the first loading screen.
    ::BattleHostsPings BattleHostsPings;
    /// Null if online battles aren't possible.
    const base::Ref<::BattleHost>& BattleHost() const noexcept { return m_battleHost; }

    /// True if there is a battle, on a host or on this device.
    bool IsBattleSessionValid() const;
    /// Exists for as long as the manager does.
    ::BattleSearch& BattleSearch() const noexcept { return *m_battleSearch; }
    // Events of the search for a battle.
    ActionNative<> EventStartedFindBattle, EventFindBattleWaitingForPings;
    ActionNative<> EventStartedFindBattleWithWorstPing; ///< the latency is bad but acceptable
    ActionNative<> EventNoAvailableClustersInRegion;
    /// With the number of players in the queue, the number that is still missing, and whether no battle host is free.
    ActionNative<int32_t, int32_t, bool> EventBattleQueueSizeChanged;
    ActionNative<bool> EventTeamsCreated; ///< true if all players are ready
    ActionNative<const ZR_Core::QueueClient&, bool> EventPlayerReadyForBattle;
    ActionNative<> EventTeamsReady;
    ActionNative<ZR::MetagameService::LobbyState> EventChangeLobbyState;
    ActionNative<const ZR_Core::ClientBattleInfo&> EventFindBattleHost;
    ActionNative<> EventFailedFindBattleHost, EventLeaveBattleQueue;
    ActionNative<> EventPlayerStartBattleGroupLobby; ///< the player is ready to fight with their group
    ActionNative<> EventBattleStopped, EventDisconnectedFromBattleHost;

    // ---- For the workflow

    // The game restarts without ending the program. Besides the files on disk, the following survives a restart:
    // - the classes of messages and their handlers (CmdHandlerContainer::ProgramHandlers), whose events must have no
    //   listeners by then (StaticEvents);
    // - which messages the log shows (MPLogger::Filter);
    // - the accounts that the login has asked for their e-mail address;
    // - whether the player returns from a battle (ClientWorkflow);
    // - the functions that create the login, the village and the battles (BattleHost::MakeSession): they are set before
    //   the first login.
    static inline std::function<base::Ref<MultiPlayerAsync::HostSearch>()> MakeHostSearch;
    static inline std::function<base::Ref<OnlineVillage>()> MakeVillage;

    // Called once per frame. They also tick the current online battle.
    void Tick();
    void LateTick();
    /// Called each time the village appears after a loading screen.
    void OnLoadingScreenHided();
    ActionNative<> EventLoadingScreenHided;
    // These functions show a message about the end of a connection, unless the player has already seen one.
    void ShowDisconnectMessage(const std::string& message);
    void ShowFailedConnect(const ServerLink::End& end);
    /// Called when a battle on this or a friend's machine can't be reached. The player can leave it.
    void ShowBattleNotReached();
    /// Tells the player that the connection to the host is lost. If they have just switched back to the game, the game
    /// restarts without a question instead.
    void ShowConnectionLost(const std::string& message);
    /// Called when a battle is being loaded, and the village and its messages are no longer shown.
    void OnVillageLeft();
    /// Can be called on any thread. The action runs in the next Tick.
    void ExecuteInMainThread(base::Action action) { m_executeInMainThread.Add(std::move(action)); }
    /// Closes all connections.
    Task<> StopConnection();
    /// Deletes the downloaded balance. Called when the player changes servers, because each has its own balance.
    static void ClearUpdatesFolder();
    /// Deletes the village and stops sending messages for it.
    void DeInitVillageSession();
    RECORD(MultiPlayerManager)

private:
    Task<> InitAsync() override;
    Task<> DisposeAsync() override;
    void OnPause(bool isPaused) override;
    std::optional<int32_t> CurrentPing() const override;
    static std::exception_ptr NoHostConnection();
    FireAndForget SendOrSaveAsync(ZR_Core::LogEventData event);
    FireAndForget SendSavedLogEventsToHost(base::CancellationToken token);

    // The login.
    void FinishHostSearch();
    void OnErrorStartingMasterServerClient(MultiPlayerAsync::NetworkConnectionResult result, const std::string& error);
    void OnMasterServerClientConnectionLost();
    void OnUpdateDownloadStarted();
    void OnUpdateDownloaded(const std::string& error);
    void OnAuthorizationSuccess(const ZR_MultiplayerCore::AuthorizeResult& result);

    // The village host.
    void OnConnectedToHost();
    void OnCanConnectToHost(const ZR_MultiplayerCore::CmdConnectHostAnswerDesc& answer);
    void OnHostTimeSynced(double deltaTime);
    void OnGetVillage(const base::Ref<ZR_MultiplayerCore::CmdGetVillageAnswerDesc>& answer);
    void ContinueOnGetVillage(const ZR_MultiplayerCore::CmdGetVillageAnswerDesc& answer);
    FireAndForget LoadVillageAsync(base::Ref<ZR_MultiplayerCore::CmdGetVillageAnswerDesc> answer);
    void CancelEntering();
    Task<> LoadChatsAsync(base::CancellationToken token);
    Task<> LoadChannelChat(int32_t channelID, int32_t playerID, ZR::MetagameService::Chats::ChannelType type,
                           base::CancellationToken token);
    void OnReceiveCommunicationContainer(ZR_MultiplayerCore::CmdReceiveContainerDesc& message);
    void OnLobbyServerAvailable(ZR_MultiplayerCore::CmdLobbyServerAvailableDesc& message);
    void OnCommunicationServerAvailable(ZR_MultiplayerCore::CmdCommunicationServerAvailableDesc& message);
    void OnPlayersCountChanged(ZR_MultiplayerCore::CmdPlayersCountChangedDesc& message);
    void OnInviteInBattleGroupAnswer(ZR_MultiplayerCore::CmdInviteInBattleGroupAnswerDesc& answer);
    void OnAcceptInviteInBattleGroupAnswer(ZR_MultiplayerCore::CmdAcceptInviteInGroupAnswerDesc& answer);

    // Ends of connections.
    void OnHostEnded(const ServerLink::End& end);
    void OnVillageLost(const std::string& details);
    void OnKicked(const base::Ref<ZR_MultiplayerCore::CmdDisconnectDesc>& kick);
    bool TryMarkEndShown();
    FireAndForget DisconnectAfterDelay();
    void ClearUnpaused() { m_unpaused = false; }

    // In seconds.
    float m_findHostWaitTime = 10; // the time limit for finding a host
    float m_findHostPingTime = 3;  // has no effect
    float m_forceDisconnectInBackgroundTime = 60;

    base::Ref<MultiPlayerAsync::HostSearch> m_hostSearch;
    base::Ref<VillageHost> m_host;
    base::Ref<OnlineVillage> m_village;
    base::Ref<::BattleHost> m_battleHost; // null if online battles aren't possible
    base::Ref<::BattleSearch> m_battleSearch;
    const base::Ref<ZR_Client::Accounts::ExpiredTokensUpdater> m_expiredTokensUpdater;
    std::unique_ptr<::TimeControllerClient> m_timeController; // set when the host's time is known
    ZR_MultiplayerCore::AsyncControllerContainer m_asyncContainer;
    MainThreadQueue m_executeInMainThread;
    base::CancellationSource m_requests; // the manager's own requests

    // While the player enters their village.
    BX::Core::Asynchrony::TaskTracker m_villageLoading;
    base::CancellationSource m_enteringSource;
    std::unique_ptr<BX::Core::Engine::UIBlock> m_enteringBlock;

    // Start and duration of the download of a newer balance.
    std::optional<base::TimeSpan> m_updateDownloadStart, m_updateDownloadTime;

    uint32_t m_totalPlayersCount = 0, m_battlePlayersCount = 0;

    bool m_hasLoadingScreenHidden = false;
    bool m_isEndShown = false;
    bool m_unpaused = false; // the player has switched back to the game within the last second
    base::CancellationSource m_disconnectDelay;
    Subscriptions m_hostSearchEvents;
    std::optional<BX::Core::Registered<IHostLog, IUpdateDownload, ZR_Client::UI::IOnlinePlayers, IPingSource>>
        m_registered;
};
