/*
 * Runs one session with the master server at a time. Start opens a connection, HandshakeAsync
 * sends the client's version over it, and the server's answer, which arrives through the handlers
 * in Answers, turns the status from Connecting to Connected. Only then does Send accept messages;
 * a search or registration requested earlier is stored and sent by OnStarted. m_connection
 * identifies the current session: callbacks that belong to another connection compare themselves
 * with it and do nothing. Update has to be called regularly, for the reports of a host and for
 * repeating an attempt that couldn't start.
 */
#include "net/masterserver/MasterServerClient.h"

#include "base/Format.h"
#include "base/ThreadPool.h"
#include "logging/Logger.h"
#include "net/core/CmdHandler.h"
#include "net/core/NetExceptions.h"
#include "net/core/NetUtils.h"
#include "net/masterserver/WsNetworkExtensions.h"

namespace BX::MasterServer::Client {

using base::Format;
using base::Ref;
using Core::Logger;
using Network::AotLog;
using Network::ClientNetworkConnection;
using Network::CmdDesc;

constexpr std::string_view LogLayer = MasterServerCommands::LogLayer;

// ---- Answers of the server. Answers from a previous session that is still closing are ignored.

struct MasterServerClient::Answers {
    // Compares the connection that received the message with the current one before anything
    // reaches the client. The derived handlers only unpack their message in Apply, so a new answer
    // gets this check by deriving from here.
    template <class T> struct Answer : Network::CmdHandler<T> {
        void Execute() final {
            MasterServerClient& client = Instance();
            const int64_t connectionId = this->Desc->ReceiveInfo().ConnectionId;
            if (client.m_connection && client.m_connection->Id == connectionId) Apply(client);
        }
        virtual void Apply(MasterServerClient& client) = 0;
    };
    struct CmdConnectedToMasterServer : Answer<CmdConnectedToMasterServerDesc> {
        void Apply(MasterServerClient& client) override { client.OnConnectedToServer(*Desc); }
    };
    struct CmdHostsFound : Answer<CmdHostsFoundDesc> {
        void Apply(MasterServerClient& client) override { client.HostsFound(Desc->FindResult); }
    };
    struct CmdRegisterHostAnswer : Answer<CmdRegisterHostAnswerDesc> {
        void Apply(MasterServerClient& client) override { client.OnRegisterHostAnswer(Desc->RegisterHostAnswer); }
    };
};

void MasterServerClient::Init() {
    Network::CmdHandlerContainer::RegisterHandlers<Answers::CmdConnectedToMasterServer, Answers::CmdHostsFound,
                                                   Answers::CmdRegisterHostAnswer>();
    MakeNetClient = [](const std::string& url, base::HttpHeaders headers) -> Ref<Network::INetClient> {
        using namespace Network::WebSockets;
        return base::Make<WebSocketClient>(
            WebSocketClientConfiguration{.Url = url, .RequestHeaders = std::move(headers)});
    };
}

// ---- The session

void MasterServerClient::Start(std::string url, std::unique_ptr<IAdapter> adapter, ConfigureHeaders configureHeaders) {
    m_url = std::move(url);
    m_adapter = std::move(adapter);
    m_configureHeaders = std::move(configureHeaders);
    // Has to come before the status is set, since Stop resets it to None. If a session was active,
    // EventClientStopped is raised here, before the new attempt begins.
    Stop();
    // Set before connecting: if BeginConnecting throws, Update finds this status without a
    // connection and tries again.
    m_status = Status::Connecting;
    BeginConnecting();
}

void MasterServerClient::Stop() {
    // Runs even if the status is None already, because a failed attempt leaves its connection
    // behind.
    Release();
    // Swapping the status first means that a second Stop, even one called from a handler of the
    // event, doesn't raise the event again.
    if (std::exchange(m_status, Status::None) == Status::None) return;
    m_isHost = false;
    EventClientStopped.SafeInvoke();
}

void MasterServerClient::Release() {
    m_hostToRegister = nullptr;
    m_gameToFind.reset();
    MessageHandleMiddleware = nullptr;
    // With m_connection empty, a handshake that is still waiting recognizes that it is outdated.
    // The handler is removed before disconnecting, so that a deliberate stop isn't reported as a
    // lost connection.
    const Ref<ClientNetworkConnection> connection = std::exchange(m_connection, nullptr);
    if (!connection) return;
    connection->EventDisconnected -= Method<&MasterServerClient::OnDisconnected>(this);
    if (connection->TransportState())
        connection->Disconnect(Network::NetTransportCloseStatus::NormalClosure);
    else
        (void)connection->DisposeAsync(); // cancels connecting
}

void MasterServerClient::BeginConnecting() {
    base::HttpHeaders headers;
    // "1.4.2117" is sent as "2117". Without a dot, rfind returns npos, npos + 1 is 0, and the
    // whole version is sent.
    headers.Add("X-Client-Version", BundleVersion.substr(BundleVersion.rfind('.') + 1));
    if (m_configureHeaders) m_configureHeaders(headers);
    // If this throws, m_connection stays null, which is how Update recognizes that the attempt
    // never started.
    m_connection = base::Make<ClientNetworkConnection>(MakeNetClient(m_url, std::move(headers)));
    m_connection->EventDisconnected += Method<&MasterServerClient::OnDisconnected>(this);
    m_connection->UseMiddleware(
        [this, lifetime = base::Weak(&m_lifetime)](Ref<CmdDesc> message, const Network::HandleNetMessage& next) {
            // The lifetime has to be checked first, since the other operands read members of this
            // object. The server's answer to the handshake bypasses the middleware, because the
            // status is still Connecting when it arrives.
            const bool usesMiddleware = lifetime.IsAlive() && MessageHandleMiddleware && m_status == Status::Connected;
            return usesMiddleware ? MessageHandleMiddleware(std::move(message), next) : next(std::move(message));
        });
    HandshakeAsync(m_connection);
}

Duskel::Async::FireAndForget MasterServerClient::HandshakeAsync(Ref<ClientNetworkConnection> connection) {
    // The exception is kept rather than handled in the catch block, so that the check below also
    // discards failures of an attempt that was given up.
    std::exception_ptr failure;
    try {
        co_await connection->ConnectAsync();
    } catch (...) {
        failure = std::current_exception();
    }
    if (m_connection != connection) co_return; // stopped or restarted in the meantime
    if (failure) {
        OnConnectFailed(failure);
        co_return;
    }
    auto greeting = CmdDesc::Get<CmdConnectToMasterServerDesc>();
    greeting->ClientProtocolVersion = CmdDesc::Version;
    greeting->ClientBundleVersion = BundleVersion;
    // Goes directly to the connection, because the client's own Send rejects messages until the
    // status is Connected.
    connection->Send(std::move(greeting));
}

void MasterServerClient::OnConnectFailed(const std::exception_ptr& failure) {
    std::optional<int64_t> httpStatus;
    if (const auto* error = base::ErrorAs<Network::WebSockets::WsNetworkConnectException>(failure)) {
        WsNetworkExtensions::LogErrorMessage(*error, "MasterServer");
        if (error->Response) httpStatus = error->Response->Code;
    } else {
        AotLog::Error(failure, "Failed to connect to MasterServer.");
    }
    // The status is reset before the event, so a handler sees the attempt as finished and may call
    // Start again.
    m_status = Status::None;
    EventClientConnectFailed.SafeInvoke(httpStatus);
    // Expected connection failures end here. Other exceptions are passed on, but only after the
    // listeners have been told.
    if (!base::ErrorAs<Network::NetworkConnectException>(failure)) std::rethrow_exception(failure); // a bug
}

void MasterServerClient::OnDisconnected(const Network::NetworkDisconnectInfo& info) {
    // Stop resets the status, so it is saved to tell a failed handshake from a lost session.
    // EventClientStopped is raised first in both cases.
    const Status previousStatus = m_status;
    Stop();
    if (previousStatus == Status::Connecting)
        EventClientConnectFailed.SafeInvoke({});
    else
        EventConnectionLost.SafeInvoke(info);
}

void MasterServerClient::OnConnectedToServer(const CmdConnectedToMasterServerDesc& answer) {
    using enum CmdConnectedToMasterServerDesc::ResultType;
    switch (answer.Result) {
    case Success: return OnStarted();
    case NeedUpdate:
    case WaitForServerUpdate:
        Logger::LogWarning(LogLayer, Format("Connection success, but something went wrong. ServerAnswer: {0}; "
                                            "ClientProtocolVersion: {1};",
                                            answer, CmdDesc::Version));
        // The status remains Connecting, so Send keeps rejecting messages and stored requests stay
        // unsent.
        return EventOldVersion.SafeInvoke(answer.Result);
    }
    // Reached only if the server sends a value outside the enum.
    throw base::Exception(Format("Unknown ResultType {0}. {1}", static_cast<int32_t>(answer.Result), answer));
}

void MasterServerClient::OnStarted() {
    if (!IsConnecting())
        throw base::Exception("Logic error. Received ConnectedToServer but MSClient already connected");
    // The status changes before the event, so handlers can send messages at once. If a handler
    // calls Stop instead, Release clears the stored requests and the two lines below find nothing.
    const bool isRestored = std::exchange(m_status, Status::Connected) == Status::Restoring;
    (isRestored ? EventClientRestored : EventClientStarted).SafeInvoke();
    if (const auto host = std::exchange(m_hostToRegister, nullptr)) RegisterHost(host);
    if (const auto game = std::exchange(m_gameToFind, {})) FindGame(game->MpuID, game->MpuToken);
}

void MasterServerClient::Update(float deltaTime) {
    // An existing connection rules out a new attempt, even if it has failed; that takes another
    // Start.
    if (m_connection) return ReportHost(deltaTime);
    if (m_status != Status::Connecting) return;
    // BeginConnecting has thrown an exception, so it is called again.
    m_sinceAttempt += deltaTime;
    if (m_sinceAttempt < ReconnectTime) return;
    // Subtracting keeps the remainder: with an interval of 3, a sum of 3.02 leaves 0.02. It
    // happens before the attempt, so another exception is followed by a full wait instead of a
    // retry in the next frame.
    m_sinceAttempt -= ReconnectTime;
    BeginConnecting();
}

void MasterServerClient::Send(Ref<CmdDesc> message) {
    if (m_status == Status::Connected) return m_connection->Send(std::move(message));
    using enum Network::ServerNetworkError;
    Network::NetUtils::LogErrorOrThrowException(
        m_status == Status::None ? Shutdown : Connecting,
        Format("Sending to master server command{0} rejected. Current status is '{1}'.", message->TypeInfo().Name(),
               m_status));
}

// ---- Finding a host

void MasterServerClient::FindGame(int32_t mpuID, std::string mpuToken) {
    // The status and the stack are captured here, because the job runs later on another thread,
    // where both could differ.
    base::ThreadPool::Post([status = m_status, stack = base::StackTrace::Capture()] { // formatting is slow
        AotLog::Information("FindGame Status: {0} {1}", status, stack.ToString());
    });
    m_isFindingGame = true;
    switch (m_status) {
    case Status::None: return Logger::LogError(LogLayer, "Can't find host. Not connected to MasterServer");
    case Status::Connecting:
    case Status::Restoring:
        // An old text. It should say that the search starts once the session is open.
        Logger::LogError(LogLayer,
                         "Can't find host while connecting to MasterServer. Host was registered after automaticly");
        // Replaces an earlier stored search. OnStarted calls FindGame again with these values.
        m_gameToFind = {mpuID, std::move(mpuToken)};
        return;
    case Status::Connected: break;
    }
    auto request = CmdDesc::Get<CmdFindGameDesc>();
    request->MpuID = mpuID;
    request->MpuToken = std::move(mpuToken);
    request->GameType = m_adapter->GetCurrentGameType();
    Send(std::move(request));
    m_gameToFind.reset();
}

void MasterServerClient::CancelFindGame() {
    // The server isn't told. Its answer may still arrive, and HostsFound then drops it because of
    // this flag.
    m_isFindingGame = false;
    m_gameToFind.reset();
}

void MasterServerClient::HostsFound(FindHostsResult result) {
    if (!m_isFindingGame) return;
    if (result == FindHostsResult::Success)
        EventHostsFound.SafeInvoke();
    else
        EventHostsNotFound.SafeInvoke(result);
}

// ---- Registering as a host

void MasterServerClient::RegisterHost(Ref<HostInfo> host) {
    switch (m_status) {
    case Status::None: return Logger::LogError(LogLayer, "Can't register host. Not connected to MasterServer");
    case Status::Connecting:
    case Status::Restoring:
        Logger::LogError(LogLayer,
                         "Can't register host while connecting to MasterServer. Host was registered after automaticly");
        m_hostToRegister = std::move(host);
        return;
    case Status::Connected: break;
    }
    auto request = CmdDesc::Get<CmdRegisterHostDesc>();
    request->HostInfo = std::move(host);
    Send(std::move(request));
    // Set without waiting for the answer, so reports may precede it. OnRegisterHostAnswer clears
    // the flag if the server refuses.
    m_isHost = true;
    m_hostToRegister = nullptr;
}

void MasterServerClient::UnregisterHost() {
    m_isHost = false;
    m_hostToRegister = nullptr;
    Send(CmdDesc::Get<CmdUnregisterHostDesc>());
}

void MasterServerClient::OnRegisterHostAnswer(CmdRegisterHostAnswerDesc::RegisterHostResult result) {
    if (result == CmdRegisterHostAnswerDesc::RegisterHostResult::Success) return EventRegisterHostSuccess.SafeInvoke();
    m_isHost = false;
    EventRegisterHostReject.SafeInvoke();
}

void MasterServerClient::ReportHost(float deltaTime) {
    m_sinceReport += deltaTime;
    if (!m_isHost || m_sinceReport < HostDataUpdateTime) return;
    m_sinceReport -= HostDataUpdateTime;
    auto report = CmdDesc::Get<CmdUpdateHostDesc>();
    // The numbers are read from the adapter for each report; the HostInfo that was registered
    // isn't consulted.
    report->PlayersCount = m_adapter->GetPlayersCount();
    report->PlayersLimit = m_adapter->GetPlayersLimit();
    Send(std::move(report));
}

}
