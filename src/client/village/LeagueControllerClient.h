#pragma once

#include "client/village/SeasonPart.h"
#include "village/session/SeasonControllers.h"

/// The player's league. League 0 is for novices, who rise by battles; then trophies lead him from league 10 to
/// league 1.
class LeagueControllerClient final : public SeasonPart<LeagueControllerBase, ZR_MultiplayerCore::CmdGetLeagueDesc> {
public:
    int32_t MaxTrophies = 0;                                                       ///< the most that he ever had
    BXDictionary<int32_t, BXList<ZR_Core::LeagueRewardCommandDesc>> LeagueRewards; ///< by league

    int32_t Trophies() const override { return m_trophies; }
    void SetTrophies(int32_t trophies) override { m_trophies = trophies; }
    int64_t TotalBattles() const override;
    base::DateTime FinishSeasonTime() const;

    /// What a league goes by: battles or trophies.
    int32_t GetValue(const ILeagueSettings& league) const;
    int32_t GetMaxValue(const ILeagueSettings& league) const;

    /// Adds them at once; the host then tells the rewards, and only with them screens hear of it.
    void AddTrophies(int32_t count) override;
    /// Adds them only here, so that a screen can count them up again.
    void HackAddTrophies(int32_t count);
    /// Shows what the player had before the last `count`, until battle results have counted them up.
    void HideTrophies(int32_t count) { HackAddTrophies(m_toldTrophies - count - Trophies()); }

    // ---- Rewards, by their place in their league. Those that aren't there throw an exception.

    /// The next one to point at, or null.
    const ZR_Core::LeagueRewardCommandDesc* GetFirstUntakenReward() const;
    /// What the player comes to next in this league, when that is what he has now. Null when he has come to its end.
    const ZR_Core::LeagueRewardCommandDesc* GetNextReward(const ILeagueSettings& league, int32_t value) const;
    struct Waiting {
        int32_t League, Place;
        ZR_Core::RewardDesc Reward;
    };
    /// What the player can take now, in all leagues.
    BXList<Waiting> WaitingRewards() const;
    // Give what he has got.
    Task<RewardApplyDesc> TakeReward(int32_t leagueNumber, int32_t rewardIndex, Token token);
    Task<RewardApplyDesc> TakeRewardWithChoice(int32_t leagueNumber, int32_t rewardIndex, int32_t selectedIndex,
                                               Token token);
    Task<RewardApplyDesc> TakeReward(int32_t leagueNumber, int32_t rewardIndex, RewardActivateDesc activation,
                                     Token token);

    void Refresh(const ZR_Core::LeagueCommandDesc& desc) override;

private:
    RewardState GetRewardState(int32_t leagueNumber, int32_t rewardIndex) const override;
    int32_t MostTrophies() const override { return std::max(Trophies(), MaxTrophies); }

    int32_t m_trophies = 0;
    int32_t m_toldTrophies = 0; // by the host
};
