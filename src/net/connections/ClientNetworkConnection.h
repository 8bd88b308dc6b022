#pragma once

#include "async/TaskCompletionSource.h"
#include "async/Tracker.h"
#include "core/events/Event.h"
#include "net/connections/INetTransport.h"
#include "net/connections/NetworkSession.h"

namespace BX::Network {

class ClientNetworkConnection;
struct NetMessageFailure;

struct NetworkConnectInfo {
    base::Ref<ClientNetworkConnection> Connection;
    std::string ToString() const;
};

/// How a connection ended. Without a close status it was aborted; the exception, if set, is the reason.
struct NetworkDisconnectInfo {
    base::Ref<ClientNetworkConnection> Connection;
    base::DateTime Timestamp; ///< in UTC
    std::optional<NetTransportCloseStatus> CloseStatus;
    std::optional<std::string> LocalDescription;  ///< the reason given by this side
    std::optional<std::string> RemoteDescription; ///< the reason given by the peer
    std::exception_ptr Exception;
    std::string ToString() const;
};

/// A connection between a client and a server, for use on either side. It can be opened only once: to connect again,
/// create a new one.
///
/// The network thread serialises and deserialises messages; large ones are deserialised in the thread pool, so that
/// they don't block other connections. Messages are handled one after the other on the context where the connection was
/// started, such as the main thread's. Actions passed to TryExecuteAsync run in the same queue. Of unordered messages
/// with PreserveNewest, only the newest of each class is kept while they wait.
///
/// However the connection ends, its users are notified on the context where it was started: requests fail, network
/// listeners are called, and then EventDisconnected is raised. It isn't raised if a handler of EventConnected has
/// failed, or if an error is raised because of ExceptionHandlePolicy::Throw. Call Disconnect or Dispose when you no
/// longer need a connection: it keeps itself alive while it is open.
class ClientNetworkConnection final : public NetworkSession {
public:
    /// A function that starts the connection by calling `run`. The task that `run` returns completes when the
    /// connection ends. If the function's own task ends first, the connection is closed with an internal error.
    using Lifetime = std::function<Duskel::Async::Task<>(ClientNetworkConnection& connection,
                                                         std::function<Duskel::Async::Task<>()> run)>;

    /// Without a `lifetime`, the connection starts by itself.
    explicit ClientNetworkConnection(base::Ref<INetClient> netClient, Lifetime lifetime = {});

    /// Raised when the connection is open, before any message is handled.
    ActionNative<NetworkConnectInfo> EventConnected;
    ActionNative<base::Ref<ClientNetworkConnection>> EventFailedToConnect;
    ActionNative<NetworkDisconnectInfo> EventDisconnected;
    /// Raised on the context for each sent message.
    ActionNative<base::Ref<ClientNetworkConnection>, base::Ref<CmdDesc>, NetMessageSendInfo> EventMessageSent;

    /// Fails with NetworkConnectException if the server can't be reached. If a listener of the connect events fails,
    /// closes the connection and fails with that error. May be called again if the server couldn't be reached.
    Duskel::Async::Task<> ConnectAsync(base::CancellationToken token = {});
    /// Like ConnectAsync, but reports the result only through events.
    void Connect();

    /// Sends waiting messages as long as the peer accepts any, closes the connection, and completes when everything has
    /// ended. In a handler or an action of this connection, it doesn't wait, since it would wait for itself.
    Duskel::Async::Task<> DisconnectAsync(NetTransportCloseStatus status, std::optional<std::string> description = {});
    void Disconnect(NetTransportCloseStatus status, std::optional<std::string> description = {}) override;
    /// Ignores all messages from the peer from now on, including waiting ones, and cancels running handlers. The
    /// connection still has to be closed.
    void StopListening();
    /// Aborts the connection, even while it is connecting. Completes when the transport has ended; the events follow
    /// later.
    Duskel::Async::Task<> DisposeAsync();
    /// Like DisposeAsync, but blocks the thread.
    void Dispose();
    /// Fails with NetLifetimeException if an internal error has ended the connection.
    Duskel::Async::Task<> WhenLifetimeCompleted();

    using Action = std::function<Duskel::Async::Task<>(ClientNetworkConnection&)>;
    /// The result if an action or a handler of this connection calls TryExecuteAsync. Rejected means that the call
    /// throws InvalidOperationException.
    enum class Nested : uint8_t { Rejected, RunsAtOnce };
    /// Runs the action in the same queue as the received messages. Returns false if it didn't run because the
    /// connection no longer handles anything.
    Duskel::Async::Task<bool> TryExecuteAsync(Action action, Nested nested = Nested::Rejected);

    /// Returns nullopt before the connection is open.
    std::optional<NetTransportState> TransportState() const;
    base::DateTime ConnectTimestamp() const override;
    const std::string& Url() const override;
    /// Cancelled as soon as the connection is aborted, usually on the network thread, so callbacks must not block.
    base::CancellationToken OnAborted() const;
    /// "ClientNetworkConnection { Id = 5, Url = wss://host/battle }"
    std::string ToString() const;

    /// A message that wasn't passed to the transport yet.
    struct UnsentMessage {
        base::Ref<SendMessageTask> Task;
        std::optional<Duskel::Async::Track> Unsent; ///< DisconnectAsync waits while this exists
    };
    struct ExternalAction;
    /// A message or an action that waits in the queue.
    struct AppContextAction {
        base::Ref<CmdDesc> Message;
        base::Ref<ExternalAction> External;
    };

private:
    Duskel::Async::Task<> DoSendAsync(base::Ref<CmdDesc> message, base::CancellationToken token,
                                      Outcome outcome) override;
    void OnNotHandled(const CmdDesc& message) override;
    bool OnHandleFailed(const CmdDesc& message, std::exception_ptr error,
                        const HandleFailure::Rejected* rejection) override;
    void Describe(base::Json& properties) const override;

    void Attach(base::Ref<INetTransport> transport);
    void Start();
    Duskel::Async::Task<> StartInLifetimeAsync();
    Duskel::Async::FireAndForget RunLifetimeAsync(Duskel::Async::TaskCompletionSource<> begun);
    Duskel::Async::FireAndForget EndLifetimeAsync();
    Duskel::Async::Task<> WhenSentAsync();
    Duskel::Async::Task<> CloseAsync(NetTransportCloseStatus status, std::optional<std::string> description);

    Duskel::Async::FireAndForget ReceiveMessagesAsync();
    void Receive(const NetMessageRaw& raw);
    void Refuse(const NetMessageRaw& raw, const NetMessageFailure& failure);

    Duskel::Async::FireAndForget SendMessagesAsync();
    bool TrySerialize(SendMessageTask& task, const CmdDesc& message, const NetMessageSendInfo& sendInfo) const;
    void OnSent(const base::Ref<CmdDesc>& message, const NetMessageSendInfo& sendInfo, size_t size);
    void FailUnsent(SendMessageTask& task, const CmdDesc& message) const;

    Duskel::Async::FireAndForget ExecuteAppContextActionsAsync();
    Duskel::Async::Task<> RunExternalAsync(base::Ref<ExternalAction> action);
    Duskel::Async::Task<> HandleActionsAsync();
    void DropActions();
    void RaiseDisconnected(std::exception_ptr& failure);
    NetworkDisconnectInfo MakeDisconnectInfo();

    INetTransport* Transport() const noexcept { return m_transport.load(std::memory_order_acquire); }
    /// Throws InvalidOperationException before the connection is open.
    INetTransport& ConnectedTransport() const;

    const base::Ref<INetClient> m_netClient;
    const Lifetime m_customLifetime;
    const Duskel::Async::TaskCompletionSource<> m_customLifetimeEnded;
    std::atomic<bool> m_hasBegun = false; // the custom lifetime has called `run`
    std::mutex m_transportMutex;          // protects against a transport that arrives during disposal
    bool m_isDisposed = false;
    base::CancellationSource m_whenDisposed;
    base::Ref<INetTransport> m_transportOwner;
    std::atomic<INetTransport*> m_transport = nullptr; // set once
    base::DateTime m_connectTimestamp;
    base::CancellationToken m_onAborted;
    std::optional<base::CancellationSource> m_ownAborted; // if the transport has no token of its own
    base::CancellationSource m_listeningEnded;            // cancelled when aborted or no longer listening

    Duskel::Async::Channel<UnsentMessage> m_sends;
    Duskel::Async::Tracker m_unsent;
    Duskel::Async::Channel<AppContextAction> m_actions;
    Duskel::Async::FlowMark m_isExecutingActions;
    bool m_allowHandling = true;            // until a message can't be handled
    std::atomic<bool> m_isListening = true; // until StopListening is called
    Duskel::Async::Tracker m_loops;
    Duskel::Async::TaskCompletionSource<> m_lifetime;
    std::exception_ptr m_startFailure; // an error of a connect listener
    std::exception_ptr m_lifetimeFailure;
};

}
