/*
 * Places the season spans of the balance, whose own years are ignored, in the year that fits a
 * given moment. From does this for a start year and moves the finish to the next year if the span
 * crosses the turn of the year. The lookups differ only in how they choose the start year, and
 * ChallengeSeasonDesc uses GetSeasonPeriods.
 */
#include "village/contests/ChallengeSeasons.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "game/balance/BalanceManager.h"

using BX::Core::DateTimePeriod;
using ZR_Core::ChallengeSeasonType;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(ChallengeSeasonDesc, SeasonType, Start, Finish)

/// The season that comes so many seasons later.
static ChallengeSeasonType After(ChallengeSeasonType type, int32_t seasons) {
    // The four seasons must have consecutive enum values, beginning with Autumn.
    const auto first = static_cast<int32_t>(ChallengeSeasonType::Autumn);
    const auto number = static_cast<int32_t>(type) - first;
    if (number < 0 || number > 3) throw base::Exception("Invalid type: " + base::EnumText(type));
    // One season back is written as 3 forward, which keeps the sum from being negative: number 0
    // becomes 3.
    return static_cast<ChallengeSeasonType>(first + (number + seasons) % 4);
}
ChallengeSeasonType GetNext(ChallengeSeasonType type) { return After(type, 1); }
ChallengeSeasonType GetPrev(ChallengeSeasonType type) { return After(type, 3); }

// ---- When they are

namespace {

const DateTimePeriod& SpanOf(ChallengeSeasonType type) {
    return BalanceManager::Instance().ChallengesSettings->CommonSettings.HallOfGlorySeasonsPeriods[type];
}
// Only months are compared, so a span that starts and finishes in the same month counts as lying
// within one year.
bool CrossesTheYear(const DateTimePeriod& span) { return span.Start.Month() > span.Finish.Month(); }

base::DateTime InYear(base::DateTime day, int32_t year) {
    return {year, day.Month(), day.Day(), day.Hour(), day.Minute(), day.Second(), base::DateTimeKind::Utc};
}
DateTimePeriod From(const DateTimePeriod& span, int32_t year) {
    // The bool adds 0 or 1: December 1 to March 1, placed in 2023, finishes on March 1, 2024.
    return {InYear(span.Start, year), InYear(span.Finish, year + CrossesTheYear(span))};
}

}

DateTimePeriod GetSeasonPeriods(ChallengeSeasonType type, base::DateTime time) {
    const DateTimePeriod& span = SpanOf(type);
    // With a finish on March 1, January 15, 2024 still belongs to the winter of 2023, but March 1,
    // 2024 already gets the winter of 2024.
    const bool hasBegunBefore = CrossesTheYear(span) && time < InYear(span.Finish, time.Year());
    return From(span, time.Year() - hasBegunBefore);
}

DateTimePeriod GetPeriod(ChallengeSeasonType type, base::DateTime time) {
    const DateTimePeriod& span = SpanOf(type);
    // Every month before the starting one counts as last year's: for a start in December, April
    // 2024 gives the winter of 2023, although that is over.
    const bool hasBegunBefore = CrossesTheYear(span) && time.Month() < span.Start.Month();
    return From(span, time.Year() - hasBegunBefore);
}

DateTimePeriod GetYearlyPeriod(const DateTimePeriod& days, base::DateTime time) {
    // Begins a year early, because a span that crosses the turn of the year may still be running.
    // The first one that finishes after the moment is returned, even if it hasn't started yet.
    for (int32_t year = time.Year() - 1;; ++year)
        if (const DateTimePeriod period = From(days, year); period.Finish > time) return period;
}

ChallengeSeasonDesc::ChallengeSeasonDesc(ChallengeSeasonType type, base::DateTime time) : SeasonType(type) {
    const DateTimePeriod period = GetSeasonPeriods(type, time);
    Start = period.Start;
    Finish = period.Finish;
}
// The type is already known, so the day after the finish only serves to pick the year.
ChallengeSeasonDesc ChallengeSeasonDesc::GetNext() const { return {::GetNext(SeasonType), Finish.AddDays(1)}; }
ChallengeSeasonDesc ChallengeSeasonDesc::GetPrev() const { return {::GetPrev(SeasonType), Start.AddDays(-1)}; }

ChallengeSeasonDesc ChallengeSeasonUtils::GetCurrentSeason(base::DateTime time) {
    for (const ChallengeSeasonType type : base::EnumValues<ChallengeSeasonType>()) {
        if (type == ChallengeSeasonType::Default) continue;
        const ChallengeSeasonDesc season(type, time);
        // The finish is excluded, so that adjoining seasons don't both contain the moment where
        // they meet.
        if (season.Start <= time && season.Finish > time) return season;
    }
    throw base::Exception("Can't get current season for time: " + time.ToString());
}
