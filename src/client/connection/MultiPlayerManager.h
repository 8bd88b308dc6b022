#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "async/TaskFunctions.h"
#include "async/TaskTracker.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/BattleHostsPings.h"
#include "client/connection/HostSearch.h"
#include "client/connection/MainThreadQueue.h"
#include "game/data/metagame/Containers.h"
#include "net/connections/Requests.h"
#include "net/core/NetExceptions.h"
#include "protocol/services/ReportCommands.h"

class OnlineVillage;
class VillageHost;

namespace ZR_Client::Accounts {
class ExpiredTokensUpdater;
}
namespace ZR_Core {
struct ClientBattleInfo;
struct QueueClient;
}
namespace ZR_MultiplayerCore {
struct CmdConnectHostAnswerDesc;
struct CmdDisconnectDesc;
struct CmdGetVillageAnswerDesc;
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
                                 public IHostLog {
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
    /// For requests whose class names its answer.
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

    // For analytics. HostLog makes the events.

    /// What can't be sent now is, once more, when the player is in his village again.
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
    uint32_t TotalPlayersCount = 0, BattlePlayersCount = 0;

    ActionNative<const ZR_MultiplayerCore::CmdGetVillageAnswerDesc&> EventVillageReceived; ///< and it is filled
    ActionNative<bool> EventLobbyServerAvailable, EventCommunicationServerAvailable;
    ActionNative<uint32_t> EventTotalOnlineChanged, EventBattleOnlineChanged;
    /// Once for each connection, whatever has ended it, or kept it from being opened.
    ActionNative<> EventDisconnectedFromHost;
    /// For who finds that the host is gone. Does nothing when he isn't connected.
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
    // Of a newer balance.
    ActionNative<> EventUpdateDownloadStarted;
    ActionNative<float> EventUpdateDownloadProgressChanged;       ///< the share that has come
    ActionNative<const std::string&> EventUpdateDownloadFinished; ///< the error, or nothing
    /// Keeps the account's token from running out. Each login begins with it.
    void ResetTokenUpdater();

    // ---- Battles with others

    /// Clusters of battle hosts are measured once the first loading screen has gone.
    ::BattleHostsPings BattleHostsPings;
    /// Takes the player back into a battle that still runs.
    void ReconnectBattle(const ZR_Core::ClientBattleInfo& battle, bool updateBattleInfo);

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

    /// How the login and the village are made. Their rooms set it before the first login.
    static inline std::function<base::Ref<MultiPlayerAsync::HostSearch>()> MakeHostSearch;
    static inline std::function<base::Ref<OnlineVillage>()> MakeVillage;

    /// Once a frame, before the game.
    void Tick();
    /// The player sees the game for the first time.
    void OnLoadingScreenHided();
    ActionNative<> EventLoadingScreenHided;
    /// Any thread: the action runs in the next Tick.
    void ExecuteInMainThread(base::Action action) { m_executeInMainThread.Add(std::move(action)); }
    /// Closes all connections.
    Task<> StopConnection();
    /// The village goes, and nothing is sent for it any more.
    void DeInitVillageSession();
    RECORD(MultiPlayerManager)

private:
    Task<> InitAsync() override;
    Task<> DisposeAsync() override;
    static std::exception_ptr NoHostConnection();
    FireAndForget SendOrKeepAsync(ZR_Core::LogEventData event);
    FireAndForget SendSavedLogEventsToHost(base::CancellationToken token);

    base::CancellationSource m_requests; // of the manager itself
    // In seconds.
    float m_findHostWaitTime = 10;
    float m_findHostPingTime = 3;

    base::Ref<MultiPlayerAsync::HostSearch> m_hostSearch;
    base::Ref<VillageHost> m_host;
    base::Ref<OnlineVillage> m_village;
    MainThreadQueue m_executeInMainThread;
    const base::Ref<ZR_Client::Accounts::ExpiredTokensUpdater> m_expiredTokensUpdater;
};
