/*
 * Provides the device clock on top of clock_gettime, and an atomic pointer through which SetDevice
 * swaps in another clock. Both objects are initialized at compile time, so Device also works in
 * the constructors of static objects.
 */
#include "base/Clock.h"

#include <ctime>

namespace base {

namespace {
TimeSpan Read(clockid_t clock) {
    std::timespec time{};
    clock_gettime(clock, &time);
    // A tick is 100 ns: 1 s and 500,000,000 ns give 15,000,000 ticks.
    return TimeSpan(time.tv_sec * TimeSpan::TicksPerSecond + time.tv_nsec / 100);
}

class SystemClock final : public Clock {
public:
    DateTime UtcNow() const override { return DateTime::UnixEpoch + Read(CLOCK_REALTIME); }
    TimeSpan Elapsed() const override { return Read(CLOCK_MONOTONIC); }
    TimeSpan SinceBoot() const override { return Read(CLOCK_BOOTTIME); }
};

constinit const SystemClock s_system;
constinit std::atomic<const Clock*> s_device = &s_system;
}

const Clock& Clock::Device() noexcept { return *s_device.load(std::memory_order_acquire); }

void Clock::SetDevice(const Clock* clock) noexcept {
    s_device.store(clock ? clock : &s_system, std::memory_order_release);
}

}
