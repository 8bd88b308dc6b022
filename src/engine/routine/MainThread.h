#pragma once

#include "base/Action.h"

namespace engine {

/// The thread of the application, on which game code runs, and what other threads hand to it.
struct MainThread {
    /// False on every thread while no application runs.
    static bool IsCurrent() noexcept;
    /// Throws InvalidOperationException on another thread.
    static void Check();
    /// Runs the work on the main thread, where a frame announces finished loads and web requests. It never runs inside
    /// this call, and is dropped when the application ends before. Any thread.
    static void HandOver(base::Action work);
};

}
