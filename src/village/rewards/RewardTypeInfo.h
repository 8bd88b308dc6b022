#pragma once

#include "game/data/records/RewardGrants.h"
#include "village/Forward.h"

namespace ZR_Core {
struct CharacterDesc;
struct ValorRewardDesc;
}

/// Functions for the rewards of one type.
struct RewardTypeInfo {
    RewardType Type;
    /// Settles what exactly the player gets, without changing anything.
    base::Ref<RewardBaseApplyDesc> (*Generate)(const VillageSessionBase& session, const RewardBalanceDesc& balance,
                                               const RewardBaseActivateDesc& choice);
    /// Gives the reward. Returns false if the player can't have it.
    bool (*Apply)(VillageSessionBase& session, const RewardBaseApplyDesc& reward);
    /// Returns the reason why the player can't have the reward, or an empty text. The pointer is null if everybody can
    /// have it.
    std::string (*GetError)(const VillageSessionBase& session, const RewardBaseApplyDesc& reward) = nullptr;
};

/// Throws Exception for an unsupported type.
const RewardTypeInfo& RewardTypeInfoOf(RewardType type);

/// Returns the hero that gets the valor, or null if the player doesn't have this hero. `valor` contains the hero's ID,
/// or else a type and an index among the player's heroes of that type.
const ZR_Core::CharacterDesc* FindRewardHero(const ValorRewardDesc& valor, const Arsenal& arsenal);
