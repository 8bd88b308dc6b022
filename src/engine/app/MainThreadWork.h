#pragma once

#include "base/Action.h"

namespace engine {

/// The application's side of MainThread.
struct MainThreadWork {
    /// The calling thread becomes the main thread.
    static void Open();
    /// There is no main thread any more. What nobody ran is dropped.
    static void Close();
    /// Runs what has been handed over, then as many pieces as fit into the frame. An error is reported as unhandled,
    /// and the next one runs.
    static void Run();
    /// A piece of work that may wait some frames, so that none takes long. Main thread.
    static void AddPiece(base::Action piece);
};

}
