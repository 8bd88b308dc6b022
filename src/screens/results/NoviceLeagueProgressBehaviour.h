#pragma once

#include "client/hud/result/StatisticsSubpanel.h"
#include "engine/animation/Animation.h"
#include "engine/ui/Rectangle.h"

/// Stands for a battle of the league for novices. It breaks when that has been fought.
class NoviceLeagueBattleIndicator final : public UIBehaviour {
public:
    engine::Animation& Animation() const { return *_animation; }
    const std::string& BreakAnimationName() const noexcept { return _breakAnimationName; }
    RECORD(NoviceLeagueBattleIndicator)

private:
    engine::Handle<engine::Animation> _animation;
    std::string _breakAnimationName;
};

/// Shows a new player how many battles he still has before his first league. The one that he has just fought breaks
/// before his eyes.
class NoviceLeagueProgressBehaviour final : public UIBehaviour, public INoviceLeagueProgress {
public:
    void SetLeagueProgress(int64_t battles, int64_t maxCount) override;
    RECORD(NoviceLeagueProgressBehaviour)

private:
    engine::Handle<ZRText> _remainingBattlesLabel;
    engine::Handle<engine::Rectangle> _indicatorContainer;
    base::Ref<NoviceLeagueBattleIndicator> _noviceBattleIndicatorPrototype;
    BXList<engine::Handle<NoviceLeagueBattleIndicator>> _battleIndicators;
};
