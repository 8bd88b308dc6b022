#pragma once

#include "client/village/SeasonPart.h"
#include "game/data/balance/BattlePass.h"
#include "village/session/SeasonControllers.h"

/// The player's battle pass. The calendar unlocks its levels, and he opens them with medals or resources; each has a
/// free reward, and one for owners of the premium pass.
class BattlePassControllerClient final
    : public SeasonPart<BattlePassControllerBase, ZR_MultiplayerCore::CmdGetBattlePassDesc> {
public:
    ActionNative<> EventOnSeasonRefresh; ///< another season has begun. EventOnRefresh comes next.

    // ---- What the host has told

    int32_t SeasonID = 0; ///< from 1; 0 before the first answer
    base::DateTime NextLevelUnlockTime;
    int32_t Medals = 0;
    int32_t Cache = 0; ///< what more medals have brought: he gets it in the next season
    int32_t PrevSeasonCache = 0;
    BXList<ZR_Core::BattlePassLevelDesc> Levels; ///< level 1 first
    int32_t LastUnlockedLevel = 0;
    int32_t LastOpenLevel = 0;
    bool IsPremium() const override { return m_isPremium; }
    void SetPremium() override { m_isPremium = true; }

    // ---- What follows from it

    static const ZR_Core::BattlePassBalanceDesc& BalanceDesc();
    /// Throws ArgumentOutOfRangeException before the first answer.
    const ZR_Core::BattlePassSeasonBalanceDesc& SeasonBalanceDesc() const {
        return BalanceDesc().Seasons[SeasonID - 1];
    }
    static ResourceType OpenLevelResourceType() { return BalanceDesc().OpenLevel.Type; }
    static int32_t OpenLevelCost() { return BalanceDesc().OpenLevel.Count; }
    static int32_t OpenLevelMedalCost() { return BalanceDesc().OpenLevelMedalCost; }
    int32_t BattleVictoryMedalCount() const override { return BalanceDesc().BattleVictoryMedalCount; }

    int32_t SeasonNumber() const;
    base::DateTime FinishSeasonTime() const;
    /// The time from which on the season counts as ending.
    base::DateTime SafeFinishSeasonTime() const;
    bool IsSafeEndSeasonTime() const;
    base::TimeSpan TimeToSeasonEnd() const; ///< until it counts as ending, and then until it ends
    base::TimeSpan TimeToUnlockNextLevel() const;

    int32_t LastAvailableLevel() const { return std::min(LastOpenLevel, LastUnlockedLevel); }
    bool IsAllLevelsUnlocked() const { return LastUnlockedLevel == Levels.Count(); }
    bool IsAllLevelsOpened() const { return LastOpenLevel == Levels.Count(); }
    bool IsAllLevelsAvailable() const { return LastAvailableLevel() == Levels.Count(); }
    bool IsCacheFilled() const { return Cache == SeasonBalanceDesc().MaxResourcesInCache.Count; }
    bool IsAllRewardsAvailable() const { return IsAllLevelsAvailable() && IsCacheFilled(); }
    bool IsCompleted() const { return IsAllRewardsAvailable() && IsPremium(); }
    /// Whether the player has opened all levels that there are, and has to wait.
    bool IsProgressLocked() const { return !IsAllLevelsUnlocked() && LastOpenLevel >= LastUnlockedLevel; }
    int32_t UncollectedRewardsCount() const;
    bool HasNotCollectedRewards() const { return UncollectedRewardsCount() > 0; }
    bool HasResourcesInStashFromPreviousSeason() const { return PrevSeasonCache != 0; }

    // ---- What the player does

    Task<> OpenNextLevelByResources(Token token);

    // Levels count from 1. Those that aren't there throw ArgumentOutOfRangeException.
    BattlePassError CanTakeFreeReward(int32_t level) const { return CanTakeReward(level, false); }
    BattlePassError CanTakePremiumReward(int32_t level) const { return CanTakeReward(level, true); }
    struct Waiting {
        int32_t Level;
        bool IsPremium;
        ZR_Core::RewardDesc Reward;
    };
    /// What the player can take now.
    BXList<Waiting> WaitingRewards() const;
    // Give what he gets. Unless it is applied instantly, the caller does it.
    Task<RewardApplyDesc> TakeFreeReward(int32_t level, bool applyInstantly, Token token);
    Task<RewardApplyDesc> TakePremiumReward(int32_t level, bool applyInstantly, Token token);
    Task<RewardApplyDesc> TakePremiumRewardWithChoice(int32_t level, bool applyInstantly, int32_t selectedIndex,
                                                      Token token);
    /// One of several, also of the free reward.
    Task<RewardApplyDesc> TakeRewardWithChoice(int32_t level, bool isPremiumReward, bool applyInstantly,
                                               int32_t selectedIndex, Token token);
    Task<RewardApplyDesc> TakeReward(int32_t level, bool isPremiumReward, bool applyInstantly,
                                     RewardActivateDesc activation, Token token);
    Task<> TakePrevSeasonCaches(Token token);
    /// Adds them at once; the host then tells what they have opened.
    void AddMedals(int32_t count, MedalsGainReason reason) override;

    void Refresh(const ZR_Core::BattlePassCommandDesc& desc) override;

private:
    LastLevels GetLastLevels() const override { return {LastUnlockedLevel, LastOpenLevel}; }
    bool IsRewardTaken(int32_t level, bool isPremium) const override;
    const VillageController& Owner() const override;

    bool m_isPremium = false;
};
