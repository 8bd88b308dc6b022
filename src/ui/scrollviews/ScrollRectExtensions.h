#pragma once

#include "async/Task.h"
#include "engine/ui/ScrollView.h"

/// Scroll a canvas's view to what lies in it.
struct ScrollRectExtensions {
    /// The normalized position that shows the target, once the next frame has laid it out.
    static Duskel::Async::Task<float> GetPositionOf(engine::Handle<engine::ScrollView> view,
                                                    engine::Handle<engine::Rectangle> target, bool isHorizontal);
    static Duskel::Async::Task<> ScrollToTarget(engine::Handle<engine::ScrollView> view,
                                                engine::Handle<engine::Rectangle> target);
    /// Whether the middle of the target can be seen.
    static bool TargetInsideViewport(const engine::ScrollView& view, const engine::Rectangle& target);
    /// A way in the viewport as a share of all that can be scrolled. 0 when there is nothing to scroll.
    static float NormalizeScrollDistance(const engine::ScrollView& view, int32_t axis, float distance);

    /// Puts the target in the middle, as far as the ends allow. Throws AssertionException unless the view scrolls along
    /// exactly one axis.
    static void ScrollTo(engine::ScrollView& view, const engine::Rectangle& target);
    /// Nothing for what can be seen already, or lies in no view that scrolls along one axis.
    static void ScrollIntoView(const engine::SceneObject& object);
    /// Axis 0 is x, 1 is y.
    static void ScrollTo(engine::ScrollView& view, const engine::Rectangle& target, int32_t axis);
};
