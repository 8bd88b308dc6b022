#pragma once

#include "client/village/deeds/Deed.h"
#include "game/data/kinds/States.h"
#include "game/data/records/RewardGrants.h"

#include <optional>

namespace ZR_Core {
enum class ChallengeJoiningResult : uint8_t;
}

// The battle pass, the league, challenges, and emotes for battles.
namespace Deeds {

// ---- A reward is given with what he has got, which is nothing when he comes too late. `choice` is the place of what
// he has chosen where there are several.

Task<RewardApplyDesc> TakeLevelReward(int32_t level, bool isPremium, std::optional<int32_t> choice);
Task<RewardApplyDesc> TakeTrophyReward(int32_t league, int32_t place, std::optional<int32_t> choice);
/// Whether he gets just what he sees: there is nothing to choose, to open, or to make room for.
bool IsPlainReward(const ZR_Core::RewardDesc& reward);
// All such that wait. They give those that he has got.
Task<BXList<ZR_Core::RewardDesc>> TakeTrophyRewards();
Task<BXList<ZR_Core::RewardDesc>> TakeLevelRewards();

/// The next level of the battle pass, for money.
Task<> OpenNextLevel();
/// What more medals had brought.
Task<> TakeLastSeasonsCache();

/// The host may refuse.
Task<ChallengeJoiningResult> JoinChallenge(int32_t challengeID);
void TakeChallengeReward(int32_t challengeID);

Task<> BuyEmote(SmileyType emote);
Task<> TakeEmoteIntoBattles(SmileyType emote, SmileyType inPlaceOf);

}
