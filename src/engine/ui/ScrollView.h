#pragma once

#include "engine/ui/Slider.h"

namespace engine {

/// Shows a part of what is larger than itself. Fingers and the wheel move it, and it goes on for a while after a push.
class ScrollView : public Component,
                   public IPotentialDrag,
                   public IBeginDrag,
                   public IDrag,
                   public IEndDrag,
                   public IWheel {
public:
    Handle<Rectangle> Content;
    Handle<Rectangle> Viewport; // none: its own rectangle
    bool IsHorizontal = true, IsVertical = true;
    Handle<ScrollBar> HorizontalBar, VerticalBar;
    bool IsElastic = true;  // can be pulled beyond its ends, and comes back
    float Slowing = 0.135f; // the share of its speed that it has after a second
    float WheelDistance = 30;
    BXList<Binding> WhenScrolled;
    ActionNative<Vector2f> EventScrolled;

    /// From 0 to 1, with 1 at the top and on the right.
    Vector2f NormalizedPosition() const;
    void SetNormalizedPosition(Vector2f position);
    float HorizontalPosition() const { return NormalizedPosition().X; }
    void SetHorizontalPosition(float x) { SetNormalizedPosition({x, NormalizedPosition().Y}); }
    float VerticalPosition() const { return NormalizedPosition().Y; }
    void SetVerticalPosition(float y) { SetNormalizedPosition({NormalizedPosition().X, y}); }
    Vector2f Velocity; // units a second
    /// By a finger, or the mouse.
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
    void TakeBars(float) {
        SetNormalizedPosition({HorizontalBar ? HorizontalBar->Value() : HorizontalPosition(),
                               VerticalBar ? VerticalBar->Value() : VerticalPosition()});
    }
    /// In the viewport's space.
    Rect ContentArea() const;
    /// What has to be added to bring it back between its ends.
    Vector2f Overshoot() const;
    void Move(Vector2f by);
    void Settle(float seconds);
    void GoOn(float seconds);
    void ShowBars();

    bool m_isDragged = false;
    Vector2f m_startPoint, m_startPosition; // of a drag
    Vector2f m_lastPosition;
};

}
