#pragma once

#include "async/Task.h"
#include "base/HttpMessage.h"
#include "core/utils/Singleton.h"
#include "net/connections/ClientNetworkConnection.h"
#include "net/masterserver/MasterServerCommands.h"

namespace BX::MasterServer::Client {

/// The game's session with the master server. It is open once the server has accepted the client's version, and is then
/// used for the game's messages and for finding a host. Used only on the main thread, where the events are raised too.
class MasterServerClient : public Core::Singleton<MasterServerClient> {
public:
    INNER_ENUM(Status, int32_t, None,
               Connected,  // messages can be sent
               Connecting, // until the server has answered the handshake
               Restoring)  // like Connecting, but never set

    /// Provides the information about this process that the master server needs.
    struct IAdapter {
        virtual ~IAdapter() = default;
        virtual int32_t GetPlayersCount() const = 0;
        virtual int32_t GetPlayersLimit() const = 0;
        virtual int32_t GetCurrentGameType() const = 0;
    };
    /// Adds headers to the connection request.
    using ConfigureHeaders = std::function<void(base::HttpHeaders&)>;

    std::string BundleVersion; ///< of the application: "1.4.2117"
    // In seconds:
    float HostDataUpdateTime = 3; ///< between two reports of a registered host
    float HostListUpdateTime = 3; ///< has no effect
    float ServerTimeout = 5;      ///< has no effect
    float ReconnectTime = 3;      ///< between two attempts if connecting couldn't even start
    /// Creates the client that connects to the server: a WebSocketClient, unless a test replaces it.
    std::function<base::Ref<Network::INetClient>(const std::string& url, base::HttpHeaders headers)> MakeNetClient;

    /// Gets every message that is received while the session is open. Reset when the connection ends.
    Network::NetMessageHandleMiddleware MessageHandleMiddleware;

    ActionNative<> EventClientStarted;
    ActionNative<> EventClientRestored; ///< never raised, since a lost session isn't reopened
    /// The argument is the HTTP status if the server has refused the connection, and empty after other failures.
    ActionNative<std::optional<int64_t>> EventClientConnectFailed;
    /// The session has ended, for whatever reason. If the connection was lost, EventConnectionLost follows.
    ActionNative<> EventClientStopped;
    ActionNative<Network::NetworkDisconnectInfo> EventConnectionLost;
    /// The server doesn't accept this version, or isn't ready itself.
    ActionNative<CmdConnectedToMasterServerDesc::ResultType> EventOldVersion;
    ActionNative<> EventHostsFound;
    ActionNative<FindHostsResult> EventHostsNotFound;
    ActionNative<> EventRegisterHostSuccess;
    ActionNative<> EventRegisterHostReject;

    /// Ends the current session, if any, and opens a new one.
    void Start(std::string url, std::unique_ptr<IAdapter> adapter, ConfigureHeaders configureHeaders = {});
    void Stop();
    /// Must be called once per frame, with the seconds since the last call.
    void Update(float deltaTime);

    Status ClientStatus() const noexcept { return m_status; }
    const base::Ref<Network::ClientNetworkConnection>& MasterServerConnection() const noexcept { return m_connection; }
    /// Drops the message and logs it if it can't be sent now.
    void Send(base::Ref<Network::CmdDesc> message);

    // Requests made while connecting are sent once the session is open. Only the last call of each kind counts.

    /// `mpuID` is the player's account. The result is EventHostsFound or EventHostsNotFound. The host itself is sent in
    /// a message of the game.
    void FindGame(int32_t mpuID, std::string mpuToken);
    void CancelFindGame();
    /// Registers this process as a game host, and reports its number of players from then on. Nothing calls this at the
    /// moment.
    void RegisterHost(base::Ref<HostInfo> host);
    void UnregisterHost();

private:
    struct Answers;
    struct FindGameCall {
        int32_t MpuID;
        std::string MpuToken;
    };

    void Init() override;
    void DeInit() override { Stop(); }

    void BeginConnecting();
    Duskel::Async::FireAndForget HandshakeAsync(base::Ref<Network::ClientNetworkConnection> connection);
    void OnConnectFailed(const std::exception_ptr& failure);
    void OnDisconnected(const Network::NetworkDisconnectInfo& info);
    void Release();

    void OnConnectedToServer(const CmdConnectedToMasterServerDesc& answer);
    bool IsConnecting() const { return m_status == Status::Connecting || m_status == Status::Restoring; }
    void OnStarted();
    void HostsFound(FindHostsResult result);
    void OnRegisterHostAnswer(CmdRegisterHostAnswerDesc::RegisterHostResult result);
    void ReportHost(float deltaTime);

    const base::Object m_lifetime; // lets callbacks check whether this object still exists
    Status m_status{};
    std::string m_url;
    std::unique_ptr<IAdapter> m_adapter;
    ConfigureHeaders m_configureHeaders;
    base::Ref<Network::ClientNetworkConnection> m_connection; // kept after a failed attempt, until Stop
    float m_sinceReport = 0;
    float m_sinceAttempt = 0;

    bool m_isHost = false;
    bool m_isFindingGame = false;
    base::Ref<HostInfo> m_hostToRegister;
    std::optional<FindGameCall> m_gameToFind;
};

}
