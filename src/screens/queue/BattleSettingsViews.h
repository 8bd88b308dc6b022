#pragma once

#include "engine/ui/Image.h"
#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/VillageRecords.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/panels/UIBehaviour.h"
#include "village/Forward.h"

// The contents of the BattleSettingsPanel's tabs, except the one for arenas. The panel initialises them.

/// A battle rule that is different this week.
class WeeklyModifierView final : public UIBehaviour {
public:
    /// Null hides the view.
    void UpdateModifier(const ZR_Core::BattleModDesc* mod);
    RECORD(WeeklyModifierView)

private:
    engine::Handle<engine::Image> _modifierImage;
    engine::Handle<ZRText> _modifierDescription;
};

/// This week's changed rules, and the reward for the first victory of the day.
class WeeklySettingsView final : public UIBehaviour {
public:
    void OnInit() override;
    void OnDeInit() override;
    void UpdateView();
    /// The rewards are available again on a new day.
    void CheckForNewDay();
    RECORD(WeeklySettingsView)

private:
    void UpdateRewards();
    void UpdateModifiers();

    BXList<engine::Handle<WeeklyModifierView>> _modifierViews;
    engine::Handle<engine::SceneObject> _rewardsHolder;
    engine::Handle<engine::SceneObject> _rewardsDummy, _rewardsCompletedDummy; // before and after the first victory
    base::Ref<UIRewardItem> _rewardItemTemplate;
    bool m_isRewardTaken = false;
};

/// The strength of one side in a raid.
class RaidInfoView final : public UIBehaviour {
public:
    /// `winChance` and `luck` are percentages.
    void UpdateInfo(float winChance, int32_t warriorsCount, int32_t metascore, float luck);
    RECORD(RaidInfoView)

private:
    engine::Handle<ZRText> _winChanceText, _warriorsCountText, _metascoreText, _luckText;
};

/// The player's raid squad, and the opponent that the player has chosen.
class RaidSettingsView final : public UIBehaviour {
public:
    void OnInit() override;
    void OnDeInit() override { _raidController = nullptr; }
    void UpdateView();

    /// Returns the ID of the selected opponent's raid. If there are no opponents, returns the last selected one.
    int32_t CurrentRaidProgressId() const;
    void OnNextOpponentBtnClick();
    RECORD(RaidSettingsView)

private:
    const ZR_Core::RaidProgressDesc* Opponent() const;
    void UpdateAvailability();
    void UpdateSides(const ZR_Core::RaidProgressDesc& opponent);

    engine::Handle<RaidInfoView> _playerRaidInfo, _opponentRaidInfo;
    engine::Handle<ZRText> _anotherEnemyText;           // the number of the opponent
    engine::Handle<engine::SceneObject> _rewardsHolder; // the list of rewards, inside _rewardHolder
    base::Ref<UIRewardItem> _rewardItemTemplate;
    engine::Handle<engine::SceneObject> _buttonsHolder, _rewardHolder; // shown if there are enough warriors
    engine::Handle<ZRText> _notEnoughtCharactersLabel;                 // shown if there aren't
    engine::Handle<engine::SceneObject> m_nobodyDummy;                 // shown if there is no opponent

    base::Ptr<RaidController> _raidController;
    int32_t _currentRaidProgressDescIndex = 0;
};
