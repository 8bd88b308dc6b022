#pragma once

#include "base/Cancellation.h"

#include <string>

namespace base {

/// Returns a token that is cancelled when the program has to exit: because the user or the system requests it, or
/// because the parent process that reads its output has exited. Call it once, before any thread is started.
CancellationToken WatchForTermination();

/// Reports the address of this program to the parent process. Throws IOException if the parent has exited, which may
/// have happened before we could watch for it.
void ReportToParent(const std::string& address);
/// Reports the current start-up step to the parent process, before the address is available.
void ReportProgressToParent(std::string_view step);
constexpr std::string_view ProgressMark = "... "; ///< the prefix of progress lines
/// The beginning of the servers' error message if other servers use the same folder. The game then waits until those
/// have exited.
constexpr std::string_view FolderInUse = "Other servers are already using";

}
