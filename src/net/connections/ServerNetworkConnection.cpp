/*
 * Runs a server's client connections and its status, which moves one way from Idle to Stopped. One
 * mutex guards both. Accept wraps a transport in a client connection, whose middleware passes
 * received messages on to the server's own pipeline and whose events are repeated on the server. A
 * waiting task takes the client off the list when it ends. Messages sent to the server itself are
 * copied by writing and reading them, and a missing or failing handler becomes a
 * NetMessageSendException.
 */
#include "net/connections/ServerNetworkConnection.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "net/core/BuiltInMessages.h"
#include "net/core/NetExceptions.h"
#include "net/core/NetMessageFraming.h"

namespace BX::Network {

using base::Format;
using base::Ref;
using Duskel::Async::CompletionOf;
using Duskel::Async::Task;

namespace {
/// A client that is already connected.
class AcceptedClient final : public INetClient {
public:
    explicit AcceptedClient(Ref<INetTransport> transport) : m_transport(std::move(transport)) {}
    const std::string& ConnectUrl() const noexcept override { return m_transport->Url(); }
    // Completes at once with the existing transport, so that the client connection can go through
    // its usual Connect. There is nothing left for the token to cancel.
    Task<Ref<INetTransport>> ConnectAsync(base::CancellationToken) override { return m_transport; }

private:
    const Ref<INetTransport> m_transport;
};
}

ServerNetworkConnection::ServerNetworkConnection() {
    HandlerClasses = base::Make<CmdHandlerContainer>();
    UseMiddleware([this](const Ref<CmdDesc>& message, const HandleNetMessage& next) {
        NetMessageHandleResult result = next(message).GetResult(); // the next step is the last one, which never waits
        // False for a message that the server has sent to itself, since CopyAsReceived gives it
        // the server's own Id. Its handlers then aren't raised here a second time.
        const bool isFromClient = message->ReceiveInfo().ConnectionId != Id;
        // The last step has called the handlers of the client's connection. Those of the server follow.
        if (isFromClient) result += TryRaiseConnectionHandlersAndResponses(message);
        return Task<NetMessageHandleResult>(result);
    });
}

base::DateTime ServerNetworkConnection::ConnectTimestamp() const {
    if (Status() == ServerNetworkStatus::Idle) throw base::InvalidOperationException("Not started.");
    return m_connectTimestamp;
}

const std::string& ServerNetworkConnection::Url() const {
    // Never destroyed, since other threads may still log it while the process ends.
    static const std::string& url = *new std::string("bx-network://loopback");
    return url;
}

// ---- Starting and stopping

ServerNetworkStatus ServerNetworkConnection::Status() const {
    std::lock_guard guard(m_clientsMutex);
    return m_status;
}

// Compares and changes under one lock, so only one of several callers wins. If two threads stop a
// started server, the first moves it to IsStopping, and the second finds that status and gets
// false.
bool ServerNetworkConnection::TryChangeStatus(ServerNetworkStatus from, ServerNetworkStatus to) {
    std::lock_guard guard(m_clientsMutex);
    if (m_status != from) return false;
    m_status = to;
    return true;
}

void ServerNetworkConnection::Start() {
    using enum ServerNetworkStatus;
    if (!TryChangeStatus(Idle, IsStarting)) throw base::InvalidOperationException("Already started.");
    m_connectTimestamp = base::Clock::Device().Now();
    SetConnected();
    // Can't fail, since StopAsync does nothing before Started. From here on, Accept keeps new
    // clients.
    TryChangeStatus(IsStarting, Started);
    CallUserCode([&] { EventConnectionStarted.SafeInvoke(); }, "Failed to execute EventConnectionStarted.");
}

Task<> ServerNetworkConnection::StopAsync(NetTransportCloseStatus status, std::optional<std::string> description) {
    using enum ServerNetworkStatus;
    // A repeated call, or one before Started, completes at once and raises no event.
    if (!TryChangeStatus(Started, IsStopping)) co_return;
    // Copied after the status has changed. Accept checks the status under the same mutex, so each
    // client is either in this copy or turned away there. The copy also stays intact while ended
    // clients are removed from m_clients.
    const std::vector<Ref<ClientNetworkConnection>> clients = ClientConnections();
    std::vector<Task<>> lifetimes;
    for (const auto& client : clients) {
        client->Disconnect(status, description);
        lifetimes.push_back(client->WhenLifetimeCompleted());
    }
    const Task<> allHaveEnded = Duskel::Async::WhenAll(std::move(lifetimes));
    const base::CancellationSource timeout;
    timeout.CancelAfter(std::chrono::seconds(1));
    // Gives the clients a second to close in an orderly way. The timeout ends only this wait:
    // allHaveEnded itself isn't cancelled, and is awaited again below.
    co_await CompletionOf(WithCancellation(allHaveEnded, timeout.Token()));
    for (const auto& client : clients) Duskel::Async::Ignore(client->DisposeAsync());
    co_await CompletionOf(allHaveEnded);
    SetDisconnected(description.value_or(""));
    // Set before the event is raised, so that its subscribers already see Stopped.
    TryChangeStatus(IsStopping, Stopped);
    CallUserCode([&] { EventConnectionStopped.SafeInvoke(); }, "Failed to execute EventConnectionStopped.");
}

void ServerNetworkConnection::Disconnect(NetTransportCloseStatus status, std::optional<std::string> description) {
    Duskel::Async::Ignore(StopAsync(status, std::move(description)));
}

// ---- Clients

std::vector<Ref<ClientNetworkConnection>> ServerNetworkConnection::ClientConnections() const {
    std::lock_guard guard(m_clientsMutex);
    return m_clients;
}

Ref<ClientNetworkConnection> ServerNetworkConnection::Accept(Ref<INetTransport> transport) {
    const auto client = base::Make<ClientNetworkConnection>(base::Make<AcceptedClient>(std::move(transport)));
    // Has to come before Connect, or the first messages and events of the client could bypass the
    // server.
    Configure(*client);
    client->Connect();
    std::unique_lock guard(m_clientsMutex);
    const bool isOpen = m_status == ServerNetworkStatus::Started;
    if (isOpen) m_clients.push_back(client);
    // Must be released first: if the client has already ended, RemoveWhenEndedAsync may continue
    // at once and lock the same mutex, which isn't recursive. Such a client is still removed,
    // since it was added before that call.
    guard.unlock();
    if (isOpen)
        RemoveWhenEndedAsync(base::Weak(this), client, client->WhenLifetimeCompleted());
    else
        client->Disconnect(NetTransportCloseStatus::EndpointUnavailable);
    return client;
}

void ServerNetworkConnection::Configure(ClientNetworkConnection& client) {
    client.ExceptionHandlePolicy = ExceptionHandlePolicy;
    client.HandlerClasses = HandlerClasses;
    // Both references are weak. The client owns this middleware and the server's list owns the
    // client, so strong ones would form cycles that keep them alive.
    client.UseMiddleware(
        [server = base::Weak(this), client = base::Weak(&client)](Ref<CmdDesc> message, const HandleNetMessage& next) {
            const auto lockedServer = server.Lock();
            if (const auto sender = lockedServer ? client.Lock() : nullptr)
                lockedServer->MeasurePing(*sender, *message);
            // While the server exists, next isn't called, and the message goes through the
            // server's middlewares instead. Without a server, the client's connection handles it
            // alone.
            return lockedServer ? lockedServer->TryHandle(std::move(message)) : next(std::move(message));
        });
    client.EventConnected += Method<&ServerNetworkConnection::OnClientConnected>(this);
    client.EventDisconnected += Method<&ServerNetworkConnection::OnClientDisconnected>(this);
    client.EventMessageSent += Method<&ServerNetworkConnection::OnClientMessageSent>(this);
}

namespace {
/// Attached to a client's connection.
struct PingTime : base::Object {
    std::atomic<base::TimeSpan> SentAt{};
    // Starts at -1, which no measured time equals, so the first result is reported even if it is
    // 0.
    std::atomic<int32_t> Milliseconds = -1;
};
}

void ServerNetworkConnection::MeasurePing(ClientNetworkConnection& client, const CmdDesc& received) {
    const bool isAnswer = dynamic_cast<const CmdPingAnswerDesc*>(&received);
    if (!isAnswer && !dynamic_cast<const CmdPingDesc*>(&received)) return;
    CallUserCode([&] { EventCmdPingOrPingAnswerReceived.SafeInvoke(Ref(&client), &received.TypeInfo()); },
                 "Failed to execute EventCmdPingOrPingAnswerReceived.");
    // Null for a CmdPingDesc, which has no time to measure, and for an answer from a client that
    // was never sent one, since OnClientMessageSent attaches the PingTime.
    const auto ping = isAnswer ? client.Data.Find<PingTime>() : nullptr;
    if (!ping) return;
    // Fractions are cut off: a ping sent at 12.0 s and answered at 12.0427 s gives 42. If the
    // previous result was 42 too, the exchange below returns it and no event is raised.
    const auto time = static_cast<int32_t>((base::Clock::Device().Elapsed() - ping->SentAt.load()).TotalMilliseconds());
    if (ping->Milliseconds.exchange(time) == time) return;
    CallUserCode([&] { EventClientPingChanged.SafeInvoke(Ref(&client), time); },
                 "Failed to execute EventClientPingChanged.");
}

void ServerNetworkConnection::OnClientConnected(const NetworkConnectInfo& info) {
    CallUserCode([&] { EventClientConnected.SafeInvoke(info); }, "Failed to execute EventClientConnected.");
}

void ServerNetworkConnection::OnClientDisconnected(const NetworkDisconnectInfo& info) {
    CallUserCode([&] { EventClientDisconnected.SafeInvoke(info); }, "Failed to execute EventClientDisconnected.");
}

void ServerNetworkConnection::OnClientMessageSent(const Ref<ClientNetworkConnection>& client,
                                                  const Ref<CmdDesc>& message, const NetMessageSendInfo& sendInfo) {
    // The time is taken before the event is raised, so that the time its subscribers need isn't
    // missing from the ping.
    if (dynamic_cast<const CmdPingDesc*>(message.Get()))
        client->Data.Get<PingTime>()->SentAt = base::Clock::Device().Elapsed();
    CallUserCode([&] { EventMessageSent.SafeInvoke(client, message, sendInfo); },
                 "Failed to execute EventMessageSent for message {NetMessageTypeInfo}.", message->TypeInfo());
}

/// Holds only weak references while it waits. It continues on the server's thread, which may never run again after the
/// server has stopped. With strong references, the queue of that thread and the server would keep each other alive.
Duskel::Async::FireAndForget ServerNetworkConnection::RemoveWhenEndedAsync(base::Weak<ServerNetworkConnection> server,
                                                                           base::Weak<ClientNetworkConnection> client,
                                                                           Task<> end) {
    co_await CompletionOf(std::move(end));
    const auto lockedServer = server.Lock();
    const auto ended = client.Lock(); // declared before the guard, so that the client isn't destroyed under the mutex
    if (!lockedServer) co_return;
    std::lock_guard guard(lockedServer->m_clientsMutex);
    // While the list holds the client, it is alive and the weak reference can be locked. If ended
    // is null, the client has left the list already and nothing matches.
    std::erase(lockedServer->m_clients, ended);
}

// ---- Messages to the server itself

Task<> ServerNetworkConnection::DoSendAsync(Ref<CmdDesc> message, base::CancellationToken token, Outcome outcome) {
    // The token counts only up to here. Once the handling has begun, it is no longer looked at.
    if (token.IsCancellationRequested()) return Duskel::Async::CanceledValTask(std::move(token));
    return HandleCopyAsync(std::move(message), outcome);
}

Task<> ServerNetworkConnection::HandleCopyAsync(Ref<CmdDesc> message, Outcome outcome) {
    try {
        // The copy is made inside the try block, so a message that can't be copied fails in the
        // same way as one without a handler.
        co_await Duskel::Async::OnThreadPool(HandleAsync(CopyAsReceived(*message)));
    } catch (const NetMessageSendException&) {
        // Without a caller that waits for the result, the log is the only place where the failure
        // shows up.
        if (outcome == Outcome::Awaited) throw;
        Logger().Error(std::current_exception(), "Failed to send network message.");
    }
}

static std::string DescribeFailure(const NetMessageFailure& failure, const CmdDesc& message) {
    switch (failure.Kind) {
        using enum NetMessageFailureKind;
    case OnWrite:
        return Format("Failed to serialize network message: WriteTo method failed with exception {0}.\nmessage: {1}",
                      base::ErrorTypeName(failure.Exception), message);
    // WriteTo and ReadFrom disagree here: if one writes 12 bytes and the other takes 8, the text
    // reports 4.
    case BytesLeft:
        return Format("Failed to deserialize loopback message: message successfully read, but {0} extra bytes "
                      "left.\n{1}",
                      failure.BytesCount, message);
    default:
        return Format("Failed to deserialize loopback message: ReadFrom method failed with {0}\n{1}",
                      base::ErrorTypeName(failure.Exception), message);
    }
}

Ref<CmdDesc> ServerNetworkConnection::CopyAsReceived(const CmdDesc& message) {
    // A handler that wants to pass on a message it has received must therefore send a new one.
    if (message.IsReceived())
        throw NetMessageSendException(Format("Message {0} has already used as received message.", message.TypeInfo()));
    NetMessageFailure failure;
    Ref<CmdDesc> copy = NetMessageModule::TryCopy(message, failure);
    if (!copy) throw NetMessageSendException(DescribeFailure(failure, message), failure.Exception);
    copy->InitializeSendInfo(NetMessageSendInfo({}, base::Clock::Device().UtcNow()));
    // The Id marks the copy as the server's own for the middleware in the constructor.
    // InitializeReceiveInfo adds the time.
    copy->InitializeReceiveInfo(
        {.Connection = base::Weak<NetworkConnection>(this), .ConnectionId = Id, .IsLoopback = true});
    return copy;
}

void ServerNetworkConnection::OnNotHandled(const CmdDesc& message) {
    throw NetMessageSendException(
        Format("Failed to receive network message {0}. No handlers found.", message.TypeInfo()));
}

// Never returns. A rejection by a handler isn't told apart from other errors: both make the
// sending fail, with the original error attached.
bool ServerNetworkConnection::OnHandleFailed(const CmdDesc& message, std::exception_ptr error,
                                             const HandleFailure::Rejected*) {
    throw NetMessageSendException(Format("Failed to handle received message {0}.", message.TypeInfo()),
                                  std::move(error));
}

}
