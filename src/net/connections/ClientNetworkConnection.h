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

/// How a connection ended. Without a close status it was aborted, and the error, if there is one, tells why.
struct NetworkDisconnectInfo {
    base::Ref<ClientNetworkConnection> Connection;
    base::DateTime Timestamp; ///< universal time
    std::optional<NetTransportCloseStatus> CloseStatus;
    std::optional<std::string> LocalDescription;  ///< what this side gave as the reason
    std::optional<std::string> RemoteDescription; ///< and the peer
    std::exception_ptr Exception;
    std::string ToString() const;
};

/// A connection to one server. It serves once: who wants to connect again makes a new one.
///
/// The network thread writes and reads the bytes of messages; large ones are read in the thread pool, so that they hold
/// up no other connection. Messages are handled one after the other on the context where the connection was started,
/// which is the main thread's; so are the actions given to TryExecuteAsync, in the same queue. Of messages with
/// PreserveNewest that don't travel in order, only the newest of a class counts while they wait.
///
/// However it ends, everybody is told: requests fail, the listeners hear it, and then EventDisconnected is raised, all
/// on that context. Only an error that the policy Throw raises takes the place of EventDisconnected. Whoever is done
/// with a connection calls Disconnect or Dispose; while it is open it keeps itself alive.
class ClientNetworkConnection final : public NetworkSession {
public:
    /// Calls `run` to begin, which gives a task that ends with the connection. The connection also ends, with an
    /// internal error, when this function's own task does.
    using Lifetime = std::function<Duskel::Async::Task<>(ClientNetworkConnection& connection,
                                                         std::function<Duskel::Async::Task<>()> run)>;

    /// Without a lifetime of its own it begins and ends by itself.
    explicit ClientNetworkConnection(base::Ref<INetClient> netClient, Lifetime lifetime = {});

    /// Raised when it is open, before any message is handled.
    ActionNative<NetworkConnectInfo> EventConnected;
    ActionNative<base::Ref<ClientNetworkConnection>> EventFailedToConnect;
    ActionNative<NetworkDisconnectInfo> EventDisconnected;
    /// Raised on the context for each message that was sent.
    ActionNative<base::Ref<ClientNetworkConnection>, base::Ref<CmdDesc>, NetMessageSendInfo> EventMessageSent;

    /// Fails with NetworkConnectException when the server can't be reached, and with the error of who was told that it
    /// is connected; then it is closed again. After a failure to reach the server it may be called once more.
    Duskel::Async::Task<> ConnectAsync(base::CancellationToken token = {});
    /// The same for who waits for the events.
    void Connect();

    /// Sends what waits, as long as the peer takes any of it, closes the connection and ends when all is over. Inside a
    /// handler or an action of this very connection it doesn't wait, since it would wait for itself.
    Duskel::Async::Task<> DisconnectAsync(NetTransportCloseStatus status, std::optional<std::string> description = {});
    void Disconnect(NetTransportCloseStatus status, std::optional<std::string> description = {}) override;
    /// For whom a server throws out: from now on nothing counts that the peer says or has said. What waits isn't
    /// handled, and what is under way for him hears that he has gone. The connection is still to be closed.
    void StopListening();
    /// Aborts it, also while it still connects. Ends when the transport has ended; the events follow.
    Duskel::Async::Task<> DisposeAsync();
    /// The same, and blocks the thread until then.
    void Dispose();
    /// Fails with NetLifetimeException when the connection ended by an error of its own.
    Duskel::Async::Task<> WhenLifetimeCompleted();

    using Action = std::function<Duskel::Async::Task<>(ClientNetworkConnection&)>;
    /// What happens with an action that an action or a handler of the same connection wants to run.
    enum class Nested : uint8_t { Rejected, RunsAtOnce };
    /// Runs it in one queue with the received messages. False when it didn't run, since the connection handles no more.
    Duskel::Async::Task<bool> TryExecuteAsync(Action action, Nested nested = Nested::Rejected);

    /// None before it was connected.
    std::optional<NetTransportState> TransportState() const;
    base::DateTime ConnectTimestamp() const override;
    const std::string& Url() const override;
    /// Cancelled as soon as it is aborted, mostly on the network thread: a callback there must not wait.
    base::CancellationToken OnAborted() const;
    /// "ClientNetworkConnection { Id = 5, Url = wss://host/battle }"
    std::string ToString() const;

    /// A message that the transport doesn't have yet.
    struct UnsentMessage {
        base::Ref<SendMessageTask> Task;
        std::optional<Duskel::Async::Track> Unsent;
    };
    struct ExternalAction;
    /// What waits for its turn on the context: a message, or an action.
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
    void TellDisconnected(std::exception_ptr& failure);
    NetworkDisconnectInfo MakeDisconnectInfo();

    INetTransport* Transport() const noexcept { return m_transport.load(std::memory_order_acquire); }
    INetTransport& ConnectedTransport() const;

    const base::Ref<INetClient> m_netClient;
    const Lifetime m_ownLifetime;
    const Duskel::Async::TaskCompletionSource<> m_ownLifetimeEnded;
    std::atomic<bool> m_hasBegun = false;
    std::mutex m_transportMutex; // for its arrival while the connection is disposed
    bool m_isDisposed = false;
    base::CancellationSource m_whenDisposed;
    base::Ref<INetTransport> m_transportOwner;
    std::atomic<INetTransport*> m_transport = nullptr; // set once
    base::DateTime m_connectTimestamp;
    base::CancellationToken m_onAborted;
    std::optional<base::CancellationSource> m_ownAborted; // when the transport doesn't tell
    base::CancellationSource m_unheard;                   // aborted, or nobody listens any more

    Duskel::Async::Channel<UnsentMessage> m_sends;
    Duskel::Async::Tracker m_unsent;
    Duskel::Async::Channel<AppContextAction> m_actions;
    Duskel::Async::FlowMark m_isExecutingActions;
    bool m_allowHandling = true;
    std::atomic<bool> m_isListening = true;
    Duskel::Async::Tracker m_loops;
    Duskel::Async::TaskCompletionSource<> m_lifetime;
    std::exception_ptr m_startFailure; // of who was told that it is connected
    std::exception_ptr m_lifetimeFailure;
};

}
