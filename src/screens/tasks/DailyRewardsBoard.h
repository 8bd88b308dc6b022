/*
 * Declares the daily rewards board and the item that it repeats for each day. The board creates
 * the items and gives each its reward once, then updates their day and state whenever it is shown.
 */
#pragma once

#include "engine/ui/ScrollView.h"
#include "game/data/balance/VillageBalance.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/boards/ZRMessageBoardPanel.h"

/// The reward for one day.
class DailyRewardItem final : public UIBehaviourBase {
public:
    // Remembers the initial scale, so it must run before UpdateInfo first enlarges the item.
    void OnInit() override;
    void SetDesc(const ZR_Core::DailyRewardBalanceDesc& reward);
    /// Days are numbered from 1.
    void UpdateInfo(int32_t day, bool isTaken, bool isCurrent);
    RECORD(DailyRewardItem)

private:
    // Returns a factor for all three axes of the icon, not a size in pixels.
    float IconSize() const;

    engine::Handle<UIRewardItem> _rewardItem;
    engine::Handle<ZRText> _dayLabel;
    engine::Color _defaultColor, _takenColor, _activeColor;
    engine::Handle<engine::SceneObject> _defaultBackground, _goldenBackground, _epicBackground;
    engine::Handle<engine::SceneObject> _takenIcon;
    engine::Handle<engine::SceneObject> _activeEffect, _goldenEffect, _epicEffect;
    engine::Handle<engine::SceneObject> _rewardIcon;
    // Factors on the scale, where 1 changes nothing: the first for the whole item on the current
    // day, the second for a character's icon.
    float _activeDaySizeMultiplier = 1, _characterMultiplier = 1;
    engine::Handle<ZRText> _rewardName;
    base::Ref<engine::Material> _rewardNameOutline; // for golden rewards
    engine::Color _defaultRewardNameColor, _goldenRewardNameColor;

    ZR_Core::DailyRewardBalanceDesc m_reward;
    // The item's scale when it isn't the current day.
    Vector3f m_defaultSize;
};

/// The rewards for coming back every day. The player claims today's reward here.
class ZRDailyRewardsMessageBoard final : public ZRMessageBoardPanel, public IDailyRewardsBoard {
public:
    void OnInit() override;
    void Show() override;
    void ShowFinish() override;
    // Call after the claim has been counted in the player's progress.
    void ProcessResourceAnimations() override;
    RECORD(ZRDailyRewardsMessageBoard)

private:
    // Instantiated once for each reward in the balance data.
    base::Ref<DailyRewardItem> _dailyRewardItemPrototype;
    engine::Handle<engine::ScrollView> _scrollRect;

    // Day 1 is at index 0.
    BXList<engine::Handle<DailyRewardItem>> m_dailyRewardItems; // by day
};
