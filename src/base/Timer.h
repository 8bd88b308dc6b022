#pragma once

#include "base/Object.h"

#include <chrono>
#include <functional>
#include <optional>

namespace base {

/// Runs a callback after a delay, once or repeatedly, on a pool thread. An exception that leaves the callback is
/// reported as unhandled. Start and Stop are thread-safe.
///
/// Stop doesn't prevent a callback that is just starting on another thread. If a late callback would do harm, store the
/// period that Start returns and compare it with the one that is passed to the callback.
class Timer {
public:
    using Period = uint64_t; ///< identifies a period, and isn't its length

    explicit Timer(std::function<void(Period)> callback);
    explicit Timer(std::function<void()> callback) : Timer([callback = std::move(callback)](Period) { callback(); }) {}
    Timer(Timer&&) noexcept = default;
    /// Stops the timer, and waits for a callback that is running on another thread.
    ~Timer();

    /// Starts a new period, replacing the previous one: the callback runs after `delay`, and then every `interval`, if
    /// one is given. Calls never overlap: if the timer expires while the callback is running, the callback runs once
    /// more right after that.
    Period Start(std::chrono::nanoseconds delay, std::chrono::nanoseconds interval = {});
    void Stop() noexcept;

private:
    friend class ManualTimers;
    class Queue;
    class State;
    Ref<State> m_state;
};

/// For tests with their own clock: while this exists, timers expire only inside RunDue.
class ManualTimers {
public:
    ManualTimers();
    ManualTimers(const ManualTimers&) = delete;
    ~ManualTimers();

    /// The value of Clock::Device().Elapsed() at which the next timer expires.
    std::optional<std::chrono::nanoseconds> NextDue() const;
    /// Runs the callbacks of all expired timers on this thread.
    void RunDue();
};

}
