#include "net/connections/ClientActions.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/Limits.h"
#include "net/connections/NewestOnly.h"
#include "net/core/NetExceptions.h"

// The part of a client connection that runs on the context where it was started: handles messages, runs actions one
// after the other, and reports the end of the connection.

namespace BX::Network {

using base::Format;
using base::Ref;
using Core::LogType;
using Duskel::Async::FireAndForget;
using Duskel::Async::Ignore;
using Duskel::Async::Task;
using Duskel::Async::Track;

void ClientNetworkConnection::OnNotHandled(const CmdDesc& message) {
    Disconnect(NetTransportCloseStatus::ProtocolError, Format("MsgNotHandled {0}", message.TypeInfo()));
}

bool ClientNetworkConnection::OnHandleFailed(const CmdDesc& message, std::exception_ptr error,
                                             const HandleFailure::Rejected* rejection) {
    const NetMessageTypeInfo& type = message.TypeInfo();
    if (rejection)
        Disconnect(rejection->Status, base::Limits::Truncate(rejection->Description, MaxDescriptionSize));
    else
        Disconnect(NetTransportCloseStatus::InternalError, Format("MsgHandleInternalError {0}", type));
    if (ExceptionHandlePolicy == Network::ExceptionHandlePolicy::Log) return false;
    throw NetMessageHandleException(Format("Failed to handle received message {0}.", type), std::move(error));
}

// ---- The queue

// NewestOnly calls the next two functions.

static const NetMessageTypeInfo* ReplaceableType(const ClientNetworkConnection::AppContextAction& action) {
    const CmdDesc* message = action.Message.Get();
    if (!message || !IsReplaceable(message->DeliveryMethod, message->SendInfo().Modes)) return nullptr;
    return &message->TypeInfo();
}
/// Keeps the message that was sent later, since messages may arrive out of order.
static void KeepNewer(ClientNetworkConnection::AppContextAction& waiting,
                      ClientNetworkConnection::AppContextAction arrived) {
    if (arrived.Message->SendInfo().Timestamp >= waiting.Message->SendInfo().Timestamp) waiting = std::move(arrived);
}

static Task<bool> RunAtOnce(ClientNetworkConnection::Action action, Ref<ClientNetworkConnection> connection) {
    co_await action(*connection);
    co_return true;
}

Task<bool> ClientNetworkConnection::TryExecuteAsync(Action action, Nested nested) {
    ConnectedTransport(); // throws if the connection isn't open yet
    if (m_isExecutingActions.IsSet()) {
        if (nested == Nested::RunsAtOnce) return RunAtOnce(std::move(action), Ref(this));
        throw base::InvalidOperationException("Rejected to execute action on the connection, because the current "
                                              "execution is already an action of this connection.");
    }
    auto external = base::Make<ExternalAction>(std::move(action));
    Task<bool> hasRun = *external;
    return m_actions.TryWrite({nullptr, std::move(external)}) ? hasRun : false;
}

Task<> ClientNetworkConnection::RunExternalAsync(Ref<ExternalAction> action) {
    try {
        if (m_allowHandling) co_await action->Run(*this);
        action->TryComplete(bool(m_allowHandling));
    } catch (...) {
        action->TryFail(std::current_exception());
    }
}

FireAndForget ClientNetworkConnection::ExecuteAppContextActionsAsync() {
    const Track track = m_loops.Track();
    std::exception_ptr failure = m_startFailure;
    try {
        if (!failure) co_await HandleActionsAsync();
    } catch (...) {
        failure = std::current_exception();
    }
    DropActions();
    // A failed handler has already started to close the connection, with a reason.
    const bool isClosing = !failure || base::ErrorAs<NetMessageHandleException>(failure);
    if (!isClosing) Ignore(Transport()->TryClose(NetTransportCloseStatus::InternalError, "LifetimeInternalError"));
    RaiseDisconnected(failure);
    Logger().Information("Finished raising events.");
    if (failure != m_startFailure) std::rethrow_exception(failure); // Start throws m_startFailure itself
}

Task<> ClientNetworkConnection::HandleActionsAsync() {
    NewestOnly<AppContextAction> waiting(m_actions);
    while (co_await m_actions.WaitToReadAsync())
        for (AppContextAction action; waiting.TryRead(action);)
            if (action.External)
                co_await RunExternalAsync(std::move(action.External));
            else if (!m_isListening)
                continue;
            else if (m_allowHandling)
                m_allowHandling = co_await HandleAsync(std::move(action.Message));
            else
                CreateMessageLogger(action.Message, LogType::Warning)
                    .Warning("Ignored, because failed to handle previous message.");
}

/// Drops the actions that an error has left in the queue.
void ClientNetworkConnection::DropActions() {
    m_actions.Complete();
    for (AppContextAction action; m_actions.TryRead(action);)
        if (action.External) action.External->TryComplete(/*hasRun*/ false);
}

// ---- The end

/// Notifies all listeners, even if some of them fail, and stores the first error in `failure`. Doesn't raise
/// EventDisconnected if the caller passes an error in `failure`.
void ClientNetworkConnection::RaiseDisconnected(std::exception_ptr& failure) {
    const auto notify = [&](auto call) {
        try {
            call();
        } catch (...) {
            if (!failure) failure = std::current_exception();
        }
    };
    const bool isByError = failure != nullptr;
    const NetworkDisconnectInfo info = MakeDisconnectInfo();
    if (Connected()) notify([&] { SetDisconnected(isByError ? base::ErrorMessage(failure) : info.ToString()); });
    if (isByError) return;
    notify([&] { CallUserCode([&] { EventDisconnected.SafeInvoke(info); }, "Failed to execute EventDisconnected."); });
}

NetworkDisconnectInfo ClientNetworkConnection::MakeDisconnectInfo() {
    NetTransportState state = Transport()->State();
    NetworkDisconnectInfo info{.Connection = Ref(this), .Timestamp = base::Clock::Device().UtcNow()};
    if (state.Status != NetTransportStatus::Aborted) info.CloseStatus = state.CloseStatus;
    info.LocalDescription = std::move(state.LocalDescription);
    info.RemoteDescription = std::move(state.RemoteDescription);
    info.Exception = std::move(state.Exception);
    return info;
}

}
