#pragma once

#include "client/village/deeds/SeasonDeeds.h"
#include "ui/panels/Panel.h"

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
    /// Shows what was in the chests among the rewards that the player has just taken.
    static void ShowChests(const BXList<ZR_Core::RewardDesc>& rewards);

    // One press takes all that needs no answer. A single reward has its own button.

    template <class Way> static bool AreSeveral(const Way& way) {
        return std::ranges::count_if(way.WaitingRewards(), Deeds::IsPlainReward, &Way::Waiting::Reward) > 1;
    }
    /// Then the player reads what he has got.
    static void TakeAll(::Panel& screen, Deeds::Task<BXList<ZR_Core::RewardDesc>> (*take)());
};
