/*
 * Works out when a recurring balance period runs next and checks stored dates, from its arguments
 * alone.
 */
#include "village/session/Calendar.h"

using base::DateTime;
using BX::Core::DateTimePeriod;

static DateTime InYear(DateTime day, int32_t year) {
    return day.AddYears(year - day.Year()).WithKind(base::DateTimeKind::Utc);
}

DateTimePeriod InYear(const DateTimePeriod& days, int32_t year) {
    // A period from 20 December to 5 January has start month 12 > 1, so it finishes in `year` + 1.
    return {InYear(days.Start, year), InYear(days.Finish, year + (days.Start.Month() > days.Finish.Month()))};
}

DateTimePeriod GetYearlyPeriod(const DateTimePeriod& days, DateTime time) {
    // Begins a year early because last year's period may still be running after New Year.
    for (int32_t year = time.Year() - 1;; ++year)
        if (const DateTimePeriod period = InYear(days, year); period.Finish > time) return period;
}

DateTimePeriod GetRepeatedPeriod(const DateTimePeriod& first, int32_t repeatDays, DateTime time) {
    if (repeatDays <= 0 || time < first.Finish) return first;
    // A period is over at its exact finish: with a finish on day 10 and 7 repeat days, day 10
    // gives 0 / 7 + 1 = 1, so the next finish is day 17.
    const int32_t times = (time - first.Finish).Days() / repeatDays + 1;
    const base::TimeSpan skipped = std::chrono::days(int64_t{times} * repeatDays);
    return {first.Start + skipped, first.Finish + skipped};
}

DateTime NextTimeOfDay(DateTime now, int32_t minutes) {
    const DateTime today = now.Date().AddMinutes(minutes);
    return today > now ? today : today.AddDays(1);
}

bool IsRecent(DateTime then, base::TimeSpan maxAge, DateTime now) { return then <= now && now < then + maxAge; }

void ClampDate(DateTime& date, DateTime latest) {
    if (date > latest.AddMinutes(1)) date = latest;
}
