#pragma once

#include "base/Action.h"
#include "base/DateTime.h"
#include "engine/routine/Routine.h"

namespace engine {

/// Runs the work that is posted to MainThread, and long work that is spread over several frames.
struct MainThreadWork {
    /// Makes the calling thread the main thread.
    static void Open();
    /// Ends the role of the main thread, and drops work that hasn't run.
    static void Close();
    /// Runs the posted work, then as many steps of long work as fit into the frame. Work that fails is dropped, its
    /// error is reported as unhandled, and the remaining work still runs.
    static void Run();
    /// Adds work that is spread over several frames. It should often `co_await NextFrame()`, which divides it into
    /// short steps: each frame runs as many of them as fit. Main thread only.
    static void Add(AnyRoutine longWork);
    /// Runs `work` on the thread pool. `work` prepares something and posts it to the main thread. Only the main thread
    /// may call this function.
    static void Prepare(base::Action work);
    /// Announces an operation that advances by a step per frame, such as a login, and takes about `time`. Main thread
    /// only.
    static void Expect(base::TimeSpan time);
    /// True while long work is prepared or runs, or an announced operation is in progress. Frames should then follow
    /// each other quickly.
    static bool IsExpected() noexcept;

    /// For tests: each frame completes all available work, so that loading takes the same number of frames in every
    /// run, however busy the machine is.
    static inline bool IsDeterministic = false;
};

}
