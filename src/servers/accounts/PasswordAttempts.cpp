/*
 * Queues password attempts by account and device and completes each one's task when its turn
 * comes. WaitForTurnAsync adds an attempt, and GrantTurns releases it either at once or in a later
 * timer tick. The timer runs only while there are queues: the first attempt starts it, and Tick
 * stops it after removing the last queue.
 */
#include "servers/accounts/PasswordAttempts.h"

#include "base/Clock.h"
#include "base/Limits.h"
#include "net/connections/NetworkConnection.h"

namespace GameServers {

/// Attached to a connection.
struct PasswordAttempts::AttemptCounter : base::Object {
    int32_t Tries = 0;
};

PasswordAttempts::PasswordAttempts(const base::Ref<Store>& store)
    : m_timer(RunOnThread(store->Thread, this, [](PasswordAttempts& attempts) { attempts.Tick(); })) {}

Duskel::Async::Task<bool> PasswordAttempts::WaitForTurnAsync(const BX::Network::CmdDesc& login, int32_t account,
                                                             int64_t device) {
    const auto connection = login.ReceiveInfo().Connection.Lock();
    if (!connection) return false;
    // Must come before the lookup below, which creates the queue and so makes the map non-empty.
    if (m_queues.empty()) m_timer.Start(base::Limits::PasswordAttemptInterval, base::Limits::PasswordAttemptInterval);
    AttemptQueue& queue = m_queues[{account, device}];
    const auto sender = connection->Data.Get<AttemptCounter>();
    // Only the latest attempt of each sender stays in the queue.
    std::erase_if(queue.Waiting,
                  [&](Attempt& attempt) { return attempt.Sender == sender && attempt.Turn.TrySetResult(false); });
    const Attempt attempt{sender, login.ReceiveInfo().OnAborted, {}};
    queue.Waiting.push_back(attempt);
    GrantTurns(queue);
    // Uses the local copy, because GrantTurns may already have removed the attempt from the queue.
    return attempt.Turn.Task();
}

/// Lets the next senders try their passwords, as far as the limit allows.
void PasswordAttempts::GrantTurns(AttemptQueue& queue) {
    // Disconnected senders go first, so that they don't use up a turn.
    std::erase_if(queue.Waiting, [](Attempt& attempt) {
        return attempt.Disconnected.IsCancellationRequested() && attempt.Turn.TrySetResult(false);
    });
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    while (!queue.Waiting.empty() &&
           queue.Pace.TryAcquire(base::Limits::PasswordAttemptBurst, base::Limits::PasswordAttemptInterval, now)) {
        // Among equals, the earliest in the queue wins: with tries of 3, 1 and 1, the second
        // attempt goes next.
        const auto next =
            std::ranges::min_element(queue.Waiting, {}, [](const Attempt& attempt) { return attempt.Sender->Tries; });
        const Attempt attempt = *next;
        queue.Waiting.erase(next);
        ++attempt.Sender->Tries;
        attempt.Turn.SetResult(true);
    }
}

void PasswordAttempts::Tick() {
    for (auto& [key, queue] : m_queues) GrantTurns(queue);
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    std::erase_if(m_queues, [=](const auto& entry) {
        // A queue removed before its burst has refilled would come back with a fresh limiter,
        // which would allow extra attempts.
        return entry.second.Waiting.empty() && entry.second.Pace.HasFullBurst(now);
    });
    if (m_queues.empty()) m_timer.Stop();
}

}
