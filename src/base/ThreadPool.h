#pragma once

#include "base/Action.h"

namespace base {

/// Threads for short jobs that don't need a particular thread. A job may block: if all threads are busy and no job
/// starts for a moment, the pool adds a thread.
class ThreadPool {
public:
    /// Queues the job; jobs start in order. An exception that leaves a job is reported as unhandled. Thread-safe.
    static void Post(Action job);
    /// True if no job is running or queued. For tests that wait until everything is done.
    static bool IsIdle();
};

}
