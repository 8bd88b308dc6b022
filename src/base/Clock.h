#pragma once

#include "base/DateTime.h"

namespace base {

/// The source of the current time. Only the device clock reads the system's clock; tests can replace it with their own.
class Clock {
public:
    virtual ~Clock() = default;

    virtual DateTime UtcNow() const = 0;
    DateTime Now() const { return UtcNow().ToLocalTime(); }
    /// The time since some fixed moment. It never goes back, even if the user changes the device's date.
    virtual TimeSpan Elapsed() const = 0;
    /// Like Elapsed, but also counts while the device sleeps, and starts from 0 at boot.
    virtual TimeSpan SinceBoot() const { return Elapsed(); }

    /// The clock of this device. Thread-safe.
    static const Clock& Device() noexcept;
    /// Replaces the device clock until the next call; null restores the real one. The clock must outlive its use.
    static void SetDevice(const Clock* clock) noexcept;
};

}
