#pragma once

#include "base/DateTime.h"

namespace GameServers {

/// Limits how often something may be done: a burst of `burst` times, then once per `pause`.
class RateLimiter {
public:
    /// Returns whether it is allowed now, and counts it if so.
    bool TryAcquire(int32_t burst, std::chrono::nanoseconds pause, base::TimeSpan now) {
        m_until = std::max(m_until, now);
        if (m_until - now > pause * (burst - 1)) return false;
        m_until += pause;
        return true;
    }
    /// True if a full burst is allowed again.
    bool HasFullBurst(base::TimeSpan now) const { return m_until <= now; }

private:
    base::TimeSpan m_until; // from then on, a full burst is allowed again
};

}
