#pragma once

#include "base/Cancellation.h"

#include <string>

namespace base {

/// Cancelled when the program has to end: the user or the system asks it to, or the program that started it and reads
/// its output has ended. To be called once, before any thread begins.
CancellationToken WatchForTheEnd();

/// Tells whoever has started this program where it can be found. Throws IOException when he has gone: that may have
/// been before anybody could watch for it.
void TellStarter(const std::string& place);
/// Tells what takes so long before that.
void TellStarterProgress(std::string_view work);
constexpr std::string_view ProgressMark = "... "; ///< begins such a line

}
