#include "net/connections/ClientNetworkConnection.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/Json.h"
#include "base/Text.h"
#include "base/Unhandled.h"
#include "net/connections/ClientActions.h"
#include "net/connections/NewestOnly.h"
#include "net/core/MPLogger.h"
#include "net/core/NetExceptions.h"
#include "net/core/NetMessageFraming.h"
#include "net/core/NetworkThread.h"
#include "net/core/PooledTask.h"

// The part of a client connection that connects, disconnects, sends and receives. ClientActions.cpp handles the
// received messages and reports the end.

namespace BX::Network {

using base::Format;
using base::Ref;
using Duskel::Async::CompletionOf;
using Duskel::Async::FireAndForget;
using Duskel::Async::FlowScope;
using Duskel::Async::Ignore;
using Duskel::Async::NoAsyncContexts;
using Duskel::Async::OnThreadPool;
using Duskel::Async::Task;
using Duskel::Async::Track;
using Duskel::Async::Wait;

// ---- Descriptions

namespace {
base::Json LinesOf(const std::exception_ptr& error) {
    base::Json::Array lines;
    const std::string text = base::Replace(base::ErrorText(error), "\r\n", "\n");
    for (const std::string_view line : base::Split(text, "\n")) lines.emplace_back(line);
    return lines;
}
}

std::string NetworkConnectInfo::ToString() const {
    base::Json json;
    json.Set("ConnectionId", Connection->Id);
    json.Set("Url", Connection->Url());
    json.Set("Timestamp", Connection->ConnectTimestamp().ToString(base::DateTime::Iso8601));
    return json.ToString(base::JsonWriter::Layout::Indented);
}

std::string NetworkDisconnectInfo::ToString() const {
    base::Json json;
    json.Set("SessionId", Connection->Id);
    json.Set("Timestamp", Timestamp.ToString("yyyy-MM-ddTHH:mm:ss.FFFFFFF+00:00"));
    json.Set("CloseStatus", CloseStatus ? base::EnumText(*CloseStatus) : "Aborted");
    if (LocalDescription) json.Set("LocalDescription", *LocalDescription);
    if (RemoteDescription) json.Set("RemoteDescription", *RemoteDescription);
    if (Exception) json.Set("Exception", LinesOf(Exception));
    return json.ToString(base::JsonWriter::Layout::Indented);
}

ClientNetworkConnection::ClientNetworkConnection(Ref<INetClient> netClient, Lifetime lifetime)
    : m_netClient(std::move(netClient)), m_customLifetime(std::move(lifetime)) {}

void ClientNetworkConnection::Describe(base::Json& properties) const {
    NetworkSession::Describe(properties);
    const INetTransport* transport = Transport();
    if (!transport) return;
    properties.Set("TransportState", transport->State().ToJson());
    properties.Set("Url", transport->Url());
}

std::string ClientNetworkConnection::ToString() const {
    const INetTransport* transport = Transport();
    return Format("ClientNetworkConnection {{ Id = {0}{1} }}", Id, transport ? ", Url = " + transport->Url() : "");
}

INetTransport& ClientNetworkConnection::ConnectedTransport() const {
    INetTransport* transport = Transport();
    if (!transport) throw base::InvalidOperationException("Not connected.");
    return *transport;
}

std::optional<NetTransportState> ClientNetworkConnection::TransportState() const {
    const INetTransport* transport = Transport();
    return transport ? std::optional(transport->State()) : std::nullopt;
}
// ConnectedTransport throws before the connection is open.
base::DateTime ClientNetworkConnection::ConnectTimestamp() const { return ConnectedTransport(), m_connectTimestamp; }
const std::string& ClientNetworkConnection::Url() const { return ConnectedTransport().Url(); }
base::CancellationToken ClientNetworkConnection::OnAborted() const { return ConnectedTransport(), m_onAborted; }

// ---- Connecting and disconnecting

Task<> ClientNetworkConnection::ConnectAsync(base::CancellationToken token) {
    if (Transport()) throw base::InvalidOperationException("Already connected.");
    const std::string& url = m_netClient->ConnectUrl();
    try {
        Logger().Information("Connecting to {Url}.", url);
        const base::CancellationSource attempt{token, m_whenDisposed.Token()};
        Attach(co_await m_netClient->ConnectAsync(attempt.Token()));
        Logger().Information("Connected to {Url}", url);
        if (m_customLifetime)
            co_await StartInLifetimeAsync();
        else
            Start();
    } catch (const NetLifetimeException&) { // the connection itself was successful
        throw;
    } catch (...) {
        Logger().Warning(std::current_exception(), "Failed to connect to {Url}.", url);
        EventFailedToConnect.SafeInvoke(Ref(this));
        throw;
    }
}

static FireAndForget ConnectUnobserved(Task<> connecting) {
    try {
        co_await std::move(connecting);
    } catch (const NetworkConnectException&) { // EventFailedToConnect has reported it
    } catch (const base::OperationCanceledException&) {
    }
}
void ClientNetworkConnection::Connect() { ConnectUnobserved(ConnectAsync()); }

void ClientNetworkConnection::Attach(Ref<INetTransport> transport) {
    std::unique_lock guard(m_transportMutex);
    if (m_isDisposed || m_transportOwner) {
        guard.unlock();
        Ignore(transport->DisposeAsync()); // this connection was disposed or connected in the meantime
        throw base::OperationCanceledException();
    }
    m_connectTimestamp = base::Clock::Device().Now();
    m_onAborted = transport->OnAborted();
    if (!m_onAborted.CanBeCanceled()) m_onAborted = m_ownAborted.emplace().Token();
    m_listeningEnded = base::CancellationSource({m_onAborted});
    m_transportOwner = std::move(transport);
    m_transport.store(m_transportOwner.Get(), std::memory_order_release);
}

void ClientNetworkConnection::Start() {
    try {
        EventConnected.SafeInvoke({Ref(this)});
        SetConnected();
    } catch (...) { // rethrown below, after starting the functions that close the connection
        m_startFailure = std::current_exception();
    }
    {
        const FlowScope ownActions(m_isExecutingActions);
        ExecuteAppContextActionsAsync();
    }
    const NoAsyncContexts noContexts;
    SendMessagesAsync();
    ReceiveMessagesAsync();
    EndLifetimeAsync();
    if (m_startFailure) std::rethrow_exception(m_startFailure);
}

Task<> ClientNetworkConnection::StartInLifetimeAsync() {
    const Duskel::Async::TaskCompletionSource<> begun;
    RunLifetimeAsync(begun);
    co_await begun.Task(); // also completes if the lifetime ends without calling `run`
    if (!m_hasBegun) co_await WhenLifetimeCompleted();
}

FireAndForget ClientNetworkConnection::RunLifetimeAsync(Duskel::Async::TaskCompletionSource<> begun) {
    const auto run = [this, begun] {
        m_hasBegun = true;
        Start();
        begun.TrySetResult();
        return m_loops.WhenCompleted();
    };
    try {
        co_await OnThreadPool(m_customLifetime(*this, run));
    } catch (...) {
        m_lifetimeFailure = std::current_exception();
    }
    // Does nothing after a normal end, since the connection is already closed then.
    co_await OnThreadPool(Transport()->TryClose(NetTransportCloseStatus::InternalError, "LifetimeInternalError"));
    if (!m_hasBegun) EndLifetimeAsync();
    m_customLifetimeEnded.TrySetResult();
    begun.TrySetResult();
}

FireAndForget ClientNetworkConnection::EndLifetimeAsync() {
    co_await m_loops.WhenCompleted();
    FailRequests(MakeDisconnectInfo().ToString()); // after an error, some may still be waiting
    co_await CompletionOf(DisposeAsync());
    if (m_customLifetime) co_await OnThreadPool(m_customLifetimeEnded.Task());
    m_lifetime.SetResult();
}

Task<> ClientNetworkConnection::WhenLifetimeCompleted() {
    co_await OnThreadPool(m_lifetime.Task());
    const std::exception_ptr& failure = m_startFailure ? m_startFailure : m_lifetimeFailure;
    if (failure)
        throw NetLifetimeException(Format("Lifetime of {0} thrown {1}.", *this, base::ErrorTypeName(failure)), failure);
}

Task<> ClientNetworkConnection::DisconnectAsync(NetTransportCloseStatus status,
                                                std::optional<std::string> description) {
    ConnectedTransport();
    if (description && description->size() > MaxDescriptionSize)
        throw base::ArgumentException(
            "The UTF8-representation of the disconnect description must not be longer than 123 bytes.", "description");
    Task<> closing = CloseAsync(status, std::move(description));
    if (!m_isExecutingActions.IsSet()) return closing;
    Ignore(std::move(closing)); // a handler or an action would wait for itself
    return {};
}

/// Completes when everything is sent, or when the peer no longer accepts anything.
Task<> ClientNetworkConnection::WhenSentAsync() {
    const Task<> sent = m_unsent.WhenCompleted();
    for (std::optional<uint64_t> previousBytes; !sent.IsCompleted();) {
        const uint64_t sentBytes = Transport()->SentBytes();
        if (std::exchange(previousBytes, sentBytes) == sentBytes) co_return;
        const base::CancellationSource limit;
        limit.CancelAfter(std::chrono::seconds(5));
        co_await CompletionOf(WithCancellation(sent, limit.Token()), Duskel::Async::ResumeOn::AnyThread);
    }
}

Task<> ClientNetworkConnection::CloseAsync(NetTransportCloseStatus status, std::optional<std::string> description) {
    co_await OnThreadPool(WhenSentAsync());
    co_await OnThreadPool(Transport()->TryClose(status, std::move(description)));
    co_await OnThreadPool(WhenLifetimeCompleted());
}

void ClientNetworkConnection::Disconnect(NetTransportCloseStatus status, std::optional<std::string> description) {
    Ignore(DisconnectAsync(status, std::move(description)));
}

void ClientNetworkConnection::StopListening() {
    m_isListening = false;
    m_listeningEnded.Cancel();
}

Task<> ClientNetworkConnection::DisposeAsync() {
    std::unique_lock guard(m_transportMutex);
    if (std::exchange(m_isDisposed, true)) return {};
    const Ref<INetTransport> transport = m_transportOwner;
    guard.unlock();
    const NoAsyncContexts noContexts;
    if (transport) return transport->DisposeAsync();
    m_whenDisposed.Cancel();
    m_lifetime.SetResult(); // the connection will never start
    return {};
}

void ClientNetworkConnection::Dispose() { Wait(DisposeAsync()); }

// ---- Receiving

/// Large messages are read on another thread, since all connections would have to wait otherwise. Compressed messages
/// count as large, since their final size isn't known in advance.
static bool IsLarge(const NetMessageRaw& raw) {
    constexpr size_t MaxSmallSize = 16 << 10;
    return raw.Bytes.Size() > MaxSmallSize || NetMessageModule::IsCompressed(raw.Bytes.Written());
}

FireAndForget ClientNetworkConnection::ReceiveMessagesAsync() {
    const Track track = m_loops.Track();
    co_await NetworkThread::Enter(); // the transport runs on this thread too, so it doesn't have to wake another one
    auto& received = Transport()->ReceivedMessages();
    while (co_await received.WaitToReadAsync())
        for (Ref<NetMessageRaw> raw; received.TryRead(raw);) {
            if (IsLarge(*raw)) co_await OnThreadPool(Duskel::Async::Yield());
            base::Unhandled::Run(base::UnhandledKind::PoolJob, [&] { Receive(*raw); });
            co_await NetworkThread::Enter();
        }
    Logger().Information("Finished receiving the messages.");
    m_sends.Complete();
    if (m_ownAborted && Transport()->State().Status == NetTransportStatus::Aborted) m_ownAborted->Cancel();
}

void ClientNetworkConnection::Receive(const NetMessageRaw& raw) {
    NetMessageFailure failure;
    Ref<CmdDesc> message = NetMessageModule::TryDeserializeNetMessage(raw, failure);
    if (!message) return Refuse(raw, failure);
    message->InitializeReceiveInfo(
        {.Connection = base::Weak<NetworkConnection>(this), .ConnectionId = Id, .OnAborted = m_listeningEnded.Token()});
    const NetMessageTypeInfo& type = message->TypeInfo();
    if (Logger().IsEnabled(type.ReceivedEventLevel) && !MPLogger::IsTrapped<&IMPLogFilter::IsTrapCmdReceived>(*message))
        CreateMessageLogger(message).Write(type.ReceivedEventLevel, "Received message.");
    TrafficConsumer->OnMessageReceived(type, raw.Bytes.Size());
    m_actions.TryWrite({std::move(message), nullptr});
}

/// Starts closing, but doesn't wait for the end: the caller has to keep receiving, or the transport's full queue would
/// prevent it from reading the peer's answer.
void ClientNetworkConnection::Refuse(const NetMessageRaw& raw, const NetMessageFailure& failure) {
    std::string reason;
    const auto refuse = [&](std::string description, std::string_view why, const auto&... values) {
        Logger().Error(failure.Exception, "Failed to deserialize received message" + std::string(why), values...);
        reason = std::move(description);
    };
    const std::string type = failure.MessageTypeInfo ? failure.MessageTypeInfo->ToString() : "";
    switch (failure.Kind) {
        using enum NetMessageFailureKind;
    case MessageTypeNotKnown:
        refuse(Format("MsgTypeNotKnown {0}", failure.TypeId), ": type id {MsgTypeId} is not known.", failure.TypeId);
        break;
    case InvalidTimestamp: refuse("MsgTimestampNotValid", ": send timestamp is not valid."); break;
    case OnRead: refuse("MsgReadFailure " + type, " {MsgInfo}: ReadFrom method failed with exception.", type); break;
    case BytesLeft:
        refuse(Format("MsgBytesLeft {0} {1}", type, failure.BytesCount),
               " {MsgInfo}: message successfully read, but {BytesCount} extra bytes left.", type, failure.BytesCount);
        break;
    default: refuse("MsgNotEnoughBytes", ": not enough bytes - {BytesCount}.", raw.Bytes.Size());
    }
    Ignore(Transport()->TryClose(NetTransportCloseStatus::ProtocolError, std::move(reason)));
}

// ---- Sending

namespace {
/// Raises EventMessageSent.
class SentMessage final : public PooledTask<SentMessage, ClientNetworkConnection::ExternalAction> {
public:
    static Ref<SentMessage> Rent(Ref<CmdDesc> message, const NetMessageSendInfo& sendInfo) {
        auto sent = Acquire();
        sent->m_message = std::move(message);
        sent->m_sendInfo = sendInfo;
        return sent;
    }
    Task<> Run(ClientNetworkConnection& connection) override {
        connection.EventMessageSent.SafeInvoke(Ref(&connection), m_message, m_sendInfo);
        return {};
    }

private:
    void ReleaseResources() noexcept override { m_message = nullptr; }

    Ref<CmdDesc> m_message;
    NetMessageSendInfo m_sendInfo;
};
}

// NewestOnly calls these two functions.

static const NetMessageTypeInfo* ReplaceableType(const ClientNetworkConnection::UnsentMessage& message) {
    const NetMessageTypeInfo& type = message.Task->MessageType();
    return IsReplaceable(message.Task->DeliveryMethod(), type.DefaultSendModes) ? &type : nullptr;
}
/// Replaces the older message with the newer one, and reports the older one as done to its sender.
static void KeepNewer(ClientNetworkConnection::UnsentMessage& waiting, ClientNetworkConnection::UnsentMessage arrived) {
    if (waiting.Task->TryCapture()) waiting.Task->Complete();
    waiting = std::move(arrived);
}

/// Called when the connection has ended. If no caller waits for the message, drops it without logging: servers use
/// ClientNetworkConnection too, and may still have many messages for a client that has gone.
template <class F> static void GiveUp(SendMessageTask& task, F reason) {
    if (task.LogsTo) // only set if nobody waits
        task.Complete();
    else
        task.Fail(NetMessageSendException(reason()));
}

Task<> ClientNetworkConnection::DoSendAsync(Ref<CmdDesc> message, base::CancellationToken token, Outcome outcome) {
    if (token.IsCancellationRequested()) return Duskel::Async::CanceledValTask(std::move(token));
    const auto task = SendMessageTask::Rent(std::move(message), std::move(token));
    if (outcome == Outcome::Logged) task->LogsTo = Ref<const NetworkConnection>(this);
    const INetTransport* transport = Transport();
    if (!transport) {
        task->Fail(NetMessageSendException(Format(
            "Failed to send network message to connection {0}. Not connected.\nmessage: {1}", *this, *task->Message)));
    } else {
        task->RegisterCancellation();
        if (!m_sends.TryWrite({task, m_unsent.Track()}) && task->TryCapture())
            GiveUp(*task, [&] {
                return Format(
                    "Failed to send network message to connection {0}. It is closed.\nstate: {1}\nmessage: {2}", *this,
                    transport->State(), *task->Message);
            });
    }
    return task->AsValueTask();
}

FireAndForget ClientNetworkConnection::SendMessagesAsync() {
    const Track track = m_loops.Track();
    co_await NetworkThread::Enter();
    NewestOnly<UnsentMessage> waiting(m_sends);
    while (co_await m_sends.WaitToReadAsync())
        for (UnsentMessage next; waiting.TryRead(next);) {
            const Ref<SendMessageTask>& task = next.Task;
            try {
                if (!task->TryCapture()) continue;
                const Ref<CmdDesc> message = std::move(task->Message);
                const NetMessageSendInfo sendInfo(message->TypeInfo().DefaultSendModes, base::Clock::Device().UtcNow());
                if (!TrySerialize(*task, *message, sendInfo)) continue;
                const size_t size = task->Bytes->Bytes.Size();
                task->RegisterCancellation();
                if (co_await Transport()->PushSendMessageTaskAsync(task))
                    OnSent(message, sendInfo, size);
                else if (task->TryCapture())
                    FailUnsent(*task, *message);
            } catch (...) { // the messages after it still have to be sent
                base::Unhandled::Report(base::UnhandledKind::PoolJob, std::current_exception());
            }
        }
    Logger().Information("Finished sending the messages.");
    m_actions.Complete();
}

bool ClientNetworkConnection::TrySerialize(SendMessageTask& task, const CmdDesc& message,
                                           const NetMessageSendInfo& sendInfo) const {
    NetMessageFailure failure;
    task.Bytes = NetMessageRaw::Rent(task.DeliveryMethod(), task.SequenceChannel());
    if (NetMessageModule::TrySerialize(message, sendInfo, task.Bytes->Bytes, failure)) return true;
    task.Fail(NetMessageSendException(
        Format("Failed to serialize network message. WriteTo method failed with exception {0}.\n{1}",
               base::ErrorTypeName(failure.Exception), message),
        failure.Exception));
    return false;
}

void ClientNetworkConnection::OnSent(const Ref<CmdDesc>& message, const NetMessageSendInfo& sendInfo, size_t size) {
    const NetMessageTypeInfo& type = message->TypeInfo();
    if (Logger().IsEnabled(type.SentEventLevel) && !MPLogger::IsTrapped<&IMPLogFilter::IsTrapCmdSended>(*message))
        CreateMessageLogger(message).Write(type.SentEventLevel, "Sent message.");
    TrafficConsumer->OnMessageSent(type, size);
    if (!EventMessageSent) return;
    m_actions.TryWrite({nullptr, SentMessage::Rent(message, sendInfo)});
}

void ClientNetworkConnection::FailUnsent(SendMessageTask& task, const CmdDesc& message) const {
    GiveUp(task, [&] {
        return Format("Failed to send network message {0}. Transport is not open.\nState: {1}\nMessage: {2:json}",
                      task.MessageType(), Transport()->State(), message);
    });
}

}
