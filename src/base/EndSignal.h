#pragma once

#include "base/Cancellation.h"

#include <string>

namespace base {

/// Tells a program when it has to exit.
struct EndSignals {
    /// Cancelled when the parent process that reads the program's output has exited, or the terminal was closed. The
    /// program may then continue as long as others need it. Also cancelled together with ExitRequested.
    CancellationToken ParentEnded;
    /// Cancelled when the user or the system requests that the program exits.
    CancellationToken ExitRequested;
};
/// Call it once, before any thread is started.
EndSignals WatchForTermination();
/// The signal with which a parent process cancels ParentEnded.
extern const int ParentEndSignal;

/// Reports the address of this program to the parent process. Throws IOException if the parent has exited, which may
/// have happened before we could watch for it.
void ReportToParent(const std::string& address);
/// Reports the current start-up step to the parent process, before the address is available.
void ReportProgressToParent(std::string_view step);
constexpr std::string_view ProgressMark = "... "; ///< the prefix of progress lines
/// The beginning of the servers' error message if other servers use the same folder. The game then waits until those
/// have exited.
constexpr std::string_view FolderInUse = "Other servers are already using";
/// A file in that folder. The game locks it while it waits for the folder. If servers only continue for friends of
/// their last game, they then exit.
constexpr std::string_view RequestFile = "request";

}
