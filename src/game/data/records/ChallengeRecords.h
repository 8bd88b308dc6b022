#pragma once

#include "game/data/balance/Challenges.h"
#include "game/data/kinds/Metagame.h"

// Planned, active and closed challenges, the players' results, and leaderboard entries. The balance defines the types
// of challenges.

namespace ZR_Core {

ENUM(ChallengeStatus, uint8_t, Default, Closed, Active, Planned, Removed)
ENUM(ChallengeJoiningResult, uint8_t, Default, Success, NoSuchChallenge, InvalidStatus, AlreadyJoined,
     NotEnoughResources, NotEnoughLevel, TooLeastTime)

struct ChallengeDesc {
    int32_t ID = 0;
    int32_t BalanceID = 0; // ID of the ChallengeBalanceDesc
    ChallengeOwnerType OwnerType{};
    ChallengeRegularityType RegularityType{};
    ChallengeStatus Status{};
    base::DateTime StartDate;
    base::DateTime FinishDate;
    BXDictionary<int32_t, int32_t> Champions; // accounts by rank
    WIRE_RECORD(ChallengeDesc)

    /// The new challenge has no ID yet.
    static ChallengeDesc Create(const ChallengeBalanceDesc& balance, ChallengeStatus status, base::DateTime start,
                                base::DateTime finish);

    // Looked up in the balance. These throw an exception if it doesn't contain the challenge.

    const ChallengeBalanceDesc& BalanceDesc() const;
    const TokensSettingsDesc& TokensSettings() const;
    // The first two return Default unless the challenge is regular, the last one unless it is specific.
    ZR_Core::RegularChallengePeriodType RegularChallengePeriodType() const;
    ZR_Core::RegularChallengeType RegularChallengeType() const;
    ZR_Core::SpecificChallengeType SpecificChallengeType() const;
};

struct PersonalChallengeResultDesc {
    int32_t ChallengeID = 0;
    int32_t AccountID = 0;
    BXList<int32_t> BestResults; // below 1 for attempts that are still to come; our servers leave these out
    int32_t CurrentScore = 0;    // the sum of BestResults; determines the rank
    int32_t TotalScore = 0;      // the sum of all results; determines the guaranteed reward
    int32_t Tokens = 0;
    int32_t UnfinishedResult = 0; // result of the current attempt
    base::DateTime UnfinishedResultDate;
    BXList<int32_t> ChampionReward; // reward IDs
    bool ChampionRewardTaken = false;
    BXList<int32_t> GuaranteedReward;
    bool GuaranteedRewardTaken = false;
    WIRE_RECORD(PersonalChallengeResultDesc)

    /// The guaranteed rewards come first.
    BXList<int32_t> GetReward() const;
    /// Returns the rewards that haven't been claimed yet, and marks them as claimed.
    BXList<int32_t> TakeReward();
    bool RewardTaken() const { return ChampionRewardTaken && GuaranteedRewardTaken; }
    void SetRewardTaken(bool taken) { ChampionRewardTaken = GuaranteedRewardTaken = taken; }
};

/// The village host's data about a player's challenges at login.
struct ChallengesInitDesc {
    struct KnownChallenge {
        ZR_Core::ChallengeDesc ChallengeDesc;
        std::optional<PersonalChallengeResultDesc> Result; // set once the player has joined
        WIRE_RECORD(KnownChallenge)
    };
    /// A challenge that has been removed, with rewards for the player.
    struct RemovedChallenge {
        int32_t ChallengeID = 0; // the BalanceID; Result contains the challenge's ID
        PersonalChallengeResultDesc Result;
        WIRE_RECORD(RemovedChallenge)
    };
    BXList<KnownChallenge> Challenges;
    BXList<RemovedChallenge> ChallengesToTakeReward;
    WIRE_RECORD(ChallengesInitDesc)
};

// These two are for servers that store rewards and unfinished attempts separately from the results. Ours don't.
struct ChallengeRewardDesc {
    BXList<int32_t> Reward;
    bool RewardTaken = false;
    WIRE_RECORD(ChallengeRewardDesc)
};

struct ChallengeUnfinishedResultDesc {
    int32_t Result = 0;
    base::DateTime StartDate;
    WIRE_RECORD(ChallengeUnfinishedResultDesc)
};

/// The champions of a challenge, sent when it is closed.
struct ChallengeCloseAdditionalData {
    BXDictionary<int32_t, int32_t> ChampionsIDs;
    WIRE_RECORD(ChallengeCloseAdditionalData)
};

// Leaderboard entries. Each ZR class extends its base class with the data that screens display.

struct ChallengeLeaderboardDesc : PersonalChallengeResultDesc {
    int32_t Place = 0;
    WIRE_RECORD(ChallengeLeaderboardDesc)
};
struct ZRChallengeLeaderboardDesc : ChallengeLeaderboardDesc {
    std::string PlayerName;
    std::string PlayerClanName;
    AvatarType PlayerAvatarType = FirstAvatar;
    std::string PlayerAvatarURL;
    VIPRingType PlayerCurrentRingType{};
    WIRE_RECORD(ZRChallengeLeaderboardDesc)
};

struct LastChampionsLeadearboardDesc {
    int32_t ChallengeBalanceID = 0;
    base::DateTime ChallengeFinishTime;
    int32_t ChallengeCurrentScore = 0;
    WIRE_RECORD(LastChampionsLeadearboardDesc)
};
struct ZRChallengeLastChampionsLeadearboardDesc : LastChampionsLeadearboardDesc {
    int32_t AccountID = 0;
    std::string PlayerName;
    std::string PlayerClanName;
    AvatarType PlayerAvatarType = FirstAvatar;
    std::string PlayerAvatarURL;
    VIPRingType PlayerCurrentRingType{};
    WIRE_RECORD(ZRChallengeLastChampionsLeadearboardDesc)
};

struct SeasonLeaderboardDesc {
    int32_t Place = 0;
    int32_t TotalScore = 0;
    WIRE_RECORD(SeasonLeaderboardDesc)
};
struct ZRChallengeSeasonLeaderboardDesc : SeasonLeaderboardDesc {
    int32_t AccountID = 0;
    std::string PlayerName;
    std::string PlayerClanName;
    AvatarType PlayerAvatarType = FirstAvatar;
    std::string PlayerAvatarURL;
    VIPRingType PlayerCurrentRingType{};
    WIRE_RECORD(ZRChallengeSeasonLeaderboardDesc)
};

}
