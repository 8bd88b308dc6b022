#pragma once

#include "base/Object.h"

#include <chrono>
#include <functional>
#include <optional>

namespace base {

/// Calls back after a time, once or again and again, on a pool thread. An error that leaves the callback is reported as
/// unhandled. Any thread may start and stop it.
///
/// Stop doesn't recall a callback that is on its way already. Where a late one would do harm, keep the period that
/// Start returned and compare: a callback is told the period that it belongs to.
class Timer {
public:
    using Period = uint64_t;

    explicit Timer(std::function<void(Period)> callback);
    explicit Timer(std::function<void()> callback) : Timer([callback = std::move(callback)](Period) { callback(); }) {}
    Timer(Timer&&) noexcept = default;
    /// Stops, and waits for a callback that is running on another thread.
    ~Timer();

    /// Begins a new period in place of the one before: calls back after `due`, then every `interval` if there is one.
    /// Callbacks never overlap: what expires while one runs comes right after it, once.
    Period Start(std::chrono::nanoseconds due, std::chrono::nanoseconds interval = {});
    void Stop() noexcept;

private:
    friend class ManualTimers;
    class Queue;
    class State;
    Ref<State> m_state;
};

/// For a test's clock: while it lives, timers expire only inside RunDue.
class ManualTimers {
public:
    ManualTimers();
    ManualTimers(const ManualTimers&) = delete;
    ~ManualTimers();

    /// When the next timer expires, in the elapsed time of the device's clock.
    std::optional<std::chrono::nanoseconds> NextDue() const;
    /// Calls back for every timer that has expired, on this thread.
    void RunDue();
};

}
