#pragma once

#include "base/Clock.h"
#include "base/Timer.h"

namespace base {

/// A clock that only moves when the test moves it. While it exists, it replaces the device's clock, and timers use it
/// too: they fire inside Advance, each at its own time.
class ManualClock final : public Clock {
public:
    explicit ManualClock(DateTime utcNow = DateTime(2026, 3, 14, 15, 9, 26, DateTimeKind::Utc)) : m_start(utcNow) {
        SetDevice(this);
    }
    ~ManualClock() override { RestoreDeviceClock(); }
    /// Restores the device's own clock. If other threads may be using this clock, first call this function, then wait
    /// for those threads, and only then destroy the clock.
    void RestoreDeviceClock() { SetDevice(nullptr); }

    DateTime UtcNow() const override { return m_start.load() + Elapsed(); }
    TimeSpan Elapsed() const override { return m_elapsed; }
    TimeSpan SinceBoot() const override { return Elapsed() + m_sleptTime; }
    void Advance(TimeSpan span) {
        const TimeSpan end = Elapsed() + span;
        for (auto due = m_timers.NextDue(); due && *due <= end; due = m_timers.NextDue()) {
            m_elapsed = std::max<TimeSpan>(*due, Elapsed());
            m_timers.RunDue();
        }
        m_elapsed = end;
    }
    /// Changes the device's date, as a user can. No time passes.
    void ShiftDate(TimeSpan span) { m_start = m_start.load() + span; }
    /// Simulates a device that sleeps: the date and SinceBoot advance, but Elapsed and the timers don't.
    void Sleep(TimeSpan span) {
        m_sleptTime = m_sleptTime + span;
        ShiftDate(span);
    }

private:
    std::atomic<DateTime> m_start;
    std::atomic<TimeSpan> m_elapsed;
    TimeSpan m_sleptTime;
    ManualTimers m_timers;
};

}
