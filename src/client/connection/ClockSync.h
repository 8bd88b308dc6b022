#pragma once

#include "net/core/BuiltInMessages.h"

/// Measures how far a server's clock is ahead of one of the client's clocks. The result is the average of several
/// exchanges without the first, which is slower than the others.
///
///     connection.Send(sync.MakeRequest());
///     if (!sync.AddSample(answer)) connection.Send(sync.MakeRequest()); // for each answer
class ClockSync {
public:
    static constexpr int32_t Exchanges = 4;
    using LocalClock = base::DateTime (*)();

    explicit ClockSync(LocalClock clock) : m_clock(clock) {}

    base::Ref<BX::Network::CmdSyncGameTimeDesc> MakeRequest() const;
    /// Returns true when there have been enough exchanges.
    bool AddSample(const BX::Network::CmdSyncGameTimeDesc& answer);
    /// The result in seconds.
    double DeltaTime() const { return m_sum / (m_answers - 1); }

private:
    const LocalClock m_clock;
    int32_t m_answers = 0;
    double m_sum = 0; // a float would be seconds off if a clock is years behind
};
