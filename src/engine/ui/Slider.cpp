/*
 * Turns pointer positions and move commands into a number, and shows it by setting the anchors of
 * child rectangles. FractionAt reads a position along the bar and AnchorBetween writes one back,
 * so both must mirror reversed directions alike. A Slider keeps its value in units of Min and Max,
 * a ScrollBar from 0 to 1 beside its handle size. Events come from the SetValue methods, which
 * compare after clamping, so pushing past an end raises none.
 */
#include "engine/ui/Slider.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(Slider, Base<Selectable>, WhenChanged, FillArea, HandleArea, Direction, Min, Max, IsWhole,
         Named(m_value, "Value"))
DESCRIBE(ScrollBar, Base<Selectable>, WhenChanged, HandleArea, Direction, Named(m_value, "Value"),
         Named(m_size, "Size"))

namespace {
bool IsVertical(SlideTo direction) { return direction == SlideTo::Top || direction == SlideTo::Bottom; }
bool IsReversed(SlideTo direction) { return direction == SlideTo::Left || direction == SlideTo::Bottom; }

/// Returns the pointer's position on the parent of `moved`, from 0 at the start of the bar to 1 at its end.
std::optional<float> FractionAt(const PointerEvent& event, const Handle<Rectangle>& moved, SlideTo direction) {
    const Handle<SceneObject> parent = moved ? moved->GetObject().Parent() : nullptr;
    const Handle<Rectangle> bar = parent ? parent->Get<Rectangle>() : nullptr;
    const auto point = bar ? event.PositionOn(*parent) : std::nullopt;
    if (!point) return {};
    const Rect area = bar->Area();
    const Vector2f size = area.Size();
    // The minimum of 1 prevents a division by zero on a bar without size.
    const float fraction = IsVertical(direction) ? (point->Y - area.Min.Y) / std::max(size.Y, 1.f)
                                                 : (point->X - area.Min.X) / std::max(size.X, 1.f);
    // With SlideTo::Left, a pointer at 0.2 of the width gives 0.8. The clamp lets a drag continue
    // beyond the bar.
    return std::clamp(IsReversed(direction) ? 1 - fraction : fraction, 0.f, 1.f);
}

/// Anchors the rectangle between two fractions of its parent, along the bar.
void AnchorBetween(const Handle<Rectangle>& rectangle, SlideTo direction, float from, float to) {
    if (!rectangle) return;
    // Mirroring also swaps the ends to keep them in order: 0 to 0.3 becomes 0.7 to 1.
    if (IsReversed(direction)) std::tie(from, to) = std::pair(1 - to, 1 - from);
    Vector2f min = rectangle->AnchorMin(), max = rectangle->AnchorMax();
    (IsVertical(direction) ? min.Y : min.X) = from;
    (IsVertical(direction) ? max.Y : max.X) = to;
    rectangle->SetAnchorMin(min);
    rectangle->SetAnchorMax(max);
}
}

void Slider::OnEngineEnabled() {
    Selectable::OnEngineEnabled();
    SetValueWithoutEvent(m_value);
}

void Slider::SetValue(float value) {
    const float previousValue = m_value;
    SetValueWithoutEvent(value);
    if (m_value != previousValue) Raise(EventChanged, WhenChanged, m_value);
}

void Slider::SetValueWithoutEvent(float value) {
    // std::clamp requires ordered bounds, but Min may be above Max.
    m_value = std::clamp(IsWhole ? std::round(value) : value, std::min(Min, Max), std::max(Min, Max));
    AnchorBetween(FillArea, Direction, 0, Fraction());
    AnchorBetween(HandleArea, Direction, Fraction(), Fraction());
}

void Slider::SetFromPointer(const PointerEvent& event) {
    if (!IsInteractable()) return;
    // Either rectangle only serves to find its parent, the bar.
    if (const auto fraction = FractionAt(event, HandleArea ? HandleArea : FillArea, Direction)) SetFraction(*fraction);
}

void Slider::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    SetFromPointer(event);
}
void Slider::OnDrag(PointerEvent& event) { SetFromPointer(event); }

void Slider::OnMove(Vector2i direction) {
    const int32_t by = IsVertical(Direction) ? direction.Y : direction.X;
    if (by == 0 || !IsInteractable()) return;
    const float step = IsWhole ? 1 : (Max - Min) / 10;
    // With a range of 0 to 50, a step is 5. For Left and Bottom, a positive direction lowers the
    // value.
    SetValue(m_value + (IsReversed(Direction) ? -by : by) * step);
}

void ScrollBar::SetValue(float value) {
    const float previousValue = m_value;
    Show(value, m_size);
    if (m_value != previousValue) Raise(EventChanged, WhenChanged, m_value);
}

void ScrollBar::SetSize(float size) { Show(m_value, size); }

void ScrollBar::Show(float value, float size) {
    m_value = std::clamp(value, 0.f, 1.f);
    m_size = std::clamp(size, 0.f, 1.f);
    // The handle only travels over the part it doesn't cover: value 0.5 and size 0.2 place it from
    // 0.4 to 0.6.
    const float start = m_value * (1 - m_size);
    AnchorBetween(HandleArea, Direction, start, start + m_size);
}

/// A press outside the handle moves the handle's centre to the pointer.
void ScrollBar::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    const auto fraction = FractionAt(event, HandleArea, Direction);
    if (!fraction) return;
    const float start = m_value * (1 - m_size);
    const bool isOnHandle = *fraction >= start && *fraction <= start + m_size;
    // With that handle, a press at 0.45 gives a grip of 0.05, so OnDrag finds 0.4 / 0.8 = 0.5 and
    // the handle doesn't jump.
    m_grip = isOnHandle ? *fraction - start : m_size / 2;
    OnDrag(event);
}

void ScrollBar::OnDrag(PointerEvent& event) {
    const auto fraction = FractionAt(event, HandleArea, Direction);
    // Inverts the formula in Show. A handle of size 1 has no travel, and the division would be by
    // zero.
    if (fraction && m_size < 1 && IsInteractable()) SetValue((*fraction - m_grip) / (1 - m_size));
}

}
