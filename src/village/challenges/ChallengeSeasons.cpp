/*
 * Turns the season spans of the balance, which serve for every year, into seasons of a certain
 * year. SpanOf reads a span, and GetSeasonPeriods and GetPeriod each choose the year for it by
 * their own rule. ChallengeSeasonDesc stores the dates of GetSeasonPeriods, and GetCurrentSeason
 * tries one such season for each type.
 */
#include "village/challenges/ChallengeSeasons.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "game/balance/BalanceManager.h"
#include "village/session/Calendar.h"

using BX::Core::DateTimePeriod;
using ZR_Core::ChallengeSeasonType;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(ChallengeSeasonDesc, SeasonType, Start, Finish)

/// Returns the season that comes this number of seasons later.
static ChallengeSeasonType SeasonAfter(ChallengeSeasonType type, int32_t seasons) {
    // The calculation relies on the four seasons having consecutive enum values, with Autumn as
    // the lowest.
    const auto first = static_cast<int32_t>(ChallengeSeasonType::Autumn);
    const auto number = static_cast<int32_t>(type) - first;
    if (number < 0 || number > 3) throw base::Exception("Invalid type: " + base::EnumText(type));
    // GetPrev goes 3 seasons forward, not 1 back, so that the sum can't be negative: from number 0
    // it gets (0 + 3) % 4 = 3.
    return static_cast<ChallengeSeasonType>(first + (number + seasons) % 4);
}
ChallengeSeasonType GetNext(ChallengeSeasonType type) { return SeasonAfter(type, 1); }
ChallengeSeasonType GetPrev(ChallengeSeasonType type) { return SeasonAfter(type, 3); }

// ---- Dates

static const DateTimePeriod& SpanOf(ChallengeSeasonType type) {
    return BalanceManager::Instance().ChallengesSettings->CommonSettings.HallOfGlorySeasonsPeriods[type];
}

DateTimePeriod GetSeasonPeriods(ChallengeSeasonType type, base::DateTime time) {
    // Last year's season is tried first, because one that crosses the turn of the year may still
    // be running.
    const DateTimePeriod previous = InYear(SpanOf(type), time.Year() - 1);
    return time < previous.Finish ? previous : InYear(SpanOf(type), time.Year());
}

DateTimePeriod GetPeriod(ChallengeSeasonType type, base::DateTime time) {
    const DateTimePeriod& span = SpanOf(type);
    // Compares months only. The bool then counts as 1 in the subtraction: for a span from December
    // to February, April 2024 gives the season of 2023.
    const bool hasBegunLastYear = span.Start.Month() > span.Finish.Month() && time.Month() < span.Start.Month();
    return InYear(span, time.Year() - hasBegunLastYear);
}

ChallengeSeasonDesc::ChallengeSeasonDesc(ChallengeSeasonType type, base::DateTime time) : SeasonType(type) {
    const DateTimePeriod period = GetSeasonPeriods(type, time);
    Start = period.Start;
    Finish = period.Finish;
}
ChallengeSeasonDesc ChallengeSeasonDesc::GetNext() const { return {::GetNext(SeasonType), Finish.AddDays(1)}; }
ChallengeSeasonDesc ChallengeSeasonDesc::GetPrev() const { return {::GetPrev(SeasonType), Start.AddDays(-1)}; }

ChallengeSeasonDesc ChallengeSeasonUtils::GetCurrentSeason(base::DateTime time) {
    for (const ChallengeSeasonType type : base::EnumValues<ChallengeSeasonType>()) {
        if (type == ChallengeSeasonType::Default) continue;
        const ChallengeSeasonDesc season(type, time);
        // Start belongs to the season and Finish doesn't, so a moment where two seasons meet is
        // only in the later one.
        if (season.Start <= time && season.Finish > time) return season;
    }
    throw base::Exception("Can't get current season for time: " + time.ToString());
}
