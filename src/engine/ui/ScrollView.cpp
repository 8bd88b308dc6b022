/*
 * Scrolls by changing the anchored position of the content relative to a view. Drags, the wheel
 * and the scroll bars all move the content, and Overshoot tells how far it must go back to stay
 * within its limits. UpdateInertia runs once per frame: it measures the velocity during a drag,
 * applies it afterwards, and reports any movement to listeners and bars.
 */
#include "engine/ui/ScrollView.h"

#include "base/Describe.h"
#include "engine/ui/CanvasEvents.h"

namespace engine {

DESCRIBE(ScrollView, Base<Component>, Content, Viewport, IsHorizontal, IsVertical, HorizontalBar, VerticalBar,
         IsElastic, Slowing, WheelDistance, WhenScrolled)

static Vector2f operator+(Vector2f a, Vector2f b) { return {a.X + b.X, a.Y + b.Y}; }
static Vector2f operator-(Vector2f a, Vector2f b) { return {a.X - b.X, a.Y - b.Y}; }
static Vector2f operator*(Vector2f a, float b) { return {a.X * b, a.Y * b}; }

void ScrollView::OnEngineEnabled() {
    CanvasEvents::Current().m_scrollViews.Add(*this);
    for (const Handle<ScrollBar>& bar : {HorizontalBar, VerticalBar})
        if (bar) bar->EventChanged += Method<&ScrollView::OnBarsChanged>(this);
}
void ScrollView::OnEngineDisabled() {
    CanvasEvents::Current().m_scrollViews.Remove(*this);
    // A disabled component gets no events, so the end of a running drag wouldn't arrive.
    m_isDragged = false;
    for (const Handle<ScrollBar>& bar : {HorizontalBar, VerticalBar})
        if (bar) bar->EventChanged -= Method<&ScrollView::OnBarsChanged>(this);
}

// Without a Viewport, the object itself must have a Rectangle.
const Rectangle& ScrollView::View() const {
    if (Viewport) return *Viewport;
    return *GetObject().Get<Rectangle>();
}

// Needs Content. Only two opposite corners are converted, so the result assumes that the content
// isn't rotated relative to the view. The transforms are read before Content->Area() updates the
// layout; where positions matter, callers therefore ask for the view's area first.
Rect ScrollView::ContentArea() const {
    const Affine toView = View().GetObject().ToWorld().Inverse() * Content->GetObject().ToWorld();
    const Rect area = Content->Area();
    const Vector3f min = toView.Point({area.Min.X, area.Min.Y, 0}), max = toView.Point({area.Max.X, area.Max.Y, 0});
    return {{min.X, min.Y}, {max.X, max.Y}};
}

// ---- Position

/// Returns the scroll position along one axis, from 0 to 1. If the content fits into the view, returns `whenFitting`.
static float ScrollFraction(float viewMin, float viewMax, float min, float max, float whenFitting) {
    // A view from 0 to 100 and content from -50 to 250 hide 200 units, and the fraction is 50 /
    // 200 = 0.25. The threshold avoids dividing by almost nothing.
    const float hiddenSize = (max - min) - (viewMax - viewMin);
    return hiddenSize > 0.01f ? (viewMin - min) / hiddenSize : whenFitting;
}

Vector2f ScrollView::NormalizedPosition() const {
    if (!Content) return {0, 1};
    const Rect view = View().Area(), content = ContentArea();
    return {ScrollFraction(view.Min.X, view.Max.X, content.Min.X, content.Max.X, 0),
            ScrollFraction(view.Min.Y, view.Max.Y, content.Min.Y, content.Max.Y, 1)};
}

void ScrollView::SetNormalizedPosition(Vector2f position) {
    if (!Content) return;
    // The content moves against the scroll direction: with 200 hidden units, going from 0.25 to
    // 0.75 moves it by -100.
    const Vector2f hiddenSize = ContentArea().Size() - View().Size(), now = NormalizedPosition();
    Velocity = {};
    Move({hiddenSize.X > 0 ? (now.X - position.X) * hiddenSize.X : 0,
          hiddenSize.Y > 0 ? (now.Y - position.Y) * hiddenSize.Y : 0});
}

// Doesn't check Content or any limits; callers add Overshoot where they need it.
void ScrollView::Move(Vector2f by) { Content->SetAnchoredPosition(Content->AnchoredPosition() + by); }

Vector2f ScrollView::Overshoot() const {
    const Rect view = View().Area(), content = ContentArea();
    const auto overshoot = [](float viewMin, float viewMax, float min, float max, bool startsAtMin) {
        // Content that is smaller than the view is aligned to the left or the top. In a view from
        // 0 to 100, content from 30 to 70 gets -30 for x and +30 for y. Larger content only has to
        // close a gap: from 20 to 320, it gets -20.
        const bool isSmaller = max - min < viewMax - viewMin;
        if (isSmaller) return startsAtMin ? viewMin - min : viewMax - max;
        return min > viewMin ? viewMin - min : max < viewMax ? viewMax - max : 0;
    };
    return {IsHorizontal ? overshoot(view.Min.X, view.Max.X, content.Min.X, content.Max.X, true) : 0,
            IsVertical ? overshoot(view.Min.Y, view.Max.Y, content.Min.Y, content.Max.Y, false) : 0};
}

// ---- Touch and wheel

void ScrollView::OnPotentialDrag(PointerEvent&) { Velocity = {}; }

void ScrollView::OnBeginDrag(PointerEvent& event) {
    const auto point = event.PositionOn(View().GetObject());
    // If there is no point, m_isDragged stays false and OnDrag ignores the rest of the gesture.
    if (!Content || !point) return;
    m_isDragged = true;
    m_startPoint = *point;
    m_startPosition = Content->AnchoredPosition();
}

void ScrollView::OnDrag(PointerEvent& event) {
    const auto point = event.PositionOn(View().GetObject());
    if (!m_isDragged || !Content || !point) return;
    // Measured from the start of the drag, not from the last event, so the correction for
    // overshoot below doesn't add up over several events.
    const Vector2f by = *point - m_startPoint;
    Content->SetAnchoredPosition(m_startPosition + Vector2f{IsHorizontal ? by.X : 0, IsVertical ? by.Y : 0});
    const Vector2f overshoot = Overshoot();
    // When pulled 100 units too far, elastic content is moved back by 55 and stays 45 beyond its
    // end.
    Move(IsElastic ? overshoot * 0.55f : overshoot); // beyond its ends, the content moves less than half as far
}

void ScrollView::OnEndDrag(PointerEvent&) { m_isDragged = false; }

void ScrollView::OnWheel(PointerEvent& event) {
    if (!Content) return;
    // Turning the wheel away from the user moves the content down, towards its top. If only
    // horizontal scrolling is on, the same turn moves it to the right, towards its start.
    const float by = -event.Wheel * WheelDistance;
    Move(IsVertical ? Vector2f{0, by} : Vector2f{IsHorizontal ? -by : 0, 0});
    // The wheel stops at the ends, even if the view is elastic.
    Move(Overshoot());
}

// ---- Inertia

void ScrollView::UpdateInertia(float seconds) {
    if (!Content) return;
    // The last speed of the drag is kept for the inertia after it. A frame without duration leaves
    // the velocity alone, to avoid dividing by zero.
    if (m_isDragged && seconds > 0)
        Velocity = (Content->AnchoredPosition() - m_lastPosition) * (1 / seconds);
    else if (!m_isDragged)
        ApplyInertia(seconds);
    const Vector2f now = Content->AnchoredPosition();
    // Compares positions instead of relying on the input handlers, so movements by other code are
    // reported too.
    if (!now.Equals(std::exchange(m_lastPosition, now))) Raise(EventScrolled, WhenScrolled, NormalizedPosition());
    ShowBars();
}

void ScrollView::ApplyInertia(float seconds) {
    constexpr float ReturnSpeed = 10, Standstill = 1;
    const Vector2f overshoot = Overshoot();
    if (std::hypot(overshoot.X, overshoot.Y) > 0.01f) {
        Velocity = {};
        // Covers a part of the remaining way in each frame, such as a fifth for 0.02 seconds. The
        // limit of 1 keeps long frames from going past the end.
        return Move(IsElastic ? overshoot * std::min(ReturnSpeed * seconds, 1.f) : overshoot);
    }
    if (std::hypot(Velocity.X, Velocity.Y) < Standstill) return;
    // The power makes the slowdown independent of the frame rate: two frames of half a second
    // leave the same speed as one of a whole second.
    Velocity = Velocity * std::pow(Slowing, seconds);
    Move(Velocity * seconds);
    // Elastic content may run past its end here; the next frame then stops it and brings it back.
    if (!IsElastic) Move(Overshoot());
}

void ScrollView::ShowBars() {
    const Vector2f position = NormalizedPosition(), view = View().Size(), content = ContentArea().Size();
    // A view of 100 and content of 400 give 0.25. The lower limit of 1 avoids dividing by zero for
    // empty content.
    if (HorizontalBar) HorizontalBar->Show(position.X, view.X / std::max(content.X, 1.f));
    if (VerticalBar) VerticalBar->Show(position.Y, view.Y / std::max(content.Y, 1.f));
}

}
