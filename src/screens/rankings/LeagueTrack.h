#pragma once

#include "app/sound/SoundItem.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/Leagues.h"
#include "game/data/records/Progress.h"
#include "game/data/records/RewardGrants.h"
#include "screens/shared/Timers.h"
#include "ui/context/ContextMenuDetails.h"

/// The name and requirements of a league.
class LeagueInfo final : public UIBehaviourBase {
public:
    void SetInfo(const ZR_Core::ILeagueSettings& league);
    RECORD(LeagueInfo)

private:
    engine::Handle<engine::Image> _leagueIcon;
    BXList<engine::Handle<ZRText>> _leagueNumbers, _leagueNames; // each text is shown in several places
    engine::Handle<ZRText> _leagueTrophies, _leagueMetascore;
    engine::Handle<engine::SceneObject> _trophiesIcon;
};

/// A mark on the league's track, with or without a reward. It includes half a step of the track above and below it.
class LeagueIntermediateRewardBehaviour final : public UIBehaviourBase {
public:
    using League = ZR_Core::BalanceRecord<ZR_Core::ILeagueSettings>;

    void OnInit() override;
    // `from` and `to` are the ends of the mark's part of the track.
    void SetRewardInfo(const League& league, int32_t rewardIndex, float from, float to);
    void SetEmptyInfo(const League& league, int32_t value, float from, float to);
    void OnRewardTakeClicked() { TakeReward(m_league->Number, m_rewardIndex); }
    /// Claims the reward after asking the player. Does nothing if it isn't available.
    void TakeReward(int32_t leagueNumber, int32_t rewardIndex);
    RECORD(LeagueIntermediateRewardBehaviour)

private:
    const ZR_Core::LeagueRewardCommandDesc* Reward() const;
    void UpdateInfo();
    void UpdateProgress(int32_t value, float from, float to);
    void Claim(int32_t leagueNumber, int32_t rewardIndex, const ZR_Core::RewardDesc& reward,
               std::optional<int32_t> choice);

    engine::Handle<ZRText> _valueText;
    engine::Handle<engine::SceneObject> _progressTopParent, _progressBottomParent;
    engine::Handle<engine::Image> _currentValueTop, _currentValueBottom; // the player's current progress
    engine::Handle<engine::Image> _maxValueTop, _maxValueBottom;         // the player's best progress
    engine::Handle<engine::SceneObject> m_reached;
    engine::Handle<engine::SceneObject> m_usualLook, m_readyLook; // ready: the player can claim the reward
    engine::Handle<engine::SceneObject> _rewardTakenIcon;
    engine::Handle<engine::Image> _rewardImage;
    engine::Handle<ZRText> _rewardText, _selectedRewardText;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _takeRewardButton;
    SoundItem _takeRewardSound;

    League m_league;
    int32_t m_rewardIndex = -1; // index in the league's reward list; -1 if there is no reward
};

/// The player's position on the track of their league.
class CurrentLeagueValueBehaviour final : public UIBehaviourBase {
public:
    void SetInfo(const ZR_Core::ILeagueSettings& league, float halfStep);
    RECORD(CurrentLeagueValueBehaviour)

private:
    engine::Handle<ZRText> _text;
};

/// A league with its requirements and the track with all rewards.
class LeagueBehaviour final : public UIBehaviourBase {
public:
    using League = ZR_Core::BalanceRecord<ZR_Core::ILeagueSettings>;

    void OnInit() override;
    void OnDeInit() override;
    void SetInfo(const League& league);
    /// Shows the player's values for the league's requirements.
    void RefreshCurrentValues();
    void ToPlayerPosition();
    void OnBonusesButtonClick();
    RECORD(LeagueBehaviour)

private:
    void ShowReset();
    void ShowTrack();
    void ResizeMarks(int32_t count);

    engine::Handle<LeagueInfo> _leagueInfo;
    engine::Handle<ZRText> _currentTrophies, _currentMetascore;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _bonusesButton;
    engine::Color _ordinaryColor{1, 1, 1, 1};  // for values that meet the requirements
    engine::Color _highlightColor{1, 0, 0, 1}; // for values that are too low
    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<engine::SceneObject> _infoDummy; // warns that the player's characters are too weak
    engine::Handle<ZR_Client::UI::ContextMenu::ContextMenuElasticTextOpener> _infocContextMenuOpener;
    engine::Handle<engine::SceneObject> _rewardHolder;
    base::Ref<LeagueIntermediateRewardBehaviour> _rewardPrototype;
    engine::Handle<engine::SceneObject> _resetSeasonDummy; // for the best league: trophies are lost after each season
    engine::Handle<VillageTimerBehaviour> _resetTimer;
    engine::Handle<ZRText> _resetValue;
    engine::Handle<CurrentLeagueValueBehaviour> _currentLeagueValueBehaviour;
    engine::Handle<engine::SceneObject> _trophiesIcon;

    League m_league;
    BXList<engine::Handle<LeagueIntermediateRewardBehaviour>> _rewardsBehaviour; // the highest first
};
