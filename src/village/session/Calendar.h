#pragma once

#include "core/utils/DateTimePeriod.h"

// ---- Recurring periods. The balance has the dates of the first one. GetYearlyPeriod and GetRepeatedPeriod return the
// period that contains a given time, or else the next one.

/// On the same days each year. 29 February becomes the 28th in other years.
BX::Core::DateTimePeriod GetYearlyPeriod(const BX::Core::DateTimePeriod& days, base::DateTime time);
/// `first`, repeated every `repeatDays` days. With 0, always returns `first`.
BX::Core::DateTimePeriod GetRepeatedPeriod(const BX::Core::DateTimePeriod& first, int32_t repeatDays,
                                           base::DateTime time);

/// The period that starts in `year`; it may end in the year after.
BX::Core::DateTimePeriod InYear(const BX::Core::DateTimePeriod& days, int32_t year);

/// The next time that is this number of minutes after midnight.
base::DateTime NextTimeOfDay(base::DateTime now, int32_t minutes);

// ---- Stored dates

/// True if `then` is less than `maxAge` ago. False for dates in the future, which were recorded while the clock was
/// wrong.
bool IsRecent(base::DateTime then, base::TimeSpan maxAge, base::DateTime now);

/// Corrects a date that was set while the clock was ahead. `latest` is the latest date that is possible now, and
/// replaces later ones. Up to a minute more is allowed, since the clocks of client and host can differ.
void ClampDate(base::DateTime& date, base::DateTime latest);
