#pragma once

#include "core/events/Handler.h"

#include <cstdint>
#include <functional>

namespace BX::Core {

/// How the program uses threads. It always uses them.
struct Settings {
    static constexpr bool IsMultithreadMode = true;
};

struct ThreadingUtils {
    using DelayedActionDelegate = std::function<void(int32_t milliseconds, Handler<> action)>;

    /// Set at start-up by who runs delayed actions otherwise than by a timer.
    [[clang::no_destroy]] static inline DelayedActionDelegate DelayedActionRunner;

    /// Runs the action once, after so many milliseconds. The timer calls it on a pool thread.
    static void RunDelayedAction(int32_t milliseconds, Handler<> action);
};

}
