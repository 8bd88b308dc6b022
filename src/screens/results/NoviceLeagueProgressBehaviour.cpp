/*
 * Writes how many novice battles are left and rebuilds a row of indicators, one for each battle up
 * to the maximum. Indicators of earlier battles jump to the end of their break animation, the
 * latest one plays it, and the rest stay untouched.
 */
#include "screens/results/NoviceLeagueProgressBehaviour.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/template/Instantiate.h"

DESCRIBE(NoviceLeagueBattleIndicator, Base<UIBehaviour>, _animation, _breakAnimationName)
DESCRIBE(NoviceLeagueProgressBehaviour, Base<UIBehaviour>, _remainingBattlesLabel, _indicatorContainer,
         _noviceBattleIndicatorPrototype)

void NoviceLeagueProgressBehaviour::SetLeagueProgress(int64_t battles, int64_t maxCount) {
    // With 3 earlier battles of 10, 10 - 3 - 1 = 6 remain. With 9 earlier ones the result is 0,
    // and the completed text appears.
    const int64_t remaining = maxCount - battles - 1; // `battles` doesn't include the latest one
    _remainingBattlesLabel->SetText(
        remaining < 1
            ? StringExt::Translate("lbl_novice_battles_completed")
            : StringExt::SetMessageArgs(StringExt::Translate("lbl_novice_battles_remaining_format"), remaining));

    for (const auto& old : std::exchange(_battleIndicators, {})) engine::DestroyNow(old->GetObject());
    for (int64_t i = 0; i < maxCount; ++i) {
        NoviceLeagueBattleIndicator& indicator =
            engine::Instantiate(*_noviceBattleIndicatorPrototype, {.Parent = _indicatorContainer->GetObject()});
        _battleIndicators.Add(indicator);
        if (i > battles) continue;
        engine::Animation& animation = indicator.Animation();
        animation.Play(indicator.BreakAnimationName());
        if (i == battles) continue; // the latest indicator breaks while the player watches
        // Moving to the end and sampling applies the final pose at once, so this indicator appears
        // already broken.
        if (const auto state = animation.State(indicator.BreakAnimationName())) state->Time = state->Length();
        animation.Sample();
    }
}
