#pragma once

#include "base/Action.h"
#include "base/DateTime.h"
#include "engine/routine/Routine.h"

namespace engine {

/// The application's side of MainThread.
struct MainThreadWork {
    /// The calling thread becomes the main thread.
    static void Open();
    /// There is no main thread any more. What nobody ran is dropped.
    static void Close();
    /// Runs what has been handed over, then as many steps of long work as fit into the frame. An error is reported as
    /// unhandled, and the next one runs.
    static void Run();
    /// Work that may take many frames, so that none of them takes long. It should often wait for the next frame: as
    /// many such steps share one as fit into it. Main thread.
    static void Add(AnyRoutine longWork);
    /// Runs what prepares such work, and hands it over, in the thread pool. Main thread.
    static void Prepare(base::Action work);
    /// Something has begun that goes from step to step with the frames, such as a login, and takes about so long. Main
    /// thread.
    static void Expect(base::TimeSpan time);
    /// Whether any of these is on its way, so that the next frame may bring somebody further.
    static bool IsExpected() noexcept;

    /// No frame leaves anything for the next that it could do. So, in tests, loads take the same frames in every run,
    /// however busy the machine is.
    static inline bool IsPunctual = false;
};

}
