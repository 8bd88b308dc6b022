#pragma once

#include "base/DateTime.h"

namespace base {

/// What tells the time. Only the device's own clock reads the system's; tests put one of their own in its place.
class Clock {
public:
    virtual ~Clock() = default;

    virtual DateTime UtcNow() const = 0;
    DateTime Now() const { return UtcNow().ToLocalTime(); }
    /// The time since some fixed moment. It never goes back, whatever the user does to the device's date.
    virtual TimeSpan Elapsed() const = 0;
    /// The same, but it also counts while the device sleeps, and starts from 0 when that is switched on.
    virtual TimeSpan SinceBoot() const { return Elapsed(); }

    /// The clock of this device, for any thread.
    static const Clock& Device() noexcept;
    /// Puts another clock in its place until the next call; null gives the real one back. The clock must outlive that.
    static void SetDevice(const Clock* clock) noexcept;
};

}
