#pragma once

#include "game/data/records/RewardGrants.h"

/// How the player takes what he has earned on a long way, such as that of a season or of a league: he is shown it
/// first, and chooses where there are several.
///
///     EarnedRewards::Offer(reward, [=](std::optional<int32_t> choice) { ... }); // ask the host for it
struct EarnedRewards {
    /// `take` gets the place of what he has chosen, or none for all other rewards. A chest is taken at once, since
    /// nobody knows what it holds.
    static void Offer(const ZR_Core::RewardDesc& reward, std::function<void(std::optional<int32_t> choice)> take);
    /// What he has got for it. Only chests need to be opened.
    static void Show(const ZR_Core::RewardDesc& reward, const ZR_Core::RewardApplyDesc& given);
};
