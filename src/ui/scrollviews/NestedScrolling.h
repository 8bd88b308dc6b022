#pragma once

#include "engine/ui/ScrollView.h"

namespace ZR_Client::UI::Common {

/// A scroll view inside others. If it doesn't scroll in the direction of a drag, the outer ones get the drag. Not used
/// by any template yet.
class NestedScrollRect : public engine::ScrollView {
public:
    void OnPotentialDrag(engine::PointerEvent& event) override;
    void OnBeginDrag(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;
    RECORD(NestedScrollRect)

private:
    bool RouteToParent = false; // for the current drag
};

/// Forwards drags and the mouse wheel to a scroll view, for widgets inside it that would otherwise consume them. Not
/// used by any template yet.
class FixScrollRect : public engine::Component,
                      public engine::IBeginDrag,
                      public engine::IDrag,
                      public engine::IEndDrag,
                      public engine::IWheel {
public:
    void OnBeginDrag(engine::PointerEvent& event) override { m_mainScroll->OnBeginDrag(event); }
    void OnDrag(engine::PointerEvent& event) override { m_mainScroll->OnDrag(event); }
    void OnEndDrag(engine::PointerEvent& event) override { m_mainScroll->OnEndDrag(event); }
    void OnWheel(engine::PointerEvent& event) override { m_mainScroll->OnWheel(event); }
    RECORD(FixScrollRect)

private:
    engine::Handle<engine::ScrollView> m_mainScroll;
};

}

namespace ZR_Client::UI {

/// Passes vertical drags on to the scroll views around it. Not used by any template yet.
class NestedSlider : public engine::Slider {
public:
    void OnPotentialDrag(engine::PointerEvent& event) override;
    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnMove(Vector2i direction) override;
    RECORD(NestedSlider)

private:
    bool IsDragging = false;
    /// True if the latest drag is vertical: it doesn't move the slider, and neither do keys until the next drag.
    bool RootToParent = false;
};

}
