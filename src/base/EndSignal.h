#pragma once

#include "base/Cancellation.h"

namespace base {

/// Cancelled when the program has to end: the user or the system asks it to, or the program that has started it has
/// ended. To be called once, before any thread begins.
CancellationToken WatchForTheEnd();

}
