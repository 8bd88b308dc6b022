/*
 * Moves a value through the levels of a chain while a bar and a text follow it frame by frame.
 * ProcessProgressAnimation splits the received amount at the level limits, lets MoveTo animate
 * each part, stores the reached value in the chain, and then changes the level and awaits the
 * callback. MoveTo runs two AnimationAction loops side by side, one for the text and one for the
 * bar.
 */
#include "screens/results/SliderProgressUtils.h"

#include "app/singletons/EngineAsync.h"
#include "app/texts/StringUtils.h"
#include "async/TaskFunctions.h"
#include "base/Rounding.h"
#include "engine/routine/Time.h"

using ZR_Client::Utils::StringUtils;

void SliderProgressUtils::UpdateProgressView(ZRText& text, int32_t current, int32_t needed) {
    text.SetText(StringUtils::FormatNumberByDigitNumber3(current) + "/" +
                 StringUtils::FormatNumberByDigitNumber3(needed));
}

Duskel::Async::Task<> SliderProgressUtils::AnimationAction(std::function<void(float)> step, float seconds,
                                                           Token token) {
    float progress = 0;
    for (step(progress); progress < 1; step(progress)) {
        co_await EngineAsync::Update();
        // Checked between the wait and the next step, so a cancelled animation no longer changes
        // its bar or text.
        token.ThrowIfCancellationRequested();
        // The limit makes the last step get exactly 1. A duration of 0 ends after one frame
        // instead of dividing by zero.
        progress = seconds > 0 ? std::min(1.0f, progress + engine::Time::RealFrameTime() / seconds) : 1;
    }
}

Duskel::Async::Task<> SliderProgressUtils::PlaySliderAnimation(Bar bar, float start, float end, float seconds,
                                                               Token token) {
    return AnimationAction([=](float progress) { bar->SetValue(std::lerp(start, end, progress)); }, seconds,
                           std::move(token));
}

/// Animates the bar and the text together.
static Duskel::Async::Task<> MoveTo(int32_t target, SliderProgressUtils::Bar bar, const IProgressDataBase& chain,
                                    SliderProgressUtils::Text text, float seconds, base::CancellationToken token) {
    const int32_t from = chain.CurrentValue();
    const bool isInLevel = chain.IsClampedInCurrentLevelRange();
    // Copies the limits instead of keeping the chain reference. In a level from 200 to 500, a
    // value of 260 is written as 60/300 if clamped to the level, otherwise as 260/500.
    const auto write = [=, start = isInLevel ? chain.MinValue() : 0,
                        needed = isInLevel ? chain.LevelRange() : chain.MaxValue()](float progress) {
        const auto value = base::Rounded(std::lerp(double(from), double(target), double(progress)));
        SliderProgressUtils::UpdateProgressView(*text, value - start, needed);
    };
    return Duskel::Async::WhenAll(
        {SliderProgressUtils::AnimationAction(write, seconds, token),
         SliderProgressUtils::PlaySliderAnimation(bar, chain.GetLevelProgress(from), chain.GetLevelProgress(target),
                                                  seconds, token)});
}

Duskel::Async::Task<> SliderProgressUtils::ProcessProgressAnimation(Bar bar, Chain chain, Text text, int32_t received,
                                                                    float seconds, OnLevelChanged onLevelChanged,
                                                                    Token token) {
    token.ThrowIfCancellationRequested();
    const bool isUp = received > 0;
    // Receiving 0 skips the loop, and with it the division by `received`. Whatever is left when
    // the chain can't go on is dropped.
    for (int32_t left = received; left != 0 && chain->CanUpgrade();) {
        const int32_t sum = chain->CurrentValue() + left, lowest = chain->MinValue(), highest = chain->MaxValue();
        // In a level from 100 to 200, a value of 180 plus 50 stops at 200. The delta is 20, and 30
        // are left for the next level.
        const int32_t target = std::clamp(sum, lowest, highest);
        const int32_t delta = target - chain->CurrentValue();
        // Going up, reaching the end is enough to change the level. Going down, the start still
        // belongs to the level.
        const bool isLevelChanged = isUp ? sum >= highest : sum < lowest;
        // Each part gets its share of the time: 20 of 50 received take 0.8 of 2 seconds.
        co_await MoveTo(target, bar, *chain, text, seconds * std::abs(float(delta) / float(received)), token);
        token.ThrowIfCancellationRequested();
        chain->SetCurrentValue(target);
        left -= delta;
        if (!isLevelChanged) continue;
        if (!isUp) {
            chain->ToPrevLevel();
            chain->SetCurrentValue(chain->MaxValue());
        } else if (chain->CanUpgrade()) {
            chain->ToNextLevel();
            chain->SetCurrentValue(chain->MinValue());
        }
        co_await onLevelChanged(*chain, isUp);
        token.ThrowIfCancellationRequested();
        // An unchanged range means that the chain didn't move, and another pass would run through
        // the same level again.
        if (chain->MinValue() == lowest && chain->MaxValue() == highest) co_return; // there is no other level
    }
}
