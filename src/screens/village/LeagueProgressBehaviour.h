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

/// How far the player is in his league, and the reward there that he can take or comes to next.
class LeagueProgressBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void UpdateLeague();
    RECORD(LeagueProgressBehaviour)

private:
    /// How much of the way through the league a value is.
    float ShareOf(int32_t value) const;
    void ShowRewards();
    void ShowLeagueReward(float share, const ZR_Core::RewardDesc& reward);
    void PlayUntakenRewardAnimation(int32_t value);
    void PlayNextRewardAnimation(int32_t value);
    void ResetLeagueRewardAnimation();

    engine::Handle<ZRText> _playerTrophies, _playerLeagueNumber;
    engine::Handle<engine::Image> _playerLeagueIcon;
    engine::Handle<engine::SceneObject> m_trophiesSign, m_battlesSign; // what is counted: new players' battles
    engine::Handle<engine::Image> _currentTrophiesProgressBar, _maxTrophiesProgressBar; // now, and at his best
    BXList<engine::Handle<engine::Rectangle>> _separators;                              // a mark for each reward
    engine::Handle<engine::Rectangle> _rewardRect;                                      // on the bar, as the marks
    engine::Handle<engine::SceneObject> _rewardDummy;
    engine::Handle<engine::Image> _rewardImage;
    engine::Handle<engine::Animation> _rewardAnimation;
    std::string _defaultRewardAnimationName, _untakenRewardAnimationName, _untakenRewardIdleAnimationName;

    MinMaxCount m_range; // of the league
};
