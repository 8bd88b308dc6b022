#include "standin/accounts/Guesses.h"

#include "base/Clock.h"
#include "base/Limits.h"
#include "net/connections/NetworkConnection.h"

namespace StandIn {

/// Attached to a connection.
struct Guesses::Guesser : base::Object {
    int32_t Tries = 0;
};

Guesses::Guesses(const base::Ref<Store>& store)
    : m_clock(OnThread(store->Thread, this, [](Guesses& guesses) { guesses.Tick(); })) {}

Duskel::Async::Task<bool> Guesses::TurnOf(const BX::Network::CmdDesc& login, int32_t account, int64_t device) {
    const auto sender = login.ReceiveInfo().Connection.Lock();
    if (!sender) return false;
    if (m_lines.empty()) m_clock.Start(base::Limits::GuessPause, base::Limits::GuessPause);
    Line& line = m_lines[{account, device}];
    const auto who = sender->Data.Get<Guesser>();
    std::erase_if(line.Waiting, [&](Guess& guess) { return guess.Who == who && guess.Turn.TrySetResult(false); });
    const Guess guess{who, login.ReceiveInfo().OnAborted, {}};
    line.Waiting.push_back(guess);
    Advance(line);
    return guess.Turn.Task();
}

/// Lets the next senders try their passwords, as far as the limit allows.
void Guesses::Advance(Line& line) {
    std::erase_if(line.Waiting, [](Guess& guess) {
        return guess.HasGone.IsCancellationRequested() && guess.Turn.TrySetResult(false);
    });
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    while (!line.Waiting.empty() && line.Pace.Take(base::Limits::GuessesAtOnce, base::Limits::GuessPause, now)) {
        const auto next =
            std::ranges::min_element(line.Waiting, {}, [](const Guess& guess) { return guess.Who->Tries; });
        const Guess guess = *next;
        line.Waiting.erase(next);
        ++guess.Who->Tries;
        guess.Turn.SetResult(true);
    }
}

void Guesses::Tick() {
    for (auto& [account, line] : m_lines) Advance(line);
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    std::erase_if(m_lines,
                  [=](const auto& line) { return line.second.Waiting.empty() && line.second.Pace.IsOver(now); });
    if (m_lines.empty()) m_clock.Stop();
}

}
