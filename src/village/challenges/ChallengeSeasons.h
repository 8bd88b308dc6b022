#pragma once

#include "game/data/balance/Challenges.h"

// The four seasons of a year. Each one has its own challenge champions. The balance says when they start.

// Throw Exception for a type that isn't a season.
ZR_Core::ChallengeSeasonType GetNext(ZR_Core::ChallengeSeasonType type);
ZR_Core::ChallengeSeasonType GetPrev(ZR_Core::ChallengeSeasonType type);

/// Returns the season of this type that contains `time`, or else the one that starts in the same year.
BX::Core::DateTimePeriod GetSeasonPeriods(ZR_Core::ChallengeSeasonType type, base::DateTime time);
/// Like GetSeasonPeriods, except for Winter: between two winters, this returns the previous one, not the next.
BX::Core::DateTimePeriod GetPeriod(ZR_Core::ChallengeSeasonType type, base::DateTime time);

/// A season of a certain year.
struct ChallengeSeasonDesc {
    ZR_Core::ChallengeSeasonType SeasonType{};
    base::DateTime Start;
    base::DateTime Finish;
    RECORD(ChallengeSeasonDesc)

    ChallengeSeasonDesc() = default;
    /// With the dates of GetSeasonPeriods.
    ChallengeSeasonDesc(ZR_Core::ChallengeSeasonType type, base::DateTime time);

    int32_t SeasonYear() const { return Start.Year(); }
    ChallengeSeasonDesc GetNext() const;
    ChallengeSeasonDesc GetPrev() const;
    bool operator==(const ChallengeSeasonDesc&) const = default;
};

struct ChallengeSeasonUtils {
    /// Throws Exception if `time` is between two seasons.
    static ChallengeSeasonDesc GetCurrentSeason(base::DateTime time);
};
