#pragma once

#include "engine/animation/Animation.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rectangle.h"
#include "game/data/balance/Leagues.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Core {
class RewardDesc;
}

/// The player's progress in their league, and the reward that they can claim or will reach next.
class LeagueProgressBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void UpdateLeague();
    RECORD(LeagueProgressBehaviour)

private:
    /// The position of `value` in the league's range, from 0 to 1.
    float GetLeagueProgress(int32_t value) const;
    void ShowRewards();
    void ShowLeagueReward(float fraction, const ZR_Core::RewardDesc& reward);
    void PlayUntakenRewardAnimation(int32_t value);
    void PlayNextRewardAnimation(int32_t value);
    void ResetLeagueRewardAnimation();

    engine::Handle<ZRText> _playerTrophies, _playerLeagueNumber;
    engine::Handle<engine::Image> _playerLeagueIcon;
    // Show what is counted: trophies, or battles for new players.
    engine::Handle<engine::SceneObject> m_trophiesSign, m_battlesSign;
    engine::Handle<engine::Image> _currentTrophiesProgressBar, _maxTrophiesProgressBar; // current; the player's best
    BXList<engine::Handle<engine::Rectangle>> _separators;                              // one mark for each reward
    engine::Handle<engine::Rectangle> _rewardRect;                                      // the reward's place on the bar
    engine::Handle<engine::SceneObject> _rewardDummy;                                   // hidden if there is no reward
    engine::Handle<engine::Image> _rewardImage;
    engine::Handle<engine::Animation> _rewardAnimation;
    std::string _defaultRewardAnimationName, _untakenRewardAnimationName, _untakenRewardIdleAnimationName;

    MinMaxCount m_range; // the range of the league
};
