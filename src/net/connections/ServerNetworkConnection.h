#pragma once

#include "net/connections/ClientNetworkConnection.h"

namespace BX::Network {

ENUM(ServerNetworkStatus, int32_t, Idle, IsStarting, Started, IsStopping, Stopped)

/// A server with a connection for each client. It doesn't listen itself: other code passes the transport of each new
/// client to Accept, which creates a connection for it. A message from the client passes through the middlewares of
/// this connection, then through those of the server. Afterwards, the server's handler classes get it, and so do the
/// handlers that were added to the client's connection or to the server.
///
/// Messages that are sent with the server's own Send or SendAsync don't reach the clients: the server itself handles a
/// copy. Sending fails if the copy isn't handled or a handler fails.
class ServerNetworkConnection final : public NetworkSession {
public:
    ServerNetworkConnection();

    // Raised by Start, and at the end of StopAsync.
    ActionNative<> EventConnectionStarted;
    ActionNative<> EventConnectionStopped;
    /// A client has sent a CmdPingDesc or a CmdPingAnswerDesc.
    ActionNative<base::Ref<ClientNetworkConnection>, const NetMessageTypeInfo*> EventCmdPingOrPingAnswerReceived;
    /// Raised with the time from a CmdPingDesc to its answer in milliseconds, if it has changed.
    ActionNative<base::Ref<ClientNetworkConnection>, int32_t> EventClientPingChanged;

    // Raised on the context where the client was accepted.
    ActionNative<NetworkConnectInfo> EventClientConnected; ///< before any of its messages is handled
    ActionNative<NetworkDisconnectInfo> EventClientDisconnected;
    ActionNative<base::Ref<ClientNetworkConnection>, base::Ref<CmdDesc>, NetMessageSendInfo> EventMessageSent;

    /// A server can be started only once.
    void Start();
    /// Disconnects the client if the server isn't running.
    base::Ref<ClientNetworkConnection> Accept(base::Ref<INetTransport> transport);
    /// Closes all client connections, and completes when the last has ended. After a second, aborts the remaining ones.
    Duskel::Async::Task<> StopAsync(NetTransportCloseStatus status, std::optional<std::string> description = {});
    void Disconnect(NetTransportCloseStatus status, std::optional<std::string> description = {}) override;

    ServerNetworkStatus Status() const;
    /// Returns the connections that haven't ended yet.
    std::vector<base::Ref<ClientNetworkConnection>> ClientConnections() const;
    base::DateTime ConnectTimestamp() const override;
    const std::string& Url() const override;

private:
    Duskel::Async::Task<> DoSendAsync(base::Ref<CmdDesc> message, base::CancellationToken token,
                                      Outcome outcome) override;
    Duskel::Async::Task<> HandleCopyAsync(base::Ref<CmdDesc> message, Outcome outcome);
    base::Ref<CmdDesc> CopyAsReceived(const CmdDesc& message);
    void OnNotHandled(const CmdDesc& message) override;
    bool OnHandleFailed(const CmdDesc& message, std::exception_ptr error,
                        const HandleFailure::Rejected* rejection) override;

    /// Lets the server handle the client's messages, and report its events.
    void Configure(ClientNetworkConnection& client);
    void MeasurePing(ClientNetworkConnection& client, const CmdDesc& received);
    void OnClientConnected(const NetworkConnectInfo& info);
    void OnClientDisconnected(const NetworkDisconnectInfo& info);
    void OnClientMessageSent(const base::Ref<ClientNetworkConnection>& client, const base::Ref<CmdDesc>& message,
                             const NetMessageSendInfo& sendInfo);
    static Duskel::Async::FireAndForget RemoveWhenEndedAsync(base::Weak<ServerNetworkConnection> server,
                                                             base::Weak<ClientNetworkConnection> client,
                                                             Duskel::Async::Task<> end);
    bool TryChangeStatus(ServerNetworkStatus from, ServerNetworkStatus to);

    base::DateTime m_connectTimestamp;
    mutable std::mutex m_clientsMutex; // guards the next two members
    ServerNetworkStatus m_status{};
    std::vector<base::Ref<ClientNetworkConnection>> m_clients;
};

}
