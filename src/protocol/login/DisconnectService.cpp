/*
 * Kicks clients from a server and tells them the reason first. A kick starts either in the
 * middleware, when a message handler fails with a kick exception, or in a direct call to
 * KickClient or TryExecuteDisconnectAsync. Both ways pass through SendReasonAsync, which writes
 * the log, sends CmdDisconnectDesc and informs the optional DisconnectLogger. They differ in who
 * closes the connection: after a failed handler the connection does it, otherwise the code here
 * calls Disconnect.
 */
#include "protocol/login/DisconnectService.h"

#include "async/TaskFunctions.h"
#include "net/core/NetExceptions.h"
#include "protocol/core/ValidateException.h"
#include "protocol/login/Handshakes.h"

namespace ZR_MultiplayerCore {

using namespace BX::Network;
using base::Ref;
using Duskel::Async::OnThreadPool;
using Duskel::Async::Task;

namespace {
// Holds its own copy of the service, because a coroutine that is still sending may outlast the
// DisconnectService that started it.
struct Kick {
    DisconnectMessage Reason;
    std::string Comment;
    std::exception_ptr Cause; ///< or null
    DisconnectService Service;

    std::string ShortText() const { return base::Format("Reason: {0}\nComment: {1}", base::EnumText(Reason), Comment); }
    std::string FullText() const { return ShortText() + (Cause ? "\nException:\n" + base::ErrorText(Cause) : ""); }
};

/// Sends the reason and logs it, but doesn't close the connection.
Task<> SendReasonAsync(Ref<ClientNetworkConnection> connection, Kick kick) {
    // A kick without a cause, or for an invalid message, is the client's doing and only a warning.
    // Other exceptions are logged as errors.
    const bool isExpected = !kick.Cause || base::ErrorAs<HandleFailure::NotValid>(kick.Cause);
    connection->Logger().Write(isExpected ? LogEventLevel::Warning : LogEventLevel::Error, kick.Cause,
                               "Disconnecting connection {Connection} with reason {Reason}: {Comment}.", *connection,
                               kick.Reason, kick.Comment);
    const auto message = CmdDesc::Get<CmdDisconnectDesc>();
    message->Error = kick.Reason;
    // The exception's text can reveal details of the server, so clients get it only in
    // development. The DisconnectLogger below gets the full text in either case.
    message->DeveloperInfo = kick.Service.IsDevelopment ? kick.FullText() : kick.ShortText();
    // The client may be gone already. If this exception escaped, the kick would miss its entry in
    // the DisconnectLogger, and KickAsync would never reach Disconnect.
    try {
        co_await connection->SendAsync(message);
    } catch (const NetMessageSendException&) {
        connection->Logger().Warning(std::current_exception(),
                                     "Failed to send disconnect message {DisconnectMessage} to {Connection}.", *message,
                                     *connection);
    }
    if (!kick.Service.DisconnectLogger) co_return;
    try {
        co_await kick.Service.DisconnectLogger->LogDisconnect(connection, kick.Reason, kick.FullText());
    } catch (...) {
        connection->Logger().Error(std::current_exception(), "Failed to log disconnect.");
    }
}

Task<> KickAsync(Ref<ClientNetworkConnection> connection, Kick kick) {
    // Copied first, because `kick` is moved away before the connection is closed.
    const DisconnectMessage reason = kick.Reason;
    co_await SendReasonAsync(connection, std::move(kick));
    connection->Disconnect(ToCloseStatus(reason), DescriptionOf(reason));
}

// Adds a KickValidateException to the errors instead of replacing them. One invalid message thus
// gives at least two errors, which NotifyKickedAsync reports together as an AggregateException.
Task<NetMessageHandleResult> KickForInvalidAsync(Ref<CmdDesc> message, HandleNetMessage next) {
    NetMessageHandleResult result = co_await OnThreadPool(next(std::move(message)));
    if (std::ranges::any_of(result.Exceptions(), &base::ErrorAs<HandleFailure::NotValid>))
        result += NetMessageHandleResult::Failed(std::make_exception_ptr(
            KickValidateException(DisconnectMessage::NotValidated, "Message was not validated.")));
    co_return result;
}

/// If a handler kicks the client, sends the reason. Afterwards, the connection closes itself because of the same error.
Task<NetMessageHandleResult> NotifyKickedAsync(DisconnectService service, Ref<CmdDesc> message, HandleNetMessage next) {
    // `message` is copied, not moved, because its connection and type are needed after the
    // handlers have run.
    const NetMessageHandleResult result = co_await OnThreadPool(next(message));
    const auto& errors = result.Exceptions();
    const auto kick = std::ranges::find_if(errors, &base::ErrorAs<KickValidateException>);
    const auto connection = message->ReceiveInfo().Connection.Lock();
    // Null if the connection is gone or isn't a ClientNetworkConnection. Then no reason is sent,
    // and the result is just passed on.
    const Ref client(dynamic_cast<ClientNetworkConnection*>(connection.Get()));
    if (kick != errors.end() && client)
        co_await OnThreadPool(SendReasonAsync(
            client, {.Reason = base::ErrorAs<KickValidateException>(*kick)->Reason,
                     .Comment = base::Format("Failed to handle command {0}.", message->TypeInfo()),
                     .Cause = errors.size() == 1 ? errors[0] : std::make_exception_ptr(AggregateException(errors)),
                     .Service = service}));
    co_return result;
}
}

void DisconnectService::UseDisconnectMiddlewareOn(NetworkConnection& connection, bool toleratesInvalidMessages) const {
    if (!toleratesInvalidMessages) connection.UseMiddleware(KickForInvalidAsync);
    // Added last, so that it wraps KickForInvalidAsync and sees its exception.
    connection.UseMiddleware([service = *this](auto message, auto next) {
        // The lambda and the coroutine each have a copy of the service, so neither needs this
        // object to stay alive.
        return NotifyKickedAsync(service, std::move(message), std::move(next));
    });
}

void DisconnectService::KickClient(Ref<ClientNetworkConnection> connection, DisconnectMessage reason,
                                   std::string comment) const {
    // Comes first, so that no further message is handled while the reason is being sent.
    connection->StopListening();
    Duskel::Async::Ignore(SendReasonAsync(connection, {reason, std::move(comment), nullptr, *this}));
    connection->Disconnect(ToCloseStatus(reason), DescriptionOf(reason)); // closes after sending the reason
}

static Task<bool> KickAndWaitAsync(Ref<ClientNetworkConnection> connection, DisconnectService::Condition condition,
                                   Kick kick, bool onlyBegin) {
    if (!connection->TransportState()) throw base::ArgumentException("Not connected.", "connection");
    const DisconnectMessage reason = kick.Reason;
    // Stays false if kickIfOpen isn't run or refuses the kick.
    bool isKicked = false;
    const auto kickIfOpen = [&](ClientNetworkConnection& open) -> Task<> {
        // The status is tested first, so the condition is only asked about open connections.
        isKicked = open.TransportState()->Status == NetTransportStatus::Open && condition(open);
        return isKicked ? KickAsync(Ref(&open), std::move(kick)) : Task<>();
    };
    co_await connection->TryExecuteAsync(kickIfOpen, ClientNetworkConnection::Nested::RunsAtOnce);
    // KickAsync has already begun to close the connection. This only waits until it is closed.
    if (isKicked && !onlyBegin) co_await connection->DisconnectAsync(ToCloseStatus(reason), DescriptionOf(reason));
    co_return isKicked;
}

Task<bool> DisconnectService::TryExecuteDisconnectAsync(Ref<ClientNetworkConnection> connection, Condition condition,
                                                        DisconnectMessage reason, std::string comment,
                                                        std::exception_ptr cause, bool onlyBeginDisconnect) const {
    return KickAndWaitAsync(std::move(connection), std::move(condition),
                            {reason, std::move(comment), std::move(cause), *this}, onlyBeginDisconnect);
}

}
