#pragma once

#include "base/ManualClock.h"

#include <chrono>
#include <thread>

/// The clock of a program that plays together with others. All their clocks run `speed` times as fast as real time.
/// Programs that can't keep up have longer frames.
class FramePacer {
public:
    explicit FramePacer(double speed) : m_speed(speed) {}

    base::ManualClock Clock;
    /// Waits for the next frame and returns its length in seconds.
    double WaitForFrame() {
        using namespace std::chrono;
        const auto passed = [&] { return duration<double>(steady_clock::now() - m_start).count() * m_speed; };
        const double last = Clock.Elapsed().TotalSeconds(), due = last + 1.0 / 30;
        if (const double now = passed(); now < due)
            std::this_thread::sleep_for(duration<double>((due - now) / m_speed));
        const double frame = passed() - last;
        Clock.Advance(base::TimeSpan::FromSeconds(frame));
        return frame;
    }

private:
    const double m_speed;
    const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
};
