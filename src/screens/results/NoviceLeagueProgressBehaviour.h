#pragma once

#include "client/hud/result/StatisticsSubpanel.h"
#include "engine/animation/Animation.h"
#include "engine/ui/Rectangle.h"

/// Stands for a battle in the league for new players, and breaks after that battle.
class NoviceLeagueBattleIndicator final : public UIBehaviour {
public:
    engine::Animation& Animation() const { return *_animation; }
    const std::string& BreakAnimationName() const noexcept { return _breakAnimationName; }
    RECORD(NoviceLeagueBattleIndicator)

private:
    engine::Handle<engine::Animation> _animation;
    std::string _breakAnimationName;
};

/// Shows how many battles are left in the league for new players. The indicator of the latest battle breaks while the
/// player watches.
class NoviceLeagueProgressBehaviour final : public UIBehaviour, public INoviceLeagueProgress {
public:
    /// `battles` is the number of battles that the player had fought before the latest one.
    void SetLeagueProgress(int64_t battles, int64_t maxCount) override;
    RECORD(NoviceLeagueProgressBehaviour)

private:
    engine::Handle<ZRText> _remainingBattlesLabel;
    engine::Handle<engine::Rectangle> _indicatorContainer;
    base::Ref<NoviceLeagueBattleIndicator> _noviceBattleIndicatorPrototype;
    BXList<engine::Handle<NoviceLeagueBattleIndicator>> _battleIndicators;
};
