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
    : m_clock(RunOnThread(store->Thread, this, [](PasswordAttempts& guesses) { guesses.Tick(); })) {}

Duskel::Async::Task<bool> PasswordAttempts::WaitForTurnAsync(const BX::Network::CmdDesc& login, int32_t account,
                                                             int64_t device) {
    const auto sender = login.ReceiveInfo().Connection.Lock();
    if (!sender) return false;
    if (m_queues.empty()) m_clock.Start(base::Limits::PasswordAttemptInterval, base::Limits::PasswordAttemptInterval);
    AttemptQueue& line = m_queues[{account, device}];
    const auto who = sender->Data.Get<AttemptCounter>();
    std::erase_if(line.Waiting, [&](Attempt& guess) { return guess.Sender == who && guess.Turn.TrySetResult(false); });
    const Attempt guess{who, login.ReceiveInfo().OnAborted, {}};
    line.Waiting.push_back(guess);
    GrantTurns(line);
    return guess.Turn.Task();
}

/// Lets the next senders try their passwords, as far as the limit allows.
void PasswordAttempts::GrantTurns(AttemptQueue& line) {
    std::erase_if(line.Waiting, [](Attempt& guess) {
        return guess.Disconnected.IsCancellationRequested() && guess.Turn.TrySetResult(false);
    });
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    while (!line.Waiting.empty() &&
           line.Pace.TryAcquire(base::Limits::PasswordAttemptBurst, base::Limits::PasswordAttemptInterval, now)) {
        const auto next =
            std::ranges::min_element(line.Waiting, {}, [](const Attempt& guess) { return guess.Sender->Tries; });
        const Attempt guess = *next;
        line.Waiting.erase(next);
        ++guess.Sender->Tries;
        guess.Turn.SetResult(true);
    }
}

void PasswordAttempts::Tick() {
    for (auto& [account, line] : m_queues) GrantTurns(line);
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    std::erase_if(m_queues,
                  [=](const auto& line) { return line.second.Waiting.empty() && line.second.Pace.IsOver(now); });
    if (m_queues.empty()) m_clock.Stop();
}

}
