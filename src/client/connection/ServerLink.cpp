/*
 * Opens a connection, watches it with pings and reports its end through a single path. Refusals,
 * disconnects, timeouts and failing handlers lead to Fail, where m_hasEnded lets only the first
 * one raise EventEnded. StopAsync sets the same flag, so a stop by the owner stays silent. Open
 * creates m_pings, which Fail and PingTime use unchecked, so it must come before them.
 */
#include "client/connection/ServerLink.h"

#include "app/profile/Profile.h"
#include "app/singletons/EndSafely.h"
#include "app/web/HttpHeadersFunctions.h"
#include "async/TaskFunctions.h"
#include "base/Format.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/MultiplayerHelper.h"
#include "logging/AotLog.h"
#include "net/websockets/WebSocketClient.h"
#include "protocol/core/CmdValidator.h"

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using ZR_Client::EndSafely;

ServerLink::ServerLink(base::Ref<ClientNetworkConnection> connection, std::string name, base::TimeSpan timeout)
    : Connection(std::move(connection)), m_name(std::move(name)), m_timeout(timeout) {}

base::Ref<ClientNetworkConnection> ServerLink::MakeConnection(std::string_view path, NetworkNodeType server) {
    base::HttpHeaders headers;
    WebSockets::HttpHeadersFunctions::AddBearerAuthorization(headers,
                                                             Profile::Instance().AuthenticationSettings.PlayerToken);
    HttpHeadersFunctions::AddXClientVersionAuthorization(headers);
    auto connection = WebSockets::CreateWebSocketClientConnection(
        {.Url = ApiGateway::Url(path), .RequestHeaders = std::move(headers)});
    CmdValidator::UseSourceValidationMiddleware(*connection, server);
    return connection;
}

void ServerLink::Open() {
    m_pings = base::Make<PingTracker>(Connection, m_timeout, Method<&ServerLink::OnTimeout>(this));
    // The handlers are added before OpenAsync starts, so that they can't miss an event of the new
    // connection.
    Connection->EventConnected += [this](const NetworkConnectInfo&) { OnConnected(); };
    Connection->EventDisconnected += Method<&ServerLink::OnDisconnected>(this);
    // Pinging can start before the connection is open, because the tracker waits one interval
    // first and skips the ping while the connection isn't connected.
    m_pings->Start();
    OpenAsync();
}

FireAndForget ServerLink::OpenAsync() {
    try {
        const auto result = co_await MultiplayerHelper::ConnectAsyncEx(Connection, m_name);
        if (result.Exception) Fail({.Details = "Failed connect to " + m_name, .StatusCode = result.StatusCode});
    } catch (...) { // a handler of the new connection has failed
        AotLog::Error(std::current_exception(), "Failed to open the connection to {Server}.", m_name);
        Fail({.Details = "Failed connect to " + m_name});
    }
}

void ServerLink::OnDisconnected(const NetworkDisconnectInfo& info) {
    AotLog::Warning("OnDisconnectedFrom{Server}, details: {Details}", m_name, info.ToString());
    Fail({.Details = "Disconnected from " + m_name, .WasOpen = true});
}

void ServerLink::OnTimeout() { Fail({.Details = "Disconnected from " + m_name, .WasOpen = true}); }

void ServerLink::Fail(End end) {
    // If disposing the connection below raises EventDisconnected, Fail is called again; the flag
    // is already set by then, and the nested call returns here.
    if (std::exchange(m_hasEnded, true)) return;
    const base::Ref self(this); // a handler of EventEnded may release this object
    m_pings->Dispose();
    Duskel::Async::Ignore(Connection->DisposeAsync()); // immediately, so that unanswered requests fail too
    EventEnded.SafeInvoke(end);
}

Task<> ServerLink::StopAsync() {
    m_hasEnded = true;
    if (m_pings) m_pings->Dispose();
    // A connection without a transport state skips the normal closure and is only disposed.
    if (Connection->TransportState())
        co_await EndSafely(Connection->DisconnectAsync(NetTransportCloseStatus::NormalClosure));
    co_await EndSafely(Connection->DisposeAsync());
}
