#pragma once

#include "client/village/SeasonControllerPart.h"
#include "village/session/SeasonControllers.h"

/// The player's league. League 0 is for newcomers, who advance by playing battles. After that, trophies take the player
/// from league 10 to league 1.
class LeagueControllerClient final
    : public SeasonControllerPart<LeagueControllerBase, ZR_MultiplayerCore::CmdGetLeagueDesc> {
public:
    int32_t MaxTrophies = 0;                                                       ///< the most in this season
    BXDictionary<int32_t, BXList<ZR_Core::LeagueRewardCommandDesc>> LeagueRewards; ///< by league

    int32_t Trophies() const override { return m_trophies; }
    void SetTrophies(int32_t trophies) override { m_trophies = trophies; }
    int64_t TotalBattles() const override;
    base::DateTime FinishSeasonTime() const;

    /// The value that counts in a league: battles or trophies.
    int32_t GetValue(const ILeagueSettings& league) const;
    /// The player's best value in this season; for newcomers, the number of battles that ends their league.
    int32_t GetMaxValue(const ILeagueSettings& league) const;

    /// Adds the trophies immediately. Then the host sends the rewards, and only after that screens are informed.
    void AddTrophies(int32_t count) override;
    /// Changes the trophies only in the client, so that a screen can count them up again.
    void HackAddTrophies(int32_t count);
    /// Shows the number before the last `count` trophies, until the screen with the battle results has counted them up.
    void HideTrophies(int32_t count) { HackAddTrophies(m_hostTrophies - count - Trophies()); }

    // ---- Rewards

    /// The reward to point out to the player: the first that can be claimed. Null if there is none.
    const ZR_Core::LeagueRewardCommandDesc* GetFirstUntakenReward() const;
    /// The next reward in the league for a player with this value. Null if there are no more.
    const ZR_Core::LeagueRewardCommandDesc* GetNextReward(const ILeagueSettings& league, int32_t value) const;
    struct ClaimableReward {
        int32_t League, Index;
        ZR_Core::RewardDesc Reward;
    };
    /// The rewards that the player can claim now, in all leagues.
    BXList<ClaimableReward> ClaimableRewards() const;
    // These functions claim a reward and return it. They throw an exception if the league has no reward with this
    // index.
    Task<RewardApplyDesc> TakeReward(int32_t leagueNumber, int32_t rewardIndex, Token token);
    Task<RewardApplyDesc> TakeRewardWithChoice(int32_t leagueNumber, int32_t rewardIndex, int32_t selectedIndex,
                                               Token token);
    Task<RewardApplyDesc> TakeReward(int32_t leagueNumber, int32_t rewardIndex, RewardActivateDesc activation,
                                     Token token);

    void Refresh(const ZR_Core::LeagueCommandDesc& desc) override;

private:
    RewardState GetRewardState(int32_t leagueNumber, int32_t rewardIndex) const override;
    int32_t MaxSeasonTrophies() const override { return std::max(Trophies(), MaxTrophies); }

    int32_t m_trophies = 0;
    int32_t m_hostTrophies = 0; // last value from the host
};
