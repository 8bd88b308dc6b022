#pragma once

#include "base/Action.h"

namespace engine {

/// The application's thread, which runs the game code and the work that other threads post to it.
struct MainThread {
    /// Always false while no application is running.
    static bool IsCurrent() noexcept;
    /// Throws InvalidOperationException if called on another thread.
    static void Check();
    /// Runs the work on the main thread, in the step of the frame that completes loads and web requests. It never runs
    /// inside this call, and is dropped if the application ends first. Thread-safe.
    static void Post(base::Action work);
};

}
