#pragma once

#include "async/Task.h"
#include "engine/ui/ScrollView.h"

/// Functions that scroll a view on a canvas to an object inside it. Axis 0 is x, 1 is y.
struct ScrollRectExtensions {
    /// Returns the normalised position that shows the target, after waiting a frame for its layout.
    static Duskel::Async::Task<float> GetPositionOf(engine::Handle<engine::ScrollView> view,
                                                    engine::Handle<engine::Rectangle> target, bool isHorizontal);
    /// Scrolls to the position that GetPositionOf returns.
    static Duskel::Async::Task<> ScrollToTarget(engine::Handle<engine::ScrollView> view,
                                                engine::Handle<engine::Rectangle> target);
    /// True if the centre of the target is visible.
    static bool TargetInsideViewport(const engine::ScrollView& view, const engine::Rectangle& target);
    /// Converts a distance in the viewport to a fraction of the scrollable range. Returns 0 if there is nothing to
    /// scroll.
    static float NormalizeScrollDistance(const engine::ScrollView& view, int32_t axis, float distance);

    /// Centres the target as far as the ends of the content allow. Without an axis, throws AssertionException unless
    /// the view scrolls along exactly one.
    static void ScrollTo(engine::ScrollView& view, const engine::Rectangle& target);
    static void ScrollTo(engine::ScrollView& view, const engine::Rectangle& target, int32_t axis);
    /// Does nothing if the object is already visible, isn't inside a view, or is inside one that scrolls along both
    /// axes.
    static void ScrollIntoView(const engine::SceneObject& object);
};
