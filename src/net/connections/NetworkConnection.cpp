/*
 * Matches answers to waiting requests and runs the handlers of received messages for one
 * connection. A request is registered, sent, and then waits until TryAnswer completes it or
 * FailRequests ends it. HandleAsync sends a message through the middleware chain, whose default
 * step comes back to TryRaiseConnectionHandlersAndResponses; ProcessHandleResult then logs the
 * outcome and calls OnNotHandled or OnHandleFailed where needed. One mutex guards the requests,
 * the handler containers and the chain, and is released before requests are completed or handlers
 * run.
 */
#include "net/connections/NetworkConnection.h"

#include "async/LightweightTask.h"
#include "base/RecordType.h"
#include "net/core/MPLogger.h"
#include "net/core/NetExceptions.h"
#include "net/core/NetMessageEnricher.h"
#include "net/core/NetUtils.h"

namespace BX::Network {

using base::Format;
using base::Ref;
using Core::LogType;
using Duskel::Async::OnCompletingThread;
using Duskel::Async::OnThreadPool;
using Duskel::Async::Task;

/// A request that waits for its answer: a message of class `Response` with the same ID.
struct NetworkConnection::Request {
    uint32_t Id;
    const NetMessageTypeInfo* Response;
    // Used only in error messages; requests are found by Id and Response.
    const NetMessageTypeInfo* Type;
    Ref<Duskel::Async::LightweightTask<Ref<CmdDesc>>> Answer;
};

// Constructor and destructor are defined here because m_requests needs the complete Request type
// to destroy its elements.
NetworkConnection::NetworkConnection() : Id(Sequences::NextConnectionId()) {}
NetworkConnection::~NetworkConnection() = default;

AotLogger NetworkConnection::CreateMessageLogger(const Ref<CmdDesc>& message) const {
    return m_logger.ForContext(base::Make<NetMessageEnricher>(message));
}
AotLogger NetworkConnection::CreateMessageLogger(const Ref<CmdDesc>& message, LogType type) const {
    return MPLogger::IsTrapped<&IMPLogFilter::IsTrapCmdHandle>(type, *message) ? AotLogger::None
                                                                               : CreateMessageLogger(message);
}

// ---- Requests

/// Answers stay in their order, since each continues on the thread that received it. On the thread pool, they could
/// overtake each other, and an earlier state would replace a later one.
Task<Ref<CmdDesc>> NetworkConnection::DoRequestAsync(Ref<CmdRequestDesc<>> request, const NetMessageTypeInfo* response,
                                                     base::CancellationToken token) {
    const NetMessageTypeInfo& type = request->TypeInfo();
    // An unreliable request could get lost unnoticed, and its caller would wait for an answer that
    // never comes.
    if (!IsReliable(request->DeliveryMethod))
        throw base::ArgumentException(Format("Delivery method of request {0} is not reliable.", type), "request");
    token.ThrowIfCancellationRequested();

    const uint32_t id = request->RequestID();
    const auto answer = base::Make<Duskel::Async::LightweightTaskWithCancellation<Ref<CmdDesc>>>(token);
    // Must come before sending: the answer may arrive before SendAsync has continued here, and
    // TryAnswer would find no request for it.
    AddRequest({id, response, &type, answer});
    try {
        co_await OnCompletingThread(SendAsync(std::move(request), std::move(token)));
    } catch (const NetMessageSendException&) {
        // Nobody waits for the answer after a failed send. Left in the list, the entry would block
        // its ID for this response class.
        PopRequest(id, *response);
        throw;
    }
    // Cancelling ends this wait but leaves the entry in the list, so a late answer still counts as
    // handled.
    co_return co_await OnCompletingThread(answer->AsValueTask());
}

void NetworkConnection::AddRequest(Request request) {
    std::lock_guard guard(m_mutex);
    // The pair of ID and response class must be unique, or PopRequest couldn't tell two requests
    // apart. ID 7 may wait for class A and for class B at once, but a second 7 for A throws.
    for (const Request& waiting : m_requests)
        if (waiting.Id == request.Id && waiting.Response == request.Response)
            throw base::InvalidOperationException(
                Format("Request {0} rejected: already has request with id {1}.", *request.Type, request.Id));
    m_requests.push_back(std::move(request));
}

std::optional<NetworkConnection::Request> NetworkConnection::PopRequest(uint32_t id,
                                                                        const NetMessageTypeInfo& response) {
    std::lock_guard guard(m_mutex);
    for (Request& waiting : m_requests) {
        if (waiting.Id != id || waiting.Response != &response) continue;
        std::optional<Request> request = std::move(waiting);
        // The last entry fills the gap, so the order isn't kept: removing A from [A, B, C] leaves
        // [C, B]. The check avoids moving the last entry onto itself.
        if (&waiting != &m_requests.back()) waiting = std::move(m_requests.back());
        m_requests.pop_back();
        return request;
    }
    return {};
}

/// Returns true even if the request was cancelled meanwhile, since the message was still its answer.
bool NetworkConnection::TryAnswer(const Ref<CmdDesc>& message) {
    const ICmdRequestDesc* answer = message->AsRequestOrAnswer(); // null unless the message is a request or an answer
    if (!answer) return false;
    const std::optional<Request> request = PopRequest(answer->RequestID(), message->TypeInfo());
    // Runs after PopRequest has released the mutex, since completing may resume the requester on
    // this thread, and its next request locks the mutex again.
    if (request) request->Answer->TryComplete(message);
    return request.has_value();
}

void NetworkConnection::FailRequests(const std::string& reason) {
    std::unique_lock guard(m_mutex);
    // Takes the whole list under the lock and fails the requests after unlocking, because resumed
    // callers may use the connection again. A request added after this exchange isn't failed by
    // this call.
    const std::vector<Request> requests = std::exchange(m_requests, {});
    guard.unlock();
    for (const Request& request : requests)
        request.Answer->TryFail(NetMessageReceiveException(
            Format("Failed to send request {0} with id {1} and get response {2}. Disconnected.{3}", *request.Type,
                   request.Id, request.Response->Type.Name(), reason.empty() ? "" : "\n" + reason)));
}

// ---- Handlers

NetMessageHandlerContainer& NetworkConnection::GetHandlerContainer(const NetMessageTypeInfo& type) {
    std::lock_guard guard(m_mutex);
    auto& container = m_handlerContainers[&type];
    // The map entry starts as null and is filled on first use. The container has its own
    // allocation, so the returned reference stays valid after unlocking even if the map moves its
    // entries.
    if (!container) container = std::make_unique<NetMessageHandlerContainer>();
    return *container;
}

NetMessageHandlerContainer* NetworkConnection::FindHandlerContainer(const NetMessageTypeInfo& type) const {
    std::lock_guard guard(m_mutex);
    const auto found = m_handlerContainers.find(&type);
    // Unlike GetHandlerContainer, this creates nothing: null means that no container was requested
    // for the class yet.
    return found == m_handlerContainers.end() ? nullptr : found->second.get();
}

void NetworkConnection::UseMiddleware(NetMessageHandleMiddleware middleware) {
    std::lock_guard guard(m_mutex);
    // The newest middleware runs first: after adding A and then B, a message passes B, A and the
    // default step.
    m_tryHandleMessage = HandleNetMessage(std::move(middleware), m_tryHandleMessage);
}

NetMessageHandleResult NetworkConnection::TryRaiseConnectionHandlersAndResponses(const Ref<CmdDesc>& message) {
    NetMessageHandleResult result =
        TryAnswer(message) ? NetMessageHandleResult::Handled : NetMessageHandleResult::NotHandled;
    // Handlers also get a message that has answered a request. An answer without handlers still
    // counts as handled.
    if (NetMessageHandlerContainer* container = FindHandlerContainer(message->TypeInfo()))
        result += container->Handle(*message);
    return result;
}

Task<NetMessageHandleResult> NetworkConnection::TryHandle(Ref<CmdDesc> message) const {
    std::unique_lock guard(m_mutex);
    // Works on a copy, so handlers run without the mutex and may themselves add middlewares, which
    // then apply to later messages.
    const HandleNetMessage tryHandle = m_tryHandleMessage;
    guard.unlock();
    return tryHandle(std::move(message));
}

Task<bool> NetworkConnection::HandleAsync(Ref<CmdDesc> message) {
    const NetMessageReceiveInfo& received = message->ReceiveInfo();
    // The time limit starts before the middlewares, so their time counts too. ProcessHandleResult
    // stops the timer.
    if (received.Cancellation)
        received.Cancellation->CancelAfter(std::chrono::milliseconds(message->TypeInfo().HandleTimeout));
    Task<NetMessageHandleResult> handling = TryHandle(message);
    // Handling that has already finished is processed right here on the calling thread, without a
    // coroutine. Otherwise the result, and with it OnNotHandled or OnHandleFailed, is processed
    // later and possibly on another thread.
    if (!handling.IsCompleted()) return FinishHandlingAsync(std::move(message), std::move(handling));
    return ProcessHandleResult(message, handling.GetResult());
}

Task<bool> NetworkConnection::FinishHandlingAsync(Ref<CmdDesc> message, Task<NetMessageHandleResult> handling) {
    const NetMessageHandleResult result = co_await OnThreadPool(std::move(handling));
    co_return ProcessHandleResult(message, result);
}

// ---- Results

bool NetworkConnection::ProcessHandleResult(const Ref<CmdDesc>& message, const NetMessageHandleResult& result) {
    // Stopped first, so that the timer can't run out now and make CanIgnore report another
    // cancellation as a timeout.
    if (const auto& timeout = message->ReceiveInfo().Cancellation) timeout->StopTimer();
    // Checked before IsHandled, so a result that is both counts as failed.
    if (result.IsFailed()) return ProcessFailures(message, result.Exceptions());
    if (result.IsHandled()) return true;
    const NetMessageTypeInfo& type = message->TypeInfo();
    CreateMessageLogger(message, LogType::Error)
        .Error("No handlers found to handle received message {NetMessageType}(id: {NetMessageTypeId}).", type.Name(),
               type.TypeId);
    OnNotHandled(*message);
    return true;
}

bool NetworkConnection::ProcessFailures(const Ref<CmdDesc>& message, const std::vector<std::exception_ptr>& failures) {
    std::vector<std::exception_ptr> seriousFailures;
    // Passed on separately because an AggregateException would hide it. For example, with the
    // failures NotValid, Rejected and a third error, NotValid is dropped, the other two are
    // combined, and this points to the Rejected one.
    const HandleFailure::Rejected* rejection = nullptr;
    for (const std::exception_ptr& failure : failures) {
        if (CanIgnore(message, failure)) continue;
        if (!rejection) rejection = base::ErrorAs<HandleFailure::Rejected>(failure);
        seriousFailures.push_back(failure);
    }
    // If every failure can be ignored, the message counts as handled.
    if (seriousFailures.empty()) return true;
    const std::exception_ptr error = seriousFailures.size() == 1
                                         ? seriousFailures.front()
                                         : std::make_exception_ptr(AggregateException(std::move(seriousFailures)));
    return OnHandleFailed(*message, error, rejection);
}

/// Logs the failure, and returns whether it can be ignored.
bool NetworkConnection::CanIgnore(const Ref<CmdDesc>& message, const std::exception_ptr& failure) const {
    const NetMessageTypeInfo& type = message->TypeInfo();
    const NetMessageReceiveInfo& received = message->ReceiveInfo();
    const bool isCancelled = base::ErrorAs<base::OperationCanceledException>(failure);
    // Checked before the timeout: if the connection was aborted and the time has run out as well,
    // the cancellation is logged as information and ignored.
    if (isCancelled && received.OnAborted.IsCancellationRequested()) {
        CreateMessageLogger(message, LogType::Info)
            .Information(failure, "The handle of {NetMessageTypeInfo} was canceled because connection was aborted.",
                         type);
        return true;
    }
    const AotLogger logger = CreateMessageLogger(message, LogType::Error);
    // A cancellation without an abort or a timeout, such as one that a handler caused itself, is
    // logged as an ordinary failure.
    if (isCancelled && received.Cancellation && received.Cancellation->IsCancellationRequested())
        logger.Error(failure, "The handle of {NetMessageTypeInfo} timed out after {Timeout} ms.", type,
                     type.HandleTimeout);
    else
        logger.Error(failure, "Failed to handle {NetMessageTypeInfo}.", type);
    // Decides by the type of the error and not by what was logged, so a timeout is still a serious
    // failure.
    return base::ErrorAs<HandleFailure::NotValid>(failure);
}

}
