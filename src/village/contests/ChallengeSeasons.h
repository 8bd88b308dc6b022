#pragma once

#include "game/data/balance/Challenges.h"

// The four seasons of a year, in each of which the challenges have their champions. The balance says when they begin.

// Throw Exception for a type that isn't a season.
ZR_Core::ChallengeSeasonType GetNext(ZR_Core::ChallengeSeasonType type);
ZR_Core::ChallengeSeasonType GetPrev(ZR_Core::ChallengeSeasonType type);

/// The season of this type that a moment is in. For a moment outside of it, it is that of the same year; one that
/// crosses the turn of the year is the next one.
BX::Core::DateTimePeriod GetSeasonPeriods(ZR_Core::ChallengeSeasonType type, base::DateTime time);
/// The same by the month alone.
BX::Core::DateTimePeriod GetPeriod(ZR_Core::ChallengeSeasonType type, base::DateTime time);

/// A season of a certain year.
struct ChallengeSeasonDesc {
    ZR_Core::ChallengeSeasonType SeasonType{};
    base::DateTime Start;
    base::DateTime Finish;
    RECORD(ChallengeSeasonDesc)

    ChallengeSeasonDesc() = default;
    /// As GetSeasonPeriods finds it.
    ChallengeSeasonDesc(ZR_Core::ChallengeSeasonType type, base::DateTime time);

    int32_t SeasonYear() const { return Start.Year(); }
    ChallengeSeasonDesc GetNext() const;
    ChallengeSeasonDesc GetPrev() const;
    bool operator==(const ChallengeSeasonDesc&) const = default;
};

struct ChallengeSeasonUtils {
    /// Throws Exception for a moment between the seasons.
    static ChallengeSeasonDesc GetCurrentSeason(base::DateTime time);
};
