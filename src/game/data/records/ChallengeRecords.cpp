/*
 * Lists the wire fields of challenges, results and leaderboard entries, and merges a player's two
 * kinds of reward. Guaranteed and champion rewards have separate lists and separate flags;
 * GetReward only looks at the lists, while TakeReward also sets the flags.
 */
#include "game/data/records/ChallengeRecords.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

DESCRIBE_WIRE(ChallengeDesc, ID, BalanceID, As<uint8_t>(OwnerType), As<uint8_t>(RegularityType), As<uint8_t>(Status),
              StartDate, FinishDate, Champions)

BXList<int32_t> PersonalChallengeResultDesc::GetReward() const {
    // The flags aren't checked, so claimed rewards are included. Guaranteed {5, 7} and champion
    // {9} give {5, 7, 9} before and after TakeReward.
    BXList<int32_t> reward = GuaranteedReward;
    reward.AddRange(ChampionReward);
    return reward;
}
BXList<int32_t> PersonalChallengeResultDesc::TakeReward() {
    BXList<int32_t> reward;
    // std::exchange sets the flag and returns its old value, so a second call adds nothing. The
    // flag is set even if the list is empty.
    if (!std::exchange(GuaranteedRewardTaken, true)) reward.AddRange(GuaranteedReward);
    if (!std::exchange(ChampionRewardTaken, true)) reward.AddRange(ChampionReward);
    return reward;
}
// The leaderboard entries based on this record include these fields, so a change here changes
// their format too.
DESCRIBE_WIRE(PersonalChallengeResultDesc, ChallengeID, AccountID, BestResults, CurrentScore, TotalScore, Tokens,
              UnfinishedResult, UnfinishedResultDate, ChampionReward, ChampionRewardTaken, GuaranteedReward,
              GuaranteedRewardTaken)

DESCRIBE_WIRE(ChallengesInitDesc::KnownChallenge, ChallengeDesc, PresentFlag(Result))
DESCRIBE_WIRE(ChallengesInitDesc::RemovedChallenge, ChallengeID, Result)
DESCRIBE_WIRE(ChallengesInitDesc, Challenges, ChallengesToTakeReward)

DESCRIBE_WIRE(ChallengeRewardDesc, Reward, RewardTaken)
DESCRIBE_WIRE(ChallengeUnfinishedResultDesc, Result, StartDate)
DESCRIBE_WIRE(ChallengeCloseAdditionalData, ChampionsIDs)

DESCRIBE_WIRE(ChallengeLeaderboardDesc, Base<PersonalChallengeResultDesc>, Place)
DESCRIBE_WIRE(ZRChallengeLeaderboardDesc, Base<ChallengeLeaderboardDesc>, PlayerName, PlayerClanName, PlayerAvatarType,
              PlayerAvatarURL, PlayerCurrentRingType)
DESCRIBE_WIRE(LastChampionsLeadearboardDesc, ChallengeBalanceID, ChallengeFinishTime, ChallengeCurrentScore)
DESCRIBE_WIRE(ZRChallengeLastChampionsLeadearboardDesc, Base<LastChampionsLeadearboardDesc>, AccountID, PlayerName,
              PlayerClanName, PlayerAvatarType, PlayerAvatarURL, PlayerCurrentRingType)
DESCRIBE_WIRE(SeasonLeaderboardDesc, Place, TotalScore)
DESCRIBE_WIRE(ZRChallengeSeasonLeaderboardDesc, Base<SeasonLeaderboardDesc>, AccountID, PlayerName, PlayerClanName,
              PlayerAvatarType, PlayerAvatarURL, PlayerCurrentRingType)

}
