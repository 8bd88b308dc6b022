#pragma once

#include "base/Clock.h"
#include "village/session/Calendar.h"

/// True for a moment after the player's first click. By then, another widget may be under their finger, or the same one
/// may do something new. It mustn't receive the second click of a double click.
inline bool IsDoubleClick(base::DateTime firstClick) {
    return IsRecent(firstClick, std::chrono::milliseconds(800), base::Clock::Device().UtcNow());
}
