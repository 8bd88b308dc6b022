#pragma once

#include "game/data/records/RewardGrants.h"
#include "village/Forward.h"

namespace ZR_Core {
struct CharacterDesc;
struct ValorRewardDesc;
}

/// What the rewards of one type do.
struct RewardKind {
    RewardType Type;
    /// What exactly the player gets. Nothing changes yet.
    base::Ref<RewardBaseApplyDesc> (*Generate)(const VillageSessionBase& session, const RewardBalanceDesc& balance,
                                               const RewardBaseActivateDesc& choice);
    bool (*Apply)(VillageSessionBase& session, const RewardBaseApplyDesc& reward);
    /// Why he can't have it, or an empty text. Null for what anybody can have.
    std::string (*GetError)(const VillageSessionBase& session, const RewardBaseApplyDesc& reward) = nullptr;
};

/// Throws Exception for a type without a reward.
const RewardKind& RewardKindOf(RewardType type);

/// Whom the valor goes to: the hero who is named, or the one with that place among those of his kind. None when he has
/// gone.
const ZR_Core::CharacterDesc* HeroFor(const ValorRewardDesc& valor, const Arsenal& arsenal);
