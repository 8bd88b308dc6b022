#pragma once

#include "engine/ui/Slider.h"

namespace engine {

/// Shows a part of larger content. It can be scrolled by dragging and with the wheel. A drag continues with inertia.
class ScrollView : public Component,
                   public IPotentialDrag,
                   public IBeginDrag,
                   public IDrag,
                   public IEndDrag,
                   public IWheel {
public:
    Handle<Rectangle> Content;
    Handle<Rectangle> Viewport; // null: its own rectangle
    bool IsHorizontal = true, IsVertical = true;
    Handle<ScrollBar> HorizontalBar, VerticalBar;
    bool IsElastic = true;  // can be dragged beyond its ends, and bounces back
    float Slowing = 0.135f; // the fraction of the speed that is left after a second
    float WheelDistance = 30;
    BXList<Binding> WhenScrolled; // set by designers; code uses the event
    ActionNative<Vector2f> EventScrolled;

    /// From 0 to 1, where 1 is at the top and on the right.
    Vector2f NormalizedPosition() const;
    void SetNormalizedPosition(Vector2f position);
    float HorizontalPosition() const { return NormalizedPosition().X; }
    void SetHorizontalPosition(float x) { SetNormalizedPosition({x, NormalizedPosition().Y}); }
    float VerticalPosition() const { return NormalizedPosition().Y; }
    void SetVerticalPosition(float y) { SetNormalizedPosition({NormalizedPosition().X, y}); }
    Vector2f Velocity; // in units per second
    /// By touch or with the mouse.
    bool IsDragged() const noexcept { return m_isDragged; }
    const Rectangle& View() const;

    void OnPotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnWheel(PointerEvent& event) override;
    RECORD(ScrollView)

protected:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

private:
    friend class CanvasEvents;
    void OnBarsChanged(float) {
        SetNormalizedPosition({HorizontalBar ? HorizontalBar->Value() : HorizontalPosition(),
                               VerticalBar ? VerticalBar->Value() : VerticalPosition()});
    }
    /// In the viewport's local space.
    Rect ContentArea() const;
    /// The movement that brings the content back within its limits.
    Vector2f Overshoot() const;
    void Move(Vector2f by);
    /// Called in each frame. Also raises EventScrolled after any movement of the content, and updates the scroll bars.
    void UpdateInertia(float seconds);
    void ApplyInertia(float seconds);
    void ShowBars();

    bool m_isDragged = false;
    Vector2f m_startPoint, m_startPosition; // of a drag
    Vector2f m_lastPosition;                // of the content in the previous frame
};

}
