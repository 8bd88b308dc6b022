/*
 * Runs one loop that waits, pings and averages the answer times until it is cancelled or an answer
 * takes too long. MeasureAsync awaits each PingAsync before the next wait, so a tracker started
 * once has at most one ping pending, and m_pingSentTime marks it for Time().
 */
#include "client/connection/PingTracker.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "logging/AotLog.h"
#include "net/core/NetExceptions.h"
#include "protocol/core/CommandBases.h"

#include <numeric>

using namespace BX::Network;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

static int64_t Milliseconds(base::TimeSpan span) { return int64_t(span.TotalMilliseconds()); }

FireAndForget PingTracker::MeasureAsync(base::CancellationToken token) {
    bool hasTimedOut = false;
    try {
        for (;;) {
            co_await Duskel::Async::Delay(PingUpdateInterval, token);
            if (m_connection->Connected()) co_await PingAsync(token);
        }
    } catch (const base::OperationCanceledException&) {
        // Both Dispose and the time limit in PingAsync arrive as this exception. The limit cancels
        // only its own linked source, so an uncancelled token here means a timeout.
        hasTimedOut = !token.IsCancellationRequested();
    }
    m_pingSentTime.reset();
    if (!hasTimedOut) co_return;
    AotLog::ForContext<PingTracker>().Warning("Timeout: {0} seconds", int64_t(m_timeout.TotalSeconds()));
    m_onTimeout.SafeInvoke();
}

Task<> PingTracker::PingAsync(base::CancellationToken token) {
    const base::CancellationSource limit{token};
    limit.CancelAfter(std::chrono::nanoseconds(m_timeout));
    m_pingSentTime = base::Clock::Device().UtcNow();
    try {
        const auto answer =
            co_await m_connection->RequestAsync(CmdDesc::Get<ZR_MultiplayerCore::PingRequest>(), limit.Token());
        const int64_t time = Milliseconds(answer->ReceiveInfo().Timestamp - *m_pingSentTime);
        if (time > 0) AddPingTimeEntry(time);
    } catch (const NetMessageTransferException&) { // the connection reports its end itself
    }
    m_pingSentTime.reset();
}

// With 40, 50 and 60 stored, adding 90 drops the 40 and gives 200 / 3 = 66.
void PingTracker::AddPingTimeEntry(int64_t milliseconds) {
    if (m_entries.Count() >= PingEntryCount) m_entries.RemoveAt(0);
    m_entries.Add(milliseconds);
    m_averageTime = std::accumulate(m_entries.begin(), m_entries.end(), int64_t(0)) / m_entries.Count();
}

int64_t PingTracker::Time() const {
    if (!m_pingSentTime) return m_averageTime;
    const int64_t elapsed =
        std::min(Milliseconds(base::Clock::Device().UtcNow() - *m_pingSentTime), Milliseconds(PingUpdateInterval));
    if (elapsed < m_averageTime) return m_averageTime;
    // The pending ping counts as one more entry: with three entries averaging 100 and 500 ms
    // elapsed, the result is (500 + 300) / 4 = 200.
    return (elapsed + m_averageTime * m_entries.Count()) / (m_entries.Count() + 1);
}
