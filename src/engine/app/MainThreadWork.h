#pragma once

namespace engine {

/// The application's side of MainThread.
struct MainThreadWork {
    /// The calling thread becomes the main thread.
    static void Open();
    /// There is no main thread any more. What nobody ran is dropped.
    static void Close();
    /// Runs what has been handed over. An error is reported as unhandled, and the next piece runs.
    static void Run();
};

}
