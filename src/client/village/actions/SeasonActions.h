#pragma once

#include "client/village/actions/PlayerAction.h"
#include "game/data/kinds/States.h"
#include "game/data/records/RewardGrants.h"

#include <optional>

namespace ZR_Core {
enum class ChallengeJoiningResult : uint8_t;
}

// The battle pass, the league, challenges, and emotes for battles.
namespace PlayerActions {

// These two return what the player has received, or an empty record if the reward can't be claimed. `choice` is only
// set if the player can choose between several rewards: it is the index of the selected one.
Task<RewardApplyDesc> ClaimLevelReward(int32_t level, bool isPremium, std::optional<int32_t> choice);
Task<RewardApplyDesc> ClaimTrophyReward(int32_t league, int32_t rewardIndex, std::optional<int32_t> choice);
/// True if the player gets exactly what is shown: there is nothing to choose, to open or to make room for.
bool IsPlainReward(const ZR_Core::RewardDesc& reward);
// Claim all available plain rewards, and return those that the player has received.
Task<BXList<ZR_Core::RewardDesc>> ClaimTrophyRewards();
Task<BXList<ZR_Core::RewardDesc>> ClaimLevelRewards();

/// Buys the next level of the battle pass.
Task<> OpenNextLevel();
/// Claims the resources from last season's surplus medals.
Task<> ClaimLastSeasonCache();

/// The host may refuse.
Task<ChallengeJoiningResult> JoinChallenge(int32_t challengeID);
void TakeChallengeReward(int32_t challengeID);

Task<> BuyEmote(SmileyType emote);
Task<> EquipEmote(SmileyType emote, SmileyType replacedEmote);

}
