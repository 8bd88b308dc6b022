#pragma once

#include "base/DateTime.h"

struct DateTimeExtensions {
    /// Converts a time of the game's clock to the device's local time, even if the two clocks differ.
    static base::DateTime UtcToLocal(base::DateTime utcTime);
    /// Returns "31/12/2026 23:59:59", in the device's local time.
    static std::string FormatChatDateTime(base::DateTime utcTime);

    /// Returns the same day and time in year 1. 29 February becomes the 28th.
    static base::DateTime NormalizeYear(base::DateTime time);
    /// True if the time is between the two, inclusive. With `ignoreYear`, the range may cross the end of the year.
    static bool InRange(base::DateTime time, base::DateTime begin, base::DateTime end, bool ignoreYear = false);
    /// True if the time is between the two, or if its time of day is between theirs, on any day. The latter never
    /// applies to a range such as 22:00 to 2:00. `end` is exclusive.
    static bool InRangeDaily(base::DateTime time, base::DateTime begin, base::DateTime end);

    /// Returns a random time between the two, in whole seconds.
    static base::DateTime GetRandomTimeInRange(base::DateTime begin, base::DateTime end);
    /// Returns a random time that differs from `time` by at most `minutes`.
    static base::DateTime GetRandomTimeInRange(base::DateTime time, int32_t minutes);
};
