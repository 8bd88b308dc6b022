#pragma once

#include "core/utils/DateTimePeriod.h"

// ---- What comes again. The balance says once when that is; these find the time that counts at a moment: as it runs
// then, or else the next one.

/// On the same days of each year. 29 February is the 28th in most of them.
BX::Core::DateTimePeriod GetYearlyPeriod(const BX::Core::DateTimePeriod& days, base::DateTime time);
/// Every so many days after the first time. With 0 there is no other one.
BX::Core::DateTimePeriod GetRepeatedPeriod(const BX::Core::DateTimePeriod& first, int32_t repeatDays,
                                           base::DateTime time);

/// The period in that year; it may end in the next one.
BX::Core::DateTimePeriod InYear(const BX::Core::DateTimePeriod& days, int32_t year);

/// The next moment that is so many minutes after midnight.
base::DateTime NextTimeOfDay(base::DateTime now, int32_t minutes);

// ---- What is stored

/// Whether it was less than so long ago. What is still to come was noted while the clock was wrong.
bool HasJustBeen(base::DateTime then, base::TimeSpan time, base::DateTime now);

/// Where the clock has been ahead, dates lie farther in the future than their rules let them. This one comes back to
/// the latest that its rule allows now. Clocks of client and host differ by some seconds: that is no reason.
void BringBack(base::DateTime& date, base::DateTime latest);
