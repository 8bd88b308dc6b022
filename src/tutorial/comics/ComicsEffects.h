/*
 * Sets the opacity of sprites, widgets and texts, and offers coroutines that fade sounds or lists
 * of elements. Unless the caller passes its own setter, InterpolateAlpha uses the RendererExt
 * overload for the element type.
 */
#pragma once

#include "app/utils/ColorExt.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/routine/Routine.h"
#include "engine/routine/Time.h"
#include "engine/ui/Widget.h"
#include "ui/texts/SpriteText.h"

/// Sets the opacity of pictures and texts, from 0 to 1. Their colour is unchanged.
struct RendererExt {
    static void SetAlpha(engine::SpriteRenderer& sprite, float alpha) {
        sprite.Color = ColorExt::SetAlpha(sprite.Color, alpha);
    }
    /// For texts and images on canvases.
    static void SetAlpha(engine::Widget& widget, float alpha) {
        widget.Color = ColorExt::SetAlpha(widget.Color, alpha);
    }
    static void SetAlpha(SpriteText& text, float alpha) {
        text.SetColor(ColorExt::SetAlpha(text.Color(), alpha));
        // The text has further colours with their own alpha, which must fade along with the first.
        text.SetColor2(ColorExt::SetAlpha(text.Data().Color2, alpha));
        text.SetColor3(ColorExt::SetAlpha(text.Data().Color3, alpha));
    }
};

/// Coroutines that change a value over time:
///
///     StartRoutine(EffectHelper::InterpolateAlpha(m_icons, 0, 1, 0.5f));
struct EffectHelper {
    static engine::Routine<> InterpolateSoundVolume(engine::Handle<engine::AudioSource> source, float from, float to,
                                                    float totalTime);
    template <class T>
    static engine::Routine<> InterpolateAlpha(
        BXList<engine::Handle<T>> elements, float startAlpha, float endAlpha, float time,
        std::function<void(T&, float)> setAlpha = [](T& element, float alpha) {
            RendererExt::SetAlpha(element, alpha);
        }) {
        // Time advances before the first write. With a time of 0.5 and frames of 0.2 seconds, the
        // fractions are 0.4, 0.8 and 1, so the end value is reached exactly. A time of 0 sets it
        // at once.
        for (float elapsed = 0; elapsed <= time;) {
            elapsed += engine::Time::FrameTime();
            const float fraction = time > 0 ? std::min(elapsed / time, 1.0f) : 1;
            // Elements may be destroyed between frames, so their handles are checked each time.
            for (const auto& element : elements)
                if (element) setAlpha(*element, startAlpha + (endAlpha - startAlpha) * fraction);
            co_await engine::NextFrame();
        }
    }
};
