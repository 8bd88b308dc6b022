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

/// The client's way to the servers. It leads the player from the login into his village, takes what the game has to
/// say to whoever is there, and tells what becomes of the connections:
///
///     auto& servers = MultiPlayerManager::Instance();
///     servers.SendToHost(std::move(command));
///     const auto answer = co_await servers.SendToHostRequestAsync(CmdDesc::Get<CmdGetSeasonDesc>(), token);
///
/// A lost connection never comes back by itself: a board tells the player, and its button starts the game anew.
class MultiPlayerManager final : public BX::Core::Engine::SingletonSceneObjectManual<MultiPlayerManager>,
                                 public IHostLog,
                                 public IUpdateDownload,
                                 public ZR_Client::UI::IPlayersOnline,
                                 public IPingSource {
public:
    using CmdDesc = BX::Network::CmdDesc;
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using FireAndForget = Duskel::Async::FireAndForget;

    MultiPlayerManager();
    ~MultiPlayerManager() override;

    // ---- What the game says to the servers. It costs nothing to speak to one that isn't there.

    void SendToHost(base::Ref<CmdDesc> message);
    /// Fails with CommandRequestException when the host can't be asked or doesn't answer.
    template <class TResponse>
    Task<base::Ref<TResponse>> SendToHostRequestAsync(base::Ref<BX::Network::CmdRequestDesc<>> request,
                                                      base::CancellationToken token = {}) {
        const auto host = HostConnection();
        if (!host) return Duskel::Async::FaultedValTask<base::Ref<TResponse>>(NoHostConnection());
        return BX::Network::ICmdRequestDescExtensions::SendRequestAsync<TResponse>(host, std::move(request),
                                                                                   std::move(token));
    }
    /// Sends a request whose class names its answer.
    template <class TRequest>
    requires requires { typename TRequest::Response; }
    auto SendToHostRequestAsync(base::Ref<TRequest> request, base::CancellationToken token = {}) {
        return SendToHostRequestAsync<typename TRequest::Response>(
            base::Ref<BX::Network::CmdRequestDesc<>>(std::move(request)), std::move(token));
    }
    void SendToBattleHost(base::Ref<CmdDesc> message, BX::Network::DeliveryMethod deliveryMethod);
    /// The host stores the village now.
    void SendSaveVillageCommand();
    void SendProblemReportMessage(ZR_MultiplayerCore::ProblemReportType type, std::string message);

    // Tell analytics. HostLog makes the events.

    /// An event that can't be sent now is sent when the player is back in his village.
    void SendLogEventToHost(ZR_Core::LogEventData event) override;
    static void SendLogEventToMasterServer(ZR_Core::LogEventData event);

    // ---- The village's host

    /// None while nobody is connected.
    base::Ref<BX::Network::ClientNetworkConnection> HostConnection() const;
    /// Milliseconds there and back; -1 while nobody is connected.
    int64_t HostPing() const;
    /// The player's village, from the moment that its host is there. It stays when he loses the host in a battle.
    const base::Ref<OnlineVillage>& VillageSession() const noexcept { return m_village; }
    bool IsVillageSessionValid() const noexcept { return bool(m_village); }
    float HostDeltaTime = 0; ///< seconds that his clock is ahead of this device's

    bool LobbyServerAvailable = false;         ///< where battles are found
    bool CommunicationServerAvailable = false; ///< for chats and groups
    uint32_t TotalPlayersCount() const override { return m_totalPlayersCount; }
    uint32_t BattlePlayersCount() const override { return m_battlePlayersCount; }

    ActionNative<const ZR_MultiplayerCore::CmdGetVillageAnswerDesc&> EventVillageReceived; ///< and it is filled
    ActionNative<bool> EventLobbyServerAvailable, EventCommunicationServerAvailable;
    /// Raised once for each connection, whatever has ended it, or kept it from being opened.
    ActionNative<> EventDisconnectedFromHost;
    /// Called by whoever finds that the host is gone. Does nothing when he isn't connected.
    void DisconnectFromHost();

    // ---- The login

    /// Logs the player in, or takes him back into the battle that he has left.
    void StartNetworking();
    void FindHost();
    /// The login that is under way, or none.
    const base::Ref<MultiPlayerAsync::HostSearch>& FindHostController() const noexcept { return m_hostSearch; }
    /// Connects to the host of the village, when the player is logged in.
    void ConnectToHost();
    ActionNative<MultiPlayerAsync::HostSearch&> EventFindHostControllerCreated, EventFindHostControllerDestroyed;
    ActionNative<> EventFindHostCompleted; ///< it is still there
    /// Keeps the account's token from running out. Each login begins with it.
    void ResetTokenUpdater();

    // ---- Battles with others

    /// Whether the player's group has a chat, or had one.
    static bool IsBattleGroupChatAvailable(const OnlineVillage& village);
    /// Clusters of battle hosts are measured once the first loading screen has gone.
    ::BattleHostsPings BattleHostsPings;
    /// Null where the client can't play there.
    const base::Ref<::BattleHost>& BattleHost() const noexcept { return m_battleHost; }

    /// There is one, on a host or on this device.
    bool IsBattleSessionValid() const;
    /// From the moment that the manager is there until it goes.
    ::BattleSearch& BattleSearch() const noexcept { return *m_battleSearch; }
    // What becomes of a search for a battle.
    ActionNative<> EventStartedFindBattle, EventFindBattleWaitingForPings;
    ActionNative<> EventStartedFindBattleWithWorstPing; ///< that is still acceptable
    ActionNative<> EventNoAvailableClustersInRegion;
    ActionNative<int32_t, int32_t, bool> EventBattleQueueSizeChanged; ///< ready, missing, no battle host is free
    ActionNative<bool> EventTeamsCreated;                             ///< whether all are ready
    ActionNative<const ZR_Core::QueueClient&, bool> EventPlayerReadyForBattle;
    ActionNative<> EventTeamsReady;
    ActionNative<ZR::MetagameService::LobbyState> EventChangeLobbyState;
    ActionNative<const ZR_Core::ClientBattleInfo&> EventFindBattleHost;
    ActionNative<> EventFailedFindBattleHost, EventLeaveBattleQueue;
    ActionNative<> EventPlayerStartBattleGroupLobby; ///< the group votes
    ActionNative<> EventBattleStopped, EventDisconnectedFromBattleHost;

    // ---- For the workflow

    // What outlives a restart of the game, beside what lies on the disk:
    // - the classes of messages and their handlers (CmdHandlerContainer::OfProgram), whose events nobody may listen to
    //   any more by then (StaticEvents);
    // - what the log shows of messages (MPLogger::Filter);
    // - what the login knows of the accounts that were asked for their mail addresses;
    // - whether the player comes home from a battle (ClientWorkflow);
    // - how login, village and battles (BattleHost::MakeSession) are made: their rooms say so before the first login.
    static inline std::function<base::Ref<MultiPlayerAsync::HostSearch>()> MakeHostSearch;
    static inline std::function<base::Ref<OnlineVillage>()> MakeVillage;

    // Once a frame, before the game and after it.
    void Tick();
    void LateTick();
    /// The player sees the game for the first time.
    void OnLoadingScreenHided();
    ActionNative<> EventLoadingScreenHided;
    // All tell the player what has become of a connection, unless he has heard of one already.
    void ShowDisconnectMessage(const std::string& message);
    void TellFailedConnect(const ServerLink::End& end);
    /// A firewall keeps the player from a battle on a friend's machine.
    void TellBattleNotReached();
    /// Tells the player that the host is lost. One who has just come back to the game gets it anew, and no questions.
    void TellLost(const std::string& message);
    /// The village isn't shown any more, and no board: a battle is loaded.
    void OnVillageLeft();
    /// Any thread: the action runs in the next Tick.
    void ExecuteInMainThread(base::Action action) { m_executeInMainThread.Add(std::move(action)); }
    /// Closes all connections.
    Task<> StopConnection();
    /// Forgets what was loaded: another server has a balance of its own.
    static void ClearUpdatesFolder();
    /// The village goes, and nothing is sent for it any more.
    void DeInitVillageSession();
    RECORD(MultiPlayerManager)

private:
    Task<> InitAsync() override;
    Task<> DisposeAsync() override;
    void OnPause(bool isPaused) override;
    std::optional<int32_t> CurrentPing() const override;
    static std::exception_ptr NoHostConnection();
    FireAndForget SendOrKeepAsync(ZR_Core::LogEventData event);
    FireAndForget SendSavedLogEventsToHost(base::CancellationToken token);

    // The login.
    void FinishHostSearch();
    void OnErrorStartingMasterServerClient(MultiPlayerAsync::NetworkConnectionResult result, const std::string& error);
    void OnMasterServerClientConnectionLost();
    void OnUpdateDownloadStarted();
    void OnUpdateDownloaded(const std::string& error);
    void OnAuthorizationSuccess(const ZR_MultiplayerCore::AuthorizeResult& result);

    // The village's host.
    void OnConnectedToHost();
    void OnCanConnectToHost(const ZR_MultiplayerCore::CmdConnectHostAnswerDesc& answer);
    void OnHostTimeKnown(float deltaTime);
    void OnGetVillage(const base::Ref<ZR_MultiplayerCore::CmdGetVillageAnswerDesc>& answer);
    void ContinueOnGetVillage(const ZR_MultiplayerCore::CmdGetVillageAnswerDesc& answer);
    FireAndForget LoadVillageAsync(base::Ref<ZR_MultiplayerCore::CmdGetVillageAnswerDesc> answer);
    void LeaveEntrance();
    Task<> LoadChatsAsync(base::CancellationToken token);
    Task<> LoadChannelChat(int32_t channelID, int32_t playerID, ZR::MetagameService::Chats::ChannelType type,
                           base::CancellationToken token);
    void OnReceiveCommunicationContainer(ZR_MultiplayerCore::CmdReceiveContainerDesc& message);
    void OnLobbyServerAvailable(ZR_MultiplayerCore::CmdLobbyServerAvailableDesc& news);
    void OnCommunicationServerAvailable(ZR_MultiplayerCore::CmdCommunicationServerAvailableDesc& news);
    void OnPlayersCountChanged(ZR_MultiplayerCore::CmdPlayersCountChangedDesc& news);
    void OnInviteInBattleGroupAnswer(ZR_MultiplayerCore::CmdInviteInBattleGroupAnswerDesc& answer);
    void OnAcceptInviteInBattleGroupAnswer(ZR_MultiplayerCore::CmdAcceptInviteInGroupAnswerDesc& answer);

    // How it ends.
    void OnHostEnded(const ServerLink::End& end);
    void OnVillageLost(const std::string& details);
    void OnKicked(const base::Ref<ZR_MultiplayerCore::CmdDisconnectDesc>& kick);
    bool MayTellEnd();
    FireAndForget DisconnectAfterDelay();
    void ForgetResume() { m_unpaused = false; }

    // In seconds.
    float m_findHostWaitTime = 10;
    float m_findHostPingTime = 3;
    float m_forceDisconnectInBackgroundTime = 60;

    base::Ref<MultiPlayerAsync::HostSearch> m_hostSearch;
    base::Ref<VillageHost> m_host;
    base::Ref<OnlineVillage> m_village;
    base::Ref<::BattleHost> m_battleHost; // null where nobody can play on one
    base::Ref<::BattleSearch> m_battleSearch;
    const base::Ref<ZR_Client::Accounts::ExpiredTokensUpdater> m_expiredTokensUpdater;
    std::unique_ptr<::TimeControllerClient> m_timeController; // once the host's time is known
    ZR_MultiplayerCore::AsyncControllerContainer m_asyncContainer;
    MainThreadQueue m_executeInMainThread;
    base::CancellationSource m_requests; // of the manager itself

    // While the player enters his village.
    BX::Core::Asynchrony::TaskTracker m_villageLoading;
    base::CancellationSource m_entrance;
    std::unique_ptr<BX::Core::Engine::UIBlock> m_entranceBlock;

    // While a newer balance comes, and how long it took.
    std::optional<base::TimeSpan> m_updateDownloadStart, m_updateDownloadTime;

    uint32_t m_totalPlayersCount = 0, m_battlePlayersCount = 0;

    bool m_hasLoadingScreenHidden = false;
    bool m_hasToldEnd = false;
    bool m_unpaused = false; // a moment ago
    base::CancellationSource m_background;
    Subscriptions m_hostSearchEvents;
    std::optional<BX::Core::Registered<IHostLog, IUpdateDownload, ZR_Client::UI::IPlayersOnline, IPingSource>>
        m_registered;
};
