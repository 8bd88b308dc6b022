#pragma once

#include "base/DateTime.h"

namespace StandIn {

/// How often somebody may do something: so many times at once, and later once in each pause.
class Pace {
public:
    /// Whether it is his turn. Then it counts.
    bool Take(int32_t atOnce, std::chrono::nanoseconds pause, base::TimeSpan now) {
        m_until = std::max(m_until, now);
        if (m_until - now > pause * (atOnce - 1)) return false;
        m_until += pause;
        return true;
    }
    /// He may do it as often again as at the beginning.
    bool IsOver(base::TimeSpan now) const { return m_until <= now; }

private:
    base::TimeSpan m_until; // he has done nothing too much, if he pauses after each time
};

}
