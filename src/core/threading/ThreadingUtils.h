#pragma once

#include "core/events/Handler.h"

#include <atomic>
#include <cstdint>
#include <functional>

namespace BX::Core {

struct ThreadingUtils {
    using DelayedActionDelegate = std::function<void(int32_t milliseconds, Handler<> action)>;

    /// Runs the action once, after so many milliseconds. The timer calls it on a pool thread.
    static void RunDelayedAction(int32_t milliseconds, Handler<> action);
};

/// How the program uses threads.
struct Settings {
    /// Off, for a program of one thread: a DdMonitor lets everybody in, and what is posted to an
    /// AsyncActionSynchronizationContext runs at once.
    static inline std::atomic<bool> IsMultithreadMode = true;
    /// Off where somebody guards all of it with mutexes of his own.
    static inline std::atomic<bool> IsMutexesEnabled = true;
    /// Runs delayed actions in place of the timer.
    [[clang::no_destroy]] static inline ThreadingUtils::DelayedActionDelegate DelayedActionRunner;

    /// Before other threads start.
    static void SetMultithreadMode(bool enableMutexes = true, ThreadingUtils::DelayedActionDelegate runner = nullptr);
};

}
