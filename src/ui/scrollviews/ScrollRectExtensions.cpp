/*
 * Finds the scroll position that shows an object inside a view's content, by two separate routes.
 * ScrollToTarget waits a frame, then derives an absolute position from the target's anchored
 * position. ScrollTo measures how far the target's centre is from the viewport's centre and shifts
 * the current position by that distance. ScrollIntoView chooses an axis for ScrollTo and leaves
 * targets alone whose centre is already visible.
 */
#include "ui/scrollviews/ScrollRectExtensions.h"

#include "app/singletons/EngineAsync.h"
#include "core/diagnostics/Assert.h"
#include "ui/measures/RectUtils.h"

using Duskel::Async::Task;
using engine::Handle;
using engine::Rectangle;
using engine::ScrollView;

Task<float> ScrollRectExtensions::GetPositionOf(Handle<ScrollView> view, Handle<Rectangle> target, bool isHorizontal) {
    co_await EngineAsync::Update();
    const auto along = [&](Vector2f vector) { return isHorizontal ? vector.X : vector.Y; };
    const float position = along(target->AnchoredPosition()), window = along(view->View().Size());
    const float range = along(view->Content->Size()) - window;
    // Half a window is subtracted to centre the target. With a window of 200, content of 1000 and
    // a row at -300, this is (300 - 100) / 800 = 0.25, so the result is 0.75. The result isn't
    // clamped: a row at -50 gives 1.0625.
    const float fraction = range == 0 ? 0 : (std::abs(position) - window / 2) / range;
    // Rows are anchored to the top, so they have negative positions. The scroll position is 1 at the top, but 0 at the
    // left end.
    co_return position > 0 ? fraction : 1 - fraction;
}

Task<> ScrollRectExtensions::ScrollToTarget(Handle<ScrollView> view, Handle<Rectangle> target) {
    const float position = co_await GetPositionOf(view, target, view->IsHorizontal);
    if (view->IsHorizontal)
        view->SetHorizontalPosition(position);
    else
        view->SetVerticalPosition(position);
}

bool ScrollRectExtensions::TargetInsideViewport(const ScrollView& view, const Rectangle& target) {
    const engine::Rect window = view.View().Area();
    const Vector2f middle = RectUtils::ToLocalSpaceFromOther(view.View(), target, target.Area().PointAt(0.5f, 0.5f));
    // The upper bounds are exclusive, so a centre exactly on the maximum edge counts as outside.
    return middle.X >= window.Min.X && middle.X < window.Max.X && middle.Y >= window.Min.Y && middle.Y < window.Max.Y;
}

void ScrollRectExtensions::ScrollIntoView(const engine::SceneObject& object) {
    const auto view = object.GetInParents<ScrollView>();
    const auto rectangle = object.Get<Rectangle>();
    // The viewport test must stay last, because it dereferences both handles.
    if (!view || !rectangle || (view->IsHorizontal && view->IsVertical) || TargetInsideViewport(*view, *rectangle))
        return;
    const bool isWide = view->Content->Size().X > view->View().Size().X; // decides the axis if scrolling is disabled
    ScrollTo(*view, *rectangle, view->IsVertical || (!view->IsHorizontal && !isWide) ? 1 : 0);
}

float ScrollRectExtensions::NormalizeScrollDistance(const ScrollView& view, int32_t axis, float distance) {
    const Vector2f window = view.View().Size();
    // Content is measured in the viewport's space, so that its size and the distance have the same
    // units.
    const Vector3f content = RectUtils::TransformBoundsTo(view.Content, view.View().GetObject()).Size();
    const float range = axis == 0 ? content.X - window.X : content.Y - window.Y;
    return range == 0 ? 0 : distance / range;
}

void ScrollRectExtensions::ScrollTo(ScrollView& view, const Rectangle& target) {
    if (view.IsHorizontal == view.IsVertical) throw BX::Core::AssertionException("Ambiguous axis.");
    ScrollTo(view, target, view.IsVertical ? 1 : 0);
}

void ScrollRectExtensions::ScrollTo(ScrollView& view, const Rectangle& target, int32_t axis) {
    // The layout must be current before the positions below are measured.
    view.Content->Rebuild();
    const Vector2f windowMiddle = view.View().Area().PointAt(0.5f, 0.5f);
    const Vector2f middle = RectUtils::ToLocalSpaceFromOther(view.View(), target, target.Area().PointAt(0.5f, 0.5f));
    const auto moved = [&](float position, float distance) {
        // A target 200 below the middle gives a distance of 200. With a range of 800, a vertical
        // position of 1 becomes 0.75, which is further down. A target to the right gives a
        // negative distance, so the horizontal position grows.
        return Mathf::Clamp01(position - NormalizeScrollDistance(view, axis, distance));
    };
    if (axis == 1)
        view.SetVerticalPosition(moved(view.VerticalPosition(), windowMiddle.Y - middle.Y));
    else
        view.SetHorizontalPosition(moved(view.HorizontalPosition(), windowMiddle.X - middle.X));
}
