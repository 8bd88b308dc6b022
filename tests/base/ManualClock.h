#pragma once

#include "base/Clock.h"

namespace base {

/// A clock that stands still until the test moves it. While it lives, it is the clock of the device.
class ManualClock final : public Clock {
public:
    explicit ManualClock(DateTime utcNow = DateTime(2026, 3, 14, 15, 9, 26, DateTimeKind::Utc)) : m_utcNow(utcNow) {
        SetDevice(this);
    }
    ~ManualClock() override { SetDevice(nullptr); }

    DateTime UtcNow() const override { return m_utcNow; }
    TimeSpan Elapsed() const override { return m_elapsed; }
    void Advance(TimeSpan span) {
        m_utcNow += span;
        m_elapsed += span;
    }

private:
    DateTime m_utcNow;
    TimeSpan m_elapsed;
};

}
