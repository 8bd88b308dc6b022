#pragma once

#include "base/DateTime.h"

struct DateTimeExtensions {
    /// A time of the game's clock as the device would show it, also when one of them is wrong.
    static base::DateTime UtcToLocal(base::DateTime utcTime);
    /// "31/12/2026 23:59:59", in the time of the device.
    static std::string FormatChatDateTime(base::DateTime utcTime);

    /// The same day and time in year 1, for which 29 February is the 28th.
    static base::DateTime NormalizeYear(base::DateTime time);
    /// Whether the time lies between the two or is one of them; without the year, also over the end of the year.
    static bool InRange(base::DateTime time, base::DateTime begin, base::DateTime end, bool ignoreYear = false);
    /// Whether the time lies between the two, or has a time of day between theirs. The end doesn't count.
    static bool InRangeDaily(base::DateTime time, base::DateTime begin, base::DateTime end);

    /// A time between the two, to the second.
    static base::DateTime GetRandomTimeInRange(base::DateTime begin, base::DateTime end);
    /// A time at most so many minutes before or after.
    static base::DateTime GetRandomTimeInRange(base::DateTime time, int32_t minutes);
};
