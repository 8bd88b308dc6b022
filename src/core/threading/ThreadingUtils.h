#pragma once

#include "core/events/Handler.h"

#include <atomic>
#include <cstdint>
#include <functional>

namespace BX::Core {

struct ThreadingUtils {
    using DelayedActionDelegate = std::function<void(int32_t milliseconds, Handler<> action)>;

    /// Runs the action once after a delay, on a pool thread.
    static void RunDelayedAction(int32_t milliseconds, Handler<> action);
};

/// The threading settings of the program.
struct Settings {
    /// False for single-threaded programs: then DdMonitor doesn't lock, and callbacks posted to an
    /// AsyncActionSynchronizationContext run immediately.
    static inline std::atomic<bool> IsMultithreadMode = true;
    /// Only stored; nothing reads it.
    static inline std::atomic<bool> IsMutexesEnabled = true;
    /// Runs delayed actions instead of the timer, if set.
    [[clang::no_destroy]] static inline ThreadingUtils::DelayedActionDelegate DelayedActionRunner;

    /// Turns multithreaded mode on. Must be called before other threads start.
    static void SetMultithreadMode(bool enableMutexes = true, ThreadingUtils::DelayedActionDelegate runner = nullptr);
};

}
