#pragma once

#include "engine/ui/Image.h"
#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/VillageRecords.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/panels/UIBehaviour.h"
#include "village/Forward.h"

// What the tabs of BattleSettingsPanel have beside arenas. The panel starts and ends them.

/// A rule that is different this week.
class WeeklyModifierView final : public UIBehaviour {
public:
    /// None: it hides.
    void UpdateModifier(const ZR_Core::BattleModDesc* mod);
    RECORD(WeeklyModifierView)

private:
    engine::Handle<engine::Image> _modifierImage;
    engine::Handle<ZRText> _modifierDescription;
};

/// The rules of this week, and what the first victory of the day brings.
class WeeklySettingsView final : public UIBehaviour {
public:
    void OnInit() override;
    void OnDeInit() override;
    void UpdateView();
    /// Another day brings the rewards again.
    void FollowDay();
    RECORD(WeeklySettingsView)

private:
    void UpdateRewards();
    void UpdateModifiers();

    BXList<engine::Handle<WeeklyModifierView>> _modifierViews;
    engine::Handle<engine::SceneObject> _rewardsHolder;
    engine::Handle<engine::SceneObject> _rewardsDummy, _rewardsCompletedDummy; // before and after that victory
    base::Ref<UIRewardItem> _rewardItemTemplate;
    bool m_isTaken = false;
};

/// How strong a side of a raid is.
class RaidInfoView final : public UIBehaviour {
public:
    /// Chance and luck in percent.
    void UpdateInfo(float winChance, int32_t warriorsCount, int32_t metascore, float luck);
    RECORD(RaidInfoView)

private:
    engine::Handle<ZRText> _winChanceText, _warriorsCountText, _metascoreText, _luckText;
};

/// The player's raid squad beside one of its opponents, among whom he chooses.
class RaidSettingsView final : public UIBehaviour {
public:
    void OnInit() override;
    void OnDeInit() override { _raidController = nullptr; }
    void UpdateView();

    /// The raid of the opponent who is chosen. Where there is nobody, the present one.
    int32_t CurrentRaidProgressId() const;
    void OnNextOpponentBtnClick();
    RECORD(RaidSettingsView)

private:
    const ZR_Core::RaidProgressDesc* Opponent() const;
    void UpdateEnoughWarriors();
    void UpdateSides(const ZR_Core::RaidProgressDesc& opponent);

    engine::Handle<RaidInfoView> _playerRaidInfo, _opponentRaidInfo;
    engine::Handle<ZRText> _anotherEnemyText; // which one it is
    engine::Handle<engine::SceneObject> _rewardsHolder;
    base::Ref<UIRewardItem> _rewardItemTemplate;
    engine::Handle<engine::SceneObject> _buttonsHolder, _rewardHolder; // for who has enough warriors
    engine::Handle<ZRText> _notEnoughtCharactersLabel;                 // for who hasn't
    engine::Handle<engine::SceneObject> m_nobodyDummy;                 // in place of all this without an opponent

    base::Ptr<RaidController> _raidController;
    int32_t _currentRaidProgressDescIndex = 0;
};
