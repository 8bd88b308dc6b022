#pragma once

#include "game/data/balance/Challenges.h"
#include "game/data/kinds/Metagame.h"

// Challenges that run, how a player stands in them, and the rows of their leaderboards. What a challenge is stands in
// the balance.

namespace ZR_Core {

ENUM(ChallengeStatus, uint8_t, Default, Closed, Active, Planned, Removed)
ENUM(ChallengeJoiningResult, uint8_t, Default, Success, NoSuchChallenge, InvalidStatus, AlreadyJoined,
     NotEnoughResources, NotEnoughLevel, TooLeastTime)

struct ChallengeDesc {
    int32_t ID = 0;
    int32_t BalanceID = 0; // of its ChallengeBalanceDesc
    ChallengeOwnerType OwnerType{};
    ChallengeRegularityType RegularityType{};
    ChallengeStatus Status{};
    base::DateTime StartDate;
    base::DateTime FinishDate;
    BXDictionary<int32_t, int32_t> Champions;
    WIRE_RECORD(ChallengeDesc)

    /// One that has no number yet.
    static ChallengeDesc Create(const ChallengeBalanceDesc& balance, ChallengeStatus status, base::DateTime start,
                                base::DateTime finish);

    // By the balance. Throw an exception when it doesn't have the challenge.

    const ChallengeBalanceDesc& BalanceDesc() const;
    const TokensSettingsDesc& TokensSettings() const;
    // Default for a challenge that is of the other regularity.
    ZR_Core::RegularChallengePeriodType RegularChallengePeriodType() const;
    ZR_Core::RegularChallengeType RegularChallengeType() const;
    ZR_Core::SpecificChallengeType SpecificChallengeType() const;
};

struct PersonalChallengeResultDesc {
    int32_t ChallengeID = 0;
    int32_t AccountID = 0;
    BXList<int32_t> BestResults; // below 1 for a try that is still to come
    int32_t CurrentScore = 0;
    int32_t TotalScore = 0; // which decides the guaranteed reward
    int32_t Tokens = 0;
    int32_t UnfinishedResult = 0; // of the present try
    base::DateTime UnfinishedResultDate;
    BXList<int32_t> ChampionReward; // rewards by id
    bool ChampionRewardTaken = false;
    BXList<int32_t> GuaranteedReward;
    bool GuaranteedRewardTaken = false;
    WIRE_RECORD(PersonalChallengeResultDesc)

    /// The guaranteed rewards first.
    BXList<int32_t> GetReward() const;
    /// Rewards that haven't been taken yet. They count as taken then.
    BXList<int32_t> TakeReward();
    bool RewardTaken() const { return ChampionRewardTaken && GuaranteedRewardTaken; }
    void SetRewardTaken(bool taken) { ChampionRewardTaken = GuaranteedRewardTaken = taken; }
};

/// What the village host knows of a player's challenges when he logs in.
struct ChallengesInitDesc {
    struct KnownChallenge {
        ZR_Core::ChallengeDesc ChallengeDesc;
        std::optional<PersonalChallengeResultDesc> Result; // once he has joined
        WIRE_RECORD(KnownChallenge)
    };
    /// One that has gone, with rewards for him.
    struct RemovedChallenge {
        int32_t ChallengeID = 0;
        PersonalChallengeResultDesc Result;
        WIRE_RECORD(RemovedChallenge)
    };
    BXList<KnownChallenge> Challenges;
    BXList<RemovedChallenge> ChallengesToTakeReward;
    WIRE_RECORD(ChallengesInitDesc)
};

/// A reward of a challenge. Only servers keep it so.
struct ChallengeRewardDesc {
    BXList<int32_t> Reward;
    bool RewardTaken = false;
    WIRE_RECORD(ChallengeRewardDesc)
};

/// An attempt that hasn't ended yet. Only servers keep it so.
struct ChallengeUnfinishedResultDesc {
    int32_t Result = 0;
    base::DateTime StartDate;
    WIRE_RECORD(ChallengeUnfinishedResultDesc)
};

/// What closes a challenge.
struct ChallengeCloseAdditionalData {
    BXDictionary<int32_t, int32_t> ChampionsIDs;
    WIRE_RECORD(ChallengeCloseAdditionalData)
};

// Rows of leaderboards: the first class has what every game needs, the one that derives from it what this game shows.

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
