#pragma once

#include "base/DateTime.h"

namespace BX::Core {

struct TimeUtils {
    /// Returns the whole seconds since the start of 1970. `time` must be in UTC.
    static uint64_t ToUNIXFormat(base::DateTime time) {
        return static_cast<uint64_t>((time - base::DateTime::UnixEpoch).Ticks() / base::TimeSpan::TicksPerSecond);
    }
};

struct DateTimeExtentions {
    static base::DateTime AddWeeks(base::DateTime date, int32_t weeks) { return date.AddDays(7.0 * weeks); }
    static base::DateTime StartOfDay(base::DateTime date) { return date.Date(); }
    /// Returns `date` itself if it falls on the weekday, or else the next date that does, at the same time of day.
    static base::DateTime NextDayOfWeek(base::DateTime date, base::DayOfWeek dayOfWeek) {
        const int32_t days = static_cast<int32_t>(dayOfWeek) - static_cast<int32_t>(date.DayOfWeek());
        return date.AddDays(days < 0 ? days + 7 : days);
    }
};

}
