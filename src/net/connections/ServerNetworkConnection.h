#pragma once

#include "net/connections/ClientNetworkConnection.h"

namespace BX::Network {

ENUM(ServerNetworkStatus, int32_t, Idle, IsStarting, Started, IsStopping, Stopped)

/// A server as one session. Whoever listens hands it the transports that clients open; each gets a connection of its
/// own. What a client sends also meets the middlewares and the handlers of the server, and its handler classes in place
/// of those of the program.
///
/// A message that is sent to the server itself stays in the process: a copy is handled at once, and the send fails when
/// nobody handles it, or when a handler does.
class ServerNetworkConnection final : public NetworkSession {
public:
    ServerNetworkConnection();

    // Raised by Start, and by StopAsync at its end.
    ActionNative<> EventConnectionStarted;
    ActionNative<> EventConnectionStopped;
    /// A client has sent a CmdPingDesc or a CmdPingAnswerDesc.
    ActionNative<base::Ref<ClientNetworkConnection>, const NetMessageTypeInfo*> EventCmdPingOrPingAnswerReceived;
    /// With the milliseconds from one CmdPingDesc to its answer, when they are others than before.
    ActionNative<base::Ref<ClientNetworkConnection>, int32_t> EventClientPingChanged;

    // Raised on the context where the client was accepted.
    ActionNative<NetworkConnectInfo> EventClientConnected; ///< before any of its messages is handled
    ActionNative<NetworkDisconnectInfo> EventClientDisconnected;
    ActionNative<base::Ref<ClientNetworkConnection>, base::Ref<CmdDesc>, NetMessageSendInfo> EventMessageSent;

    /// It serves once.
    void Start();
    /// Unless it is started, the client is sent away.
    base::Ref<ClientNetworkConnection> Accept(base::Ref<INetTransport> transport);
    /// Closes the connections of all clients, and ends when the last has ended. After a second the rest is cut off.
    Duskel::Async::Task<> StopAsync(NetTransportCloseStatus status, std::optional<std::string> description = {});
    void Disconnect(NetTransportCloseStatus status, std::optional<std::string> description = {}) override;

    ServerNetworkStatus Status() const;
    /// Connections that have not ended yet.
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

    void Join(ClientNetworkConnection& client);
    void WatchPings(ClientNetworkConnection& client, const CmdDesc& received);
    void OnClientConnected(const NetworkConnectInfo& info);
    void OnClientDisconnected(const NetworkDisconnectInfo& info);
    void OnClientMessageSent(const base::Ref<ClientNetworkConnection>& client, const base::Ref<CmdDesc>& message,
                             const NetMessageSendInfo& sendInfo);
    static Duskel::Async::FireAndForget RemoveWhenEndedAsync(base::Weak<ServerNetworkConnection> server,
                                                             base::Weak<ClientNetworkConnection> client,
                                                             Duskel::Async::Task<> end);
    bool TryChangeStatus(ServerNetworkStatus from, ServerNetworkStatus to);

    base::DateTime m_connectTimestamp;
    mutable std::mutex m_clientsMutex; // for the next two
    ServerNetworkStatus m_status{};
    std::vector<base::Ref<ClientNetworkConnection>> m_clients;
};

}
