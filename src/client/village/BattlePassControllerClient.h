#pragma once

#include "client/village/SeasonControllerPart.h"
#include "game/data/balance/BattlePass.h"
#include "village/session/SeasonControllers.h"

/// The player's battle pass. Its levels are unlocked by the calendar, and the player opens them with medals or
/// resources. Each level has a free reward, and one for owners of the premium pass.
class BattlePassControllerClient final
    : public SeasonControllerPart<BattlePassControllerBase, ZR_MultiplayerCore::CmdGetBattlePassDesc> {
public:
    ActionNative<> EventOnSeasonRefresh; ///< another season has started. EventOnRefresh follows.

    // ---- Data from the host

    int32_t SeasonID = 0; ///< from 1; 0 before the first answer
    base::DateTime NextLevelUnlockTime;
    int32_t Medals = 0;
    int32_t Cache = 0; ///< resources from surplus medals, which the player gets in the next season
    int32_t PrevSeasonCache = 0;
    BXList<ZR_Core::BattlePassLevelDesc> Levels; ///< level 1 first
    int32_t LastUnlockedLevel = 0;
    int32_t LastOpenLevel = 0;
    bool IsPremium() const override { return m_isPremium; }
    void SetPremium() override { m_isPremium = true; }

    // ---- Values calculated from the data

    static const ZR_Core::BattlePassBalanceDesc& BalanceDesc();
    /// Throws ArgumentOutOfRangeException before the first answer.
    const ZR_Core::BattlePassSeasonBalanceDesc& SeasonBalanceDesc() const {
        return BalanceDesc().Seasons[SeasonID - 1];
    }
    static ResourceType OpenLevelResourceType() { return BalanceDesc().OpenLevel.Type; }
    static int32_t OpenLevelCost() { return BalanceDesc().OpenLevel.Count; }
    static int32_t OpenLevelMedalCost() { return BalanceDesc().OpenLevelMedalCost; }
    int32_t BattleVictoryMedalCount() const override { return BalanceDesc().BattleVictoryMedalCount; }

    int32_t SeasonNumber() const; ///< unlike SeasonID, never starts over after the last season in the balance
    base::DateTime FinishSeasonTime() const;
    /// The season's end as players see it, a little before the real one.
    base::DateTime SafeFinishSeasonTime() const;
    bool IsSafeEndSeasonTime() const;       ///< true after SafeFinishSeasonTime
    base::TimeSpan TimeToSeasonEnd() const; ///< until SafeFinishSeasonTime; after that, until FinishSeasonTime
    base::TimeSpan TimeToUnlockNextLevel() const;

    int32_t LastAvailableLevel() const { return std::min(LastOpenLevel, LastUnlockedLevel); }
    bool IsAllLevelsUnlocked() const { return LastUnlockedLevel == Levels.Count(); }
    bool IsAllLevelsOpened() const { return LastOpenLevel == Levels.Count(); }
    bool IsAllLevelsAvailable() const { return LastAvailableLevel() == Levels.Count(); }
    bool IsCacheFilled() const { return Cache == SeasonBalanceDesc().MaxResourcesInCache.Count; }
    bool IsAllRewardsAvailable() const { return IsAllLevelsAvailable() && IsCacheFilled(); }
    bool IsCompleted() const { return IsAllRewardsAvailable() && IsPremium(); }
    /// True if the player has opened all unlocked levels and has to wait for the next.
    bool IsProgressLocked() const { return !IsAllLevelsUnlocked() && LastOpenLevel >= LastUnlockedLevel; }
    int32_t UncollectedRewardsCount() const;
    bool HasNotCollectedRewards() const { return UncollectedRewardsCount() > 0; }
    bool HasResourcesInStashFromPreviousSeason() const { return PrevSeasonCache != 0; }

    // ---- What the player does

    Task<> OpenNextLevelByResources(Token token);

    // Levels start at 1. If a level doesn't exist, ArgumentOutOfRangeException is thrown.
    BattlePassError CanTakeFreeReward(int32_t level) const { return CanTakeReward(level, /*isPremiumReward*/ false); }
    BattlePassError CanTakePremiumReward(int32_t level) const { return CanTakeReward(level, /*isPremiumReward*/ true); }
    struct ClaimableReward {
        int32_t Level;
        bool IsPremium;
        ZR_Core::RewardDesc Reward;
    };
    /// The rewards that the player can claim now.
    BXList<ClaimableReward> ClaimableRewards() const;
    // These functions claim a reward and return it. If `applyInstantly` is false, the caller has to apply it.
    Task<RewardApplyDesc> TakeFreeReward(int32_t level, bool applyInstantly, Token token);
    Task<RewardApplyDesc> TakePremiumReward(int32_t level, bool applyInstantly, Token token);
    Task<RewardApplyDesc> TakePremiumRewardWithChoice(int32_t level, bool applyInstantly, int32_t selectedIndex,
                                                      Token token);
    /// Claims one of several rewards. Also works for the free reward.
    Task<RewardApplyDesc> TakeRewardWithChoice(int32_t level, bool isPremiumReward, bool applyInstantly,
                                               int32_t selectedIndex, Token token);
    Task<RewardApplyDesc> TakeReward(int32_t level, bool isPremiumReward, bool applyInstantly,
                                     RewardActivateDesc activation, Token token);
    Task<> TakePrevSeasonCaches(Token token);
    /// Adds the medals immediately. Then the host reports which levels the medals have opened.
    void AddMedals(int32_t count, MedalsGainReason reason) override;

    void Refresh(const ZR_Core::BattlePassCommandDesc& desc) override;

private:
    LastLevels GetLastLevels() const override { return {LastUnlockedLevel, LastOpenLevel}; }
    bool IsRewardTaken(int32_t level, bool isPremium) const override;
    const VillageController& Owner() const override;

    bool m_isPremium = false;
};
