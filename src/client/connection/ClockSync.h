#pragma once

#include "net/core/BuiltInMessages.h"

/// Finds out how far the clock of a server is ahead of one of ours: the average of a few exchanges, without the first,
/// which is slower than the rest.
///
///     connection.Send(sync.Question());
///     if (!sync.Learn(answer)) connection.Send(sync.Question()); // whenever an answer comes
class ClockSync {
public:
    static constexpr int32_t Exchanges = 4;
    using LocalClock = base::DateTime (*)();

    explicit ClockSync(LocalClock clock) : m_clock(clock) {}

    base::Ref<BX::Network::CmdSyncGameTimeDesc> Question() const;
    /// True when it knows enough.
    bool Learn(const BX::Network::CmdSyncGameTimeDesc& answer);
    /// In seconds, from what it has learned.
    float DeltaTime() const { return m_sum / float(m_answers - 1); }

private:
    const LocalClock m_clock;
    int32_t m_answers = 0;
    float m_sum = 0;
};
