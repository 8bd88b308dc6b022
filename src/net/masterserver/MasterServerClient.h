#pragma once

#include "async/Task.h"
#include "base/HttpMessage.h"
#include "core/utils/Singleton.h"
#include "net/connections/ClientNetworkConnection.h"
#include "net/masterserver/MasterServerCommands.h"

namespace BX::MasterServer::Client {

/// The game's session with the master server: it is open once the server has accepted the version, and then carries the
/// messages of the game and the search for a host. All of it belongs to the main thread, where the events are raised
/// too.
class MasterServerClient : public Core::Singleton<MasterServerClient> {
public:
    INNER_ENUM(Status, int32_t, None,
               Connected,  // messages can be sent
               Connecting, // until the server has answered the handshake
               Restoring)  // the same for a session that was lost

    /// What the master server asks of this process.
    struct IAdapter {
        virtual ~IAdapter() = default;
        virtual int32_t GetPlayersCount() const = 0;
        virtual int32_t GetPlayersLimit() const = 0;
        virtual int32_t GetCurrentGameType() const = 0;
    };
    /// Adds headers to the request for a connection.
    using ConfigureHeaders = std::function<void(base::HttpHeaders&)>;

    std::string BundleVersion; ///< of the application: "1.4.2117"
    // In seconds:
    float HostDataUpdateTime = 3; ///< between two reports of a registered host
    float HostListUpdateTime = 3; ///< between two looks at the list of hosts, for who shows it
    float ServerTimeout = 5;      ///< for who waits for an answer
    float ReconnectTime = 3;      ///< until an attempt is made again that could not even begin
    /// What leads to the server: a WebSocket connection, unless a test puts a line of its own here.
    std::function<base::Ref<Network::INetClient>(const std::string& url, base::HttpHeaders headers)> MakeNetClient;

    /// Sees every message that is received while messages can be sent. It goes with the connection.
    Network::NetMessageHandleMiddleware MessageHandleMiddleware;

    ActionNative<> EventClientStarted;
    ActionNative<> EventClientRestored; ///< in its place, when the session was lost before
    /// With the HTTP status of a server that refused.
    ActionNative<std::optional<int64_t>> EventClientConnectFailed;
    /// The session is over, whoever ended it. Who lost it hears that next.
    ActionNative<> EventClientStopped;
    ActionNative<Network::NetworkDisconnectInfo> EventConnectionLost;
    /// The server doesn't accept this version, or isn't ready itself.
    ActionNative<CmdConnectedToMasterServerDesc::ResultType> EventOldVersion;
    ActionNative<> EventHostsFound;
    ActionNative<FindHostsResult> EventHostsNotFound;
    ActionNative<> EventRegisterHostSuccess;
    ActionNative<> EventRegisterHostReject;

    /// Ends the session that there is, and opens another.
    void Start(std::string url, std::unique_ptr<IAdapter> adapter, ConfigureHeaders configureHeaders = {});
    void Stop();
    /// To be called once a frame, with the seconds since the last call.
    void Update(float deltaTime);

    Status ClientStatus() const noexcept { return m_status; }
    const base::Ref<Network::ClientNetworkConnection>& MasterServerConnection() const noexcept { return m_connection; }
    /// A message that can't be sent now is dropped, and the log tells it.
    void Send(base::Ref<Network::CmdDesc> message);

    // What is asked while it connects is sent as soon as it is connected; the last call of each kind counts.

    /// The answer is EventHostsFound or EventHostsNotFound; the host itself is told by a message of the game.
    void FindGame(int32_t mpuID, std::string mpuToken);
    void CancelFindGame();
    /// Makes this process known as a game host, and reports its players from then on.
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
    Duskel::Async::FireAndForget ShakeHandsAsync(base::Ref<Network::ClientNetworkConnection> connection);
    void OnConnectFailed(const std::exception_ptr& failure);
    void OnDisconnected(const Network::NetworkDisconnectInfo& info);
    void Release();

    void OnConnectedToServer(const CmdConnectedToMasterServerDesc& answer);
    bool IsConnecting() const { return m_status == Status::Connecting || m_status == Status::Restoring; }
    void OnStarted();
    void HostsFound(FindHostsResult result);
    void OnRegisterHostAnswer(CmdRegisterHostAnswerDesc::RegisterHostResult result);
    void ReportHost(float deltaTime);

    const base::Object m_life; // for those who may come later
    Status m_status{};
    std::string m_url;
    std::unique_ptr<IAdapter> m_adapter;
    ConfigureHeaders m_configureHeaders;
    base::Ref<Network::ClientNetworkConnection> m_connection; // stays after it has failed to connect, until Stop
    float m_sinceReport = 0;
    float m_sinceAttempt = 0;

    bool m_isHost = false;
    bool m_isFindingGame = false;
    base::Ref<HostInfo> m_hostToRegister;
    std::optional<FindGameCall> m_gameToFind;
};

}
