#pragma once

#include "engine/ui/Rectangle.h"
#include "engine/ui/Selectable.h"

namespace engine {

/// The side on which a slider or scroll bar has its maximum.
ENUM(SlideTo, int32_t, Right, Left, Top, Bottom)

/// A number that is changed by moving a handle.
class Slider : public Selectable, public IPotentialDrag, public IDrag, public IMove {
public:
    BXList<Binding> WhenChanged; // set by designers; code uses the event
    ActionNative<float> EventChanged;
    // Within their parent rectangles, FillArea reaches up to the value, and HandleArea marks it.
    Handle<Rectangle> FillArea, HandleArea;
    SlideTo Direction{};
    float Min = 0, Max = 1;
    bool IsWhole = false; // integers only

    float Value() const noexcept { return m_value; }
    virtual void SetValue(float value);
    void SetValueWithoutEvent(float value);
    /// The value as a fraction of the range, from 0 to 1.
    float Fraction() const noexcept { return Max > Min ? (m_value - Min) / (Max - Min) : 0; }
    void SetFraction(float fraction) { SetValue(std::lerp(Min, Max, fraction)); }

    /// Moves the handle to the pointer.
    void OnPointerDown(PointerEvent& event) override;
    void OnPotentialDrag(PointerEvent& event) override {}
    void OnDrag(PointerEvent& event) override;
    /// Changes the value by a tenth of the range, or by 1 if IsWhole is true.
    void OnMove(Vector2i direction) override;
    RECORD(Slider)

protected:
    void OnEngineEnabled() override;

private:
    void SetFromPointer(const PointerEvent& event);

    float m_value = 0;
};

/// A scroll bar, whose handle shows the visible part of the content.
class ScrollBar : public Selectable, public IPotentialDrag, public IDrag {
public:
    BXList<Binding> WhenChanged; // set by designers; code uses the event
    ActionNative<float> EventChanged;
    Handle<Rectangle> HandleArea;
    SlideTo Direction{};

    /// The value and the size are from 0 to 1.
    float Value() const noexcept { return m_value; }
    void SetValue(float value);
    float Size() const noexcept { return m_size; }
    void SetSize(float size);
    /// Doesn't raise an event.
    void Show(float value, float size);

    void OnPointerDown(PointerEvent& event) override;
    void OnPotentialDrag(PointerEvent& event) override {}
    void OnDrag(PointerEvent& event) override;
    RECORD(ScrollBar)

private:
    float m_value = 0;
    float m_size = 0.2f;
    float m_grip = 0; // where the pointer holds the handle, as a fraction of the bar
};

}
