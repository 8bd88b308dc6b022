#pragma once

#include "core/collections/BXDictionary.h"
#include "core/utils/DateTimePeriod.h"
#include "core/utils/IBalanceDesc.h"
#include "game/data/kinds/Items.h"
#include "game/data/records/SharedRecord.h"

// Challenges for players and clans: which ones exist, when they run and what the rewards are.

namespace ZR_Core {

ENUM(ChallengeOwnerType, uint8_t, Default, Personal, Clan)
ENUM(ChallengeRegularityType, uint8_t, Default, Regular, Specific)
ENUM(RegularChallengePeriodType, uint8_t, Default, Daily, Weekly, Monthly)
ENUM(RegularChallengeType, uint8_t, Default, Valor, Robbery, Efficiency, Earnings)
ENUM(SpecificChallengeType, uint8_t, Default, YuleRurik, YuleBrynhildr, YuleGunnar, YuleIngvarr)
ENUM(ChallengeSeasonType, uint8_t, Default, Autumn, Winter, Spring, Summer)
ENUM(ChallengePeriodType, int32_t, Second = 1, Minute, Hour, Day, Week, Month, Year)

struct ChallengeOwnerSettings : SharedRecord {
    RECORD(ChallengeOwnerSettings)
};
struct ChallengePersonalSettings : ChallengeOwnerSettings {
    RECORD(ChallengePersonalSettings)
};
struct ChallengeClanSettings : ChallengeOwnerSettings {
    int32_t BestPlayersCount = 0;
    RECORD(ChallengeClanSettings)
};

struct ChallengeRegularitySettings : SharedRecord {
    RECORD(ChallengeRegularitySettings)
};
struct ChallengeRegularSettings : ChallengeRegularitySettings {
    RegularChallengePeriodType PeriodType = RegularChallengePeriodType::Default;
    RegularChallengeType ChallengeType = RegularChallengeType::Default;
    RECORD(ChallengeRegularSettings)
};
struct ChallengeSpecificSettings : ChallengeRegularitySettings {
    SpecificChallengeType ChallengeType = SpecificChallengeType::Default;
    BX::Core::DateTimePeriod Period;
    int32_t DaysToKeepClosed = 0; // how long the winners are shown after the end
    RECORD(ChallengeSpecificSettings)
};

struct ResourceCostDesc {
    int32_t Cost = 0;
    ResourceType Type = ResourceType::Silver;
    WIRE_RECORD(ResourceCostDesc)
};

/// One type of challenge.
class ChallengeBalanceDesc {
public:
    int32_t ID = 0;
    base::Ref<ChallengeOwnerSettings> OwnerSettings;           // null for the type Default
    base::Ref<ChallengeRegularitySettings> RegularitySettings; // null for the type Default
    ResourceCostDesc JoiningCost;
    int32_t PlayerMinimalNecessaryLevel = 0;
    float EstimatedMinutesToStopJoining = 0;                 // before the end of the challenge
    int32_t BestResultsCount = 0;                            // how many of a player's best battles count for the rank
    BXDictionary<int32_t, BXList<int32_t>> ChampionReward;   // reward IDs for each rank, the best first
    BXDictionary<int32_t, BXList<int32_t>> GuaranteedReward; // reward IDs for each minimum score, the lowest first
    int32_t TokensSettingsID = 0;
    bool IsDisabled = false;

    ChallengeOwnerType OwnerType() const { return m_ownerType; }
    ChallengeRegularityType RegularityType() const { return m_regularityType; }
    // Replace the settings with new ones. Throw NotImplementedException for an unknown type.
    void SetOwnerType(ChallengeOwnerType type);
    void SetRegularityType(ChallengeRegularityType type);
    RECORD(ChallengeBalanceDesc)

private:
    ChallengeOwnerType m_ownerType = ChallengeOwnerType::Default;
    ChallengeRegularityType m_regularityType = ChallengeRegularityType::Default;
};

/// The duration of a regular challenge, and the pause before the next one.
struct RegularChallengePeriodSettingsDesc {
    int32_t PauseSeconds = 0;
    ChallengePeriodType PeriodType{}; // the unit of PeriodCount
    int32_t PeriodCount = 0;
    RECORD(RegularChallengePeriodSettingsDesc)
};

struct ChallengesCommonSettingsDesc {
    int32_t LeaderboardPlacesCount = 0;
    int32_t LeaderboardUpDownPlacesCount = 0;                         // ranks shown above and below the player
    int32_t HallOfGloryLastChampionsRegularChallengesLimit = 0;       // for each type of challenge
    int32_t HallOfGloryLastChampionsSpecificChallengesMonthLimit = 0; // older champions aren't shown
    BXDictionary<ChallengeSeasonType, BX::Core::DateTimePeriod> HallOfGlorySeasonsPeriods; // repeated every year
    int32_t HallOfGlorySeasonsTotalChampionsCount = 0;
    int32_t HallOfGlorySeasonsBestChampionsCount = 0; // a golden line separates them from the others
    RECORD(ChallengesCommonSettingsDesc)
};

/// Tokens are points for the ranking of a season in the hall of glory.
struct TokensByPlaceDesc {
    int32_t MinPlace = 0;
    int32_t MaxPlace = 0;
    int32_t Tokens = 0;
    RECORD(TokensByPlaceDesc)
};

struct TokensSettingsDesc {
    int32_t GuaranteedTokens = 0;            // for every player with a score
    BXList<TokensByPlaceDesc> TokensByPlace; // added to GuaranteedTokens
    RECORD(TokensSettingsDesc)

    /// The last place that gets more than the guaranteed tokens.
    int32_t MaxPlace() const;
};

struct ChallengesSettingsDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "challenges";
    BXList<ChallengeBalanceDesc> ChallengeDescs;
    BXDictionary<RegularChallengePeriodType, RegularChallengePeriodSettingsDesc> RegularChallengePeriodSettings;
    ChallengesCommonSettingsDesc CommonSettings;
    BXDictionary<int32_t, TokensSettingsDesc> TokensSettingsDescs;
    int32_t ID = 0;
    RECORD(ChallengesSettingsDesc)
};

}
