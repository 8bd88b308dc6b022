#pragma once

#include "base/Action.h"

namespace base {

/// Threads for short work that belongs to no thread in particular. A job may block: when all threads are busy and none
/// gets to the next job for a moment, the pool adds a thread.
class ThreadPool {
public:
    /// Runs the job soon. Jobs start in the order in which they come. An error that leaves one is reported as
    /// unhandled. Any thread.
    static void Post(Action job);
    /// No job runs or waits. For tests, which go on when all is done.
    static bool IsIdle();
};

}
