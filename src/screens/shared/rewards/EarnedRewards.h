#pragma once

#include "client/village/actions/SeasonActions.h"
#include "ui/panels/Panel.h"

/// Lets the player claim rewards of a season or a league.
///
///     EarnedRewards::Offer(reward, [=](std::optional<int32_t> choice) { ... }); // ask the host for it
struct EarnedRewards {
    using ClaimFunction = PlayerActions::Task<BXList<ZR_Core::RewardDesc>> (*)();

    /// Shows the reward, or several from which the player chooses one. Then calls `take` with the index of the chosen
    /// reward, or with nullopt if there is no choice. For a chest, only calls `take`: the caller shows the contents
    /// with Show when the host has sent them.
    static void Offer(const ZR_Core::RewardDesc& reward, std::function<void(std::optional<int32_t> choice)> take);
    /// Shows the contents of a chest that the player has received. Does nothing for other rewards.
    static void Show(const ZR_Core::RewardDesc& reward, const ZR_Core::RewardApplyDesc& applied);
    /// Shows the contents of all chests among the rewards that the player has just claimed.
    static void ShowChests(const BXList<ZR_Core::RewardDesc>& rewards);
    /// Shows the random cards among the rewards as soon as the host has sent them. Called when the player claims them.
    static Duskel::Async::Task<> ShowRandomCards(BXList<ZR_Core::RewardDesc> rewards);

    /// True if the player can claim several rewards that are neither choices nor heroes nor chests. Then screens show a
    /// button that claims all of them. Each reward also has its own button.
    template <class Track> static bool HasSeveralRewards(const Track& track) {
        return GetPlainRewards(track).Count() > 1;
    }
    /// Called by that button. `take` claims all of these rewards and returns them, to be shown on a board.
    template <class Track> static void ClaimAll(::Panel& screen, const Track& track, ClaimFunction take) {
        ClaimAll(screen, GetPlainRewards(track), take);
    }

private:
    template <class Track> static BXList<ZR_Core::RewardDesc> GetPlainRewards(const Track& track) {
        BXList<ZR_Core::RewardDesc> rewards;
        for (const auto& claimable : track.ClaimableRewards())
            if (PlayerActions::IsPlainReward(claimable.Reward)) rewards.Add(claimable.Reward);
        return rewards;
    }
    static void ClaimAll(::Panel& screen, const BXList<ZR_Core::RewardDesc>& rewards, ClaimFunction take);
};
