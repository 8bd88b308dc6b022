#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "screens/results/ProgressDataBase.h"
#include "ui/bars/UIProgressBarBase.h"
#include "ui/texts/ZRText.h"

/// Animates a progress bar and its text across levels. The tasks throw OperationCanceledException when the token is
/// cancelled.
struct SliderProgressUtils {
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Token = base::CancellationToken;
    using Bar = engine::Handle<BX::Core::Engine::UILegacy::UIProgressBarBase>;
    using Text = engine::Handle<ZRText>;
    using Chain = base::Ref<IProgressDataBase>; ///< the levels, and the value that moves through them
    /// Called when the value reaches a higher or lower level. The animation continues when the returned task completes.
    using OnLevelChanged = std::function<Task<>(IProgressDataBase&, bool isUp)>;

    /// "1 250/4 000"
    static void UpdateProgressView(ZRText& text, int32_t current, int32_t needed);
    /// Calls `step` now with 0, and then in each frame with the progress until it is 1.
    static Task<> AnimationAction(std::function<void(float)> step, float seconds, Token token);
    static Task<> PlaySliderAnimation(Bar bar, float start, float end, float seconds, Token token);
    /// Adds `received`, which may be negative, to the chain's value. `seconds` is the duration for all levels together.
    static Task<> ProcessProgressAnimation(Bar bar, Chain chain, Text text, int32_t received, float seconds,
                                           OnLevelChanged onLevelChanged, Token token);
};
