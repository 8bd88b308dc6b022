/*
 * Passes a received message through a chain of middlewares and ends with the default handling. The
 * chain is a linked list of constant steps, so copies share it, and each middleware gets the rest
 * of it as `next`. Errors become Failed results, whether they are thrown at once or by a task that
 * finishes later.
 */
#include "net/connections/HandleNetMessage.h"

#include "net/connections/NetworkConnection.h"
#include "net/core/CmdHandler.h"

namespace BX::Network {

using Duskel::Async::OnThreadPool;
using Duskel::Async::Task;

struct HandleNetMessage::Step : base::Object {
    Step(NetMessageHandleMiddleware middleware, HandleNetMessage next)
        : Middleware(std::move(middleware)), Next(std::move(next)) {}
    const NetMessageHandleMiddleware Middleware;
    const HandleNetMessage Next;
};

HandleNetMessage::HandleNetMessage(NetMessageHandleMiddleware middleware, HandleNetMessage next)
    : m_first(base::Make<Step>(std::move(middleware), std::move(next))) {}

static NetMessageHandleResult HandleByDefault(const base::Ref<CmdDesc>& message) {
    if (!message->IsReceived()) return CmdHandlerContainer::ProgramHandlers()->Handle(message); // made by a middleware
    // The connection may be gone by the time its message is handled; then nothing is left to
    // handle it.
    const auto connection = message->ReceiveInfo().Connection.Lock();
    if (!connection) return NetMessageHandleResult::NotHandled;
    NetMessageHandleResult result = connection->HandlerClasses->Handle(message);
    result += connection->TryRaiseConnectionHandlersAndResponses(message);
    return result;
}

static Task<NetMessageHandleResult> FailureAsResult(Task<NetMessageHandleResult> handling) {
    try {
        co_return co_await OnThreadPool(std::move(handling));
    } catch (...) {
        co_return NetMessageHandleResult::Failed(std::current_exception());
    }
}

Task<NetMessageHandleResult> HandleNetMessage::operator()(base::Ref<CmdDesc> message) const {
    try {
        if (!m_first) return HandleByDefault(message);
        Task<NetMessageHandleResult> handling = m_first->Middleware(std::move(message), m_first->Next);
        // Only unfinished handling needs a coroutine. A finished task gives its result here, and
        // an error that it rethrows ends in the catch below.
        if (!handling.IsCompleted()) return FailureAsResult(std::move(handling));
        return std::move(handling).GetResult();
    } catch (...) {
        return NetMessageHandleResult::Failed(std::current_exception());
    }
}

}
