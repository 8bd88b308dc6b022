#pragma once

#include "base/Thread.h"

/// The time that work without urgency may take in a frame. Long lists use it to add many rows per frame on fast
/// devices:
///
///     for (const FrameBudget budget; IsRowMissing() && budget.HasTimeLeft();) AddRow();
///
/// When no time is left, asynchronous functions await the next frame and create a new budget.
class FrameBudget {
public:
    bool HasTimeLeft() const { return base::Thread::Clock::now() - m_start < MaxDuration; }

private:
    static constexpr auto MaxDuration = std::chrono::milliseconds(4);
    base::Thread::Clock::time_point m_start = base::Thread::Clock::now();
};
