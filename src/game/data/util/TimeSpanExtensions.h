#pragma once

#include "base/DateTime.h"

namespace ZR_Core::Utils {

/// Rounds times for timers, which show days, hours, minutes and seconds. `accuracy` is the number of units shown,
/// starting with the first that isn't 0.
struct TimeSpanExtensions {
    /// Drops the smaller units.
    static base::TimeSpan Floor(base::TimeSpan span, int32_t accuracy);
    /// Like Floor, but adds 1 to the last of the `accuracy` units. Adds nothing if `accuracy` is 1, if that unit is 0,
    /// or if it would be smaller than a second.
    static base::TimeSpan Ceilling(base::TimeSpan span, int32_t accuracy);
};

}
