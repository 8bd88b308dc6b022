#pragma once

#include "base/DateTime.h"

namespace ZR_Client::Utils {

/// How players read durations, with the short words of their language for the units.
struct StringUtils {
    /// "1d 2h 5s": units that are 0 are left out.
    static std::string ConvertTimeSpanFull(base::TimeSpan time);
    /// Of the first units alone, as many as `accuracy` says. Without `allowNegative`, less than nothing is nothing.
    static std::string ConvertTimeSpan(base::TimeSpan time, int32_t accuracy, bool allowNegative = false);
    /// The largest unit alone, with weeks for more than 7 days.
    static std::string ConvertTimeSpanMinimized(base::TimeSpan time);
};

}
