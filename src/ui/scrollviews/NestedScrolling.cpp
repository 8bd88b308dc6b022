/*
 * Lets scroll views and sliders work inside other scroll views. Each drag is either handled by the
 * widget or sent on to its parents, and the direction at its start decides which. The choice is
 * kept in a flag for the rest of the drag, so that one receiver gets all its movement.
 */
#include "ui/scrollviews/NestedScrolling.h"

#include "base/Describe.h"
#include "engine/ui/CanvasEvents.h"

using engine::CanvasEvents;
using engine::PointerEvent;

namespace ZR_Client::UI::Common {

DESCRIBE(NestedScrollRect, Base<engine::ScrollView>)
DESCRIBE(FixScrollRect, Base<engine::Component>, m_mainScroll)

void NestedScrollRect::OnPotentialDrag(PointerEvent& event) {
    // The direction isn't known yet, so both the parents and this view prepare for a drag.
    CanvasEvents::SendToParents(GetObject(), &engine::IPotentialDrag::OnPotentialDrag, event);
    ScrollView::OnPotentialDrag(event);
}

void NestedScrollRect::OnBeginDrag(PointerEvent& event) {
    const float x = std::abs(event.Delta.X), y = std::abs(event.Delta.Y);
    // For a view that scrolls only vertically, a movement of (8, 3) goes to the parents and (3, 8)
    // stays here. Equal distances stay here, as does everything if both axes can scroll.
    RouteToParent = (!IsHorizontal && x > y) || (!IsVertical && x < y);
    if (RouteToParent)
        CanvasEvents::SendToParents(GetObject(), &engine::IBeginDrag::OnBeginDrag, event);
    else
        ScrollView::OnBeginDrag(event);
}

void NestedScrollRect::OnDrag(PointerEvent& event) {
    if (RouteToParent)
        CanvasEvents::SendToParents(GetObject(), &engine::IDrag::OnDrag, event);
    else
        ScrollView::OnDrag(event);
}

void NestedScrollRect::OnEndDrag(PointerEvent& event) {
    // Reads the flag and clears it in one step, so the end goes to the same receiver as the
    // beginning.
    if (std::exchange(RouteToParent, false))
        CanvasEvents::SendToParents(GetObject(), &engine::IEndDrag::OnEndDrag, event);
    else
        ScrollView::OnEndDrag(event);
}

}

namespace ZR_Client::UI {

DESCRIBE(NestedSlider, Base<engine::Slider>)

void NestedSlider::OnPotentialDrag(PointerEvent& event) {
    CanvasEvents::SendToParents(GetObject(), &engine::IPotentialDrag::OnPotentialDrag, event);
    Slider::OnPotentialDrag(event);
}

/// Sliders receive neither OnBeginDrag nor OnEndDrag, so the scroll views get them when the slider is pressed and
/// released.
void NestedSlider::OnPointerDown(PointerEvent& event) {
    CanvasEvents::SendToParents(GetObject(), &engine::IBeginDrag::OnBeginDrag, event);
    Slider::OnPointerDown(event);
}

void NestedSlider::OnPointerUp(PointerEvent& event) {
    CanvasEvents::SendToParents(GetObject(), &engine::IEndDrag::OnEndDrag, event);
    IsDragging = false;
    Slider::OnPointerUp(event);
}

void NestedSlider::OnDrag(PointerEvent& event) {
    // Only the first movement after a press decides: (2, 5) goes to the parents until release,
    // while (5, 2) or a tie moves the slider.
    if (!std::exchange(IsDragging, true)) RootToParent = std::abs(event.Delta.X) < std::abs(event.Delta.Y);
    if (RootToParent)
        CanvasEvents::SendToParents(GetObject(), &engine::IDrag::OnDrag, event);
    else
        Slider::OnDrag(event);
}

void NestedSlider::OnMove(Vector2i direction) {
    if (!RootToParent) Slider::OnMove(direction);
}

}
