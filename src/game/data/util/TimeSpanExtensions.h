#pragma once

#include "base/DateTime.h"

namespace ZR_Core::Utils {

/// Times as timers show them: in days, hours, minutes and seconds, of which `accuracy` units count, from the first that
/// isn't 0 on.
struct TimeSpanExtensions {
    /// Drops the smaller units.
    static base::TimeSpan Floor(base::TimeSpan span, int32_t accuracy);
    /// Also adds 1 to the last unit that counts, unless that is 0 or the first.
    static base::TimeSpan Ceilling(base::TimeSpan span, int32_t accuracy);
};

}
