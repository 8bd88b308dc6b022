#pragma once

#include "async/TaskCompletionSource.h"
#include "base/ManualClock.h"
#include "net/connections/ClientNetworkConnection.h"
#include "net/connections/NetworkSession.h"

#include <deque>

/// Delivers all messages to the host in order, but up to three seconds late. Messages of players who have disconnected
/// meanwhile are dropped, since the host wouldn't know them any more. Pings aren't delayed, because clocks depend on
/// them.
class SlowLine {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Result = BX::Network::NetMessageHandleResult;

    explicit SlowLine(const base::ManualClock& clock) : m_clock(clock) {}

    Task<Result> Pass(base::Ref<BX::Network::CmdDesc> message, BX::Network::HandleNetMessage next,
                      base::TimeSpan delay) {
        m_lastArrival = std::max(m_lastArrival, m_clock.Elapsed() + delay);
        m_waiting.push_back({m_lastArrival, {}});
        return Later(m_waiting.back().Arrived.Task(), std::move(message), std::move(next));
    }
    bool IsEmpty() const { return m_waiting.empty(); }
    void Tick() {
        for (; !m_waiting.empty() && m_waiting.front().Arrival <= m_clock.Elapsed(); m_waiting.pop_front())
            m_waiting.front().Arrived.TrySetResult();
    }

private:
    struct Word {
        base::TimeSpan Arrival;
        Duskel::Async::TaskCompletionSource<> Arrived;
    };
    static bool HasLeft(const BX::Network::CmdDesc& message) {
        const auto sender = message.ReceiveInfo().Connection.Lock();
        const auto* const line = dynamic_cast<const BX::Network::ClientNetworkConnection*>(sender.Get());
        const auto state = line ? line->TransportState() : std::nullopt;
        return !state || state->IsClosedOrAborted();
    }
    static Task<Result> Later(Task<> arrival, base::Ref<BX::Network::CmdDesc> message,
                              BX::Network::HandleNetMessage next) {
        co_await arrival;
        if (HasLeft(*message)) co_return Result::Handled;
        co_return co_await next(std::move(message));
    }

    const base::ManualClock& m_clock;
    base::TimeSpan m_lastArrival;
    std::deque<Word> m_waiting;
};
