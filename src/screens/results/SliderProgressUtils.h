#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "screens/results/ProgressDataBase.h"
#include "ui/bars/UIProgressBarBase.h"
#include "ui/texts/ZRText.h"

/// Moves a bar and its text through levels. All of it ends with an OperationCanceledException once the token is
/// cancelled.
struct SliderProgressUtils {
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Token = base::CancellationToken;
    using Bar = engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase>;
    using Text = engine::Handle<ZRText>;
    using Chain = base::Ref<IProgressDataBase>;
    /// The value has come to another level, a higher one or a lower one. It goes on when that has been shown.
    using OnLevelChanged = std::function<Task<>(IProgressDataBase&, bool isUp)>;

    /// "1 250/4 000"
    static void UpdateProgressView(ZRText& text, int32_t current, int32_t needed);
    /// Calls it with 0 now, and then in each frame with more until it is 1.
    static Task<> AnimationAction(std::function<void(float)> step, float seconds, Token token);
    static Task<> PlaySliderAnimation(Bar bar, float start, float end, float seconds, Token token);
    /// Adds to the chain's value, or takes off. All levels together take so many seconds.
    static Task<> ProcessProgressAnimation(Bar bar, Chain chain, Text text, int32_t received, float seconds,
                                           OnLevelChanged onLevelChanged, Token token);
};
