/*
 * Keeps the handling of each message suspended on a task until a manual clock reaches its arrival
 * time. HandleMessage queues the arrival and hands back the unfinished result; the clock moves
 * nothing by itself, so Tick has to be called after advancing it to let the due messages go on.
 */
#pragma once

#include "async/TaskCompletionSource.h"
#include "base/ManualClock.h"
#include "net/connections/ClientNetworkConnection.h"
#include "net/connections/NetworkSession.h"

#include <deque>

/// Delivers messages to the host in order, but late. If a player disconnects before a message arrives, the message is
/// dropped, since the host wouldn't know the player any more. Don't delay pings, because the clocks depend on them.
class DelayedConnection {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Result = BX::Network::NetMessageHandleResult;

    explicit DelayedConnection(const base::ManualClock& clock) : m_clock(clock) {}

    Task<Result> HandleMessage(base::Ref<BX::Network::CmdDesc> message, BX::Network::HandleNetMessage next,
                               base::TimeSpan delay) {
        // Never earlier than the message before: if one sent at 10 s takes 5 s and one sent at 11
        // s takes 1 s, both arrive at 15 s. The queue thus stays sorted, and Tick can stop at the
        // first message that isn't due.
        m_lastArrival = std::max(m_lastArrival, m_clock.Elapsed() + delay);
        m_delayedMessages.push_back({m_lastArrival, {}});
        return HandleAfterArrival(m_delayedMessages.back().Arrived.Task(), std::move(message), std::move(next));
    }
    bool IsEmpty() const { return m_delayedMessages.empty(); }
    void Tick() {
        for (; !m_delayedMessages.empty() && m_delayedMessages.front().ArrivalTime <= m_clock.Elapsed();
             m_delayedMessages.pop_front())
            m_delayedMessages.front().Arrived.TrySetResult();
    }

private:
    struct DelayedMessage {
        base::TimeSpan ArrivalTime;
        Duskel::Async::TaskCompletionSource<> Arrived;
    };
    // A missing sender, another kind of connection or an unknown state counts as closed.
    static bool IsFromClosedSession(const BX::Network::CmdDesc& message) {
        const auto sender = message.ReceiveInfo().Connection.Lock();
        const auto* const connection = dynamic_cast<const BX::Network::ClientNetworkConnection*>(sender.Get());
        const auto state = connection ? connection->TransportState() : std::nullopt;
        return !state || state->IsClosedOrAborted();
    }
    // Takes its parameters by value, so the coroutine owns them while it is suspended.
    static Task<Result> HandleAfterArrival(Task<> arrival, base::Ref<BX::Network::CmdDesc> message,
                                           BX::Network::HandleNetMessage next) {
        co_await arrival;
        if (IsFromClosedSession(*message)) co_return Result::Handled;
        co_return co_await next(std::move(message));
    }

    const base::ManualClock& m_clock;
    base::TimeSpan m_lastArrival;
    std::deque<DelayedMessage> m_delayedMessages;
};
