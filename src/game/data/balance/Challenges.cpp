/*
 * Describes the challenge settings and creates the objects that fit a challenge's owner and
 * regularity. Each of these two types selects a derived class behind a base reference, so a type
 * and its settings have to change together, through the setters. The token settings are
 * independent of this.
 */
#include "game/data/balance/Challenges.h"

#include "base/DescribeWire.h"
#include "base/Errors.h"

namespace ZR_Core {

DESCRIBE(ChallengeOwnerSettings)
DESCRIBE(ChallengePersonalSettings, Base<ChallengeOwnerSettings>)
DESCRIBE(ChallengeClanSettings, Base<ChallengeOwnerSettings>, BestPlayersCount)
DESCRIBE(ChallengeRegularitySettings)
DESCRIBE(ChallengeRegularSettings, Base<ChallengeRegularitySettings>, PeriodType, ChallengeType)
DESCRIBE(ChallengeSpecificSettings, Base<ChallengeRegularitySettings>, ChallengeType, Period, DaysToKeepClosed)

DESCRIBE_WIRE(ResourceCostDesc, Cost, As<uint8_t>(Type))

namespace {
template <class E> [[noreturn]] void ThrowInvalid(E type) {
    throw base::NotImplementedException("Invalid type " + base::EnumText(type));
}
}

// Unlike CardSettingsDesc::SetType, it has no shortcut for an unchanged type: setting Clan again
// replaces the object, and BestPlayersCount is back at 0.
void ChallengeBalanceDesc::SetOwnerType(ChallengeOwnerType type) {
    switch (type) {
    case ChallengeOwnerType::Default: OwnerSettings = nullptr; break;
    case ChallengeOwnerType::Personal: OwnerSettings = base::Make<ChallengePersonalSettings>(); break;
    case ChallengeOwnerType::Clan: OwnerSettings = base::Make<ChallengeClanSettings>(); break;
    default: ThrowInvalid(type);
    }
    // Reached only after the settings were replaced; an unknown type throws earlier and leaves
    // both members as they were.
    m_ownerType = type;
}

// Nothing is carried over from the previous settings: going from Regular to Specific starts with
// ChallengeType Default and DaysToKeepClosed 0.
void ChallengeBalanceDesc::SetRegularityType(ChallengeRegularityType type) {
    switch (type) {
    case ChallengeRegularityType::Default: RegularitySettings = nullptr; break;
    case ChallengeRegularityType::Regular: RegularitySettings = base::Make<ChallengeRegularSettings>(); break;
    case ChallengeRegularityType::Specific: RegularitySettings = base::Make<ChallengeSpecificSettings>(); break;
    default: ThrowInvalid(type);
    }
    m_regularityType = type;
}

DESCRIBE(ChallengeBalanceDesc, ID, PROPERTY(OwnerType), OwnerSettings, PROPERTY(RegularityType), RegularitySettings,
         JoiningCost, PlayerMinimalNecessaryLevel, EstimatedMinutesToStopJoining, BestResultsCount, ChampionReward,
         GuaranteedReward, TokensSettingsID, IsDisabled)

DESCRIBE(RegularChallengePeriodSettingsDesc, PauseSeconds, PeriodType, PeriodCount)
DESCRIBE(ChallengesCommonSettingsDesc, LeaderboardPlacesCount, LeaderboardUpDownPlacesCount,
         HallOfGloryLastChampionsRegularChallengesLimit, HallOfGloryLastChampionsSpecificChallengesMonthLimit,
         HallOfGlorySeasonsPeriods, HallOfGlorySeasonsTotalChampionsCount, HallOfGlorySeasonsBestChampionsCount)

DESCRIBE(TokensByPlaceDesc, MinPlace, MaxPlace, Tokens)
DESCRIBE(TokensSettingsDesc, GuaranteedTokens, TokensByPlace)

int32_t TokensSettingsDesc::MaxPlace() const {
    // Starts at 0, which is the result for an empty list. The ranges may be in any order: 4 to 10
    // followed by 1 to 3 still gives 10.
    int32_t last = 0;
    for (const TokensByPlaceDesc& places : TokensByPlace) last = std::max(last, places.MaxPlace);
    return last;
}

DESCRIBE(ChallengesSettingsDesc, ChallengeDescs, RegularChallengePeriodSettings, CommonSettings, TokensSettingsDescs,
         ID)

}
