#pragma once

#include "engine/ui/Rectangle.h"
#include "engine/ui/Selectable.h"

namespace engine {

/// Where a slider or bar has its end.
ENUM(SlideTo, int32_t, Right, Left, Top, Bottom)

/// A number that is set by moving a handle.
class Slider : public Selectable, public IPotentialDrag, public IDrag, public IMove {
public:
    BXList<Binding> WhenChanged;
    ActionNative<float> EventChanged;
    // Both hang on the rectangle above them, which they fill and run along.
    Handle<Rectangle> FillArea, HandleArea;
    SlideTo Direction{};
    float Min = 0, Max = 1;
    bool IsWhole = false; // whole numbers only

    float Value() const noexcept { return m_value; }
    virtual void SetValue(float value);
    void SetValueWithoutEvent(float value);
    /// From 0 to 1.
    float Share() const noexcept { return Max > Min ? (m_value - Min) / (Max - Min) : 0; }
    void SetShare(float share) { SetValue(std::lerp(Min, Max, share)); }

    /// The handle jumps there.
    void OnPointerDown(PointerEvent& event) override;
    void OnPotentialDrag(PointerEvent& event) override {}
    void OnDrag(PointerEvent& event) override;
    /// A tenth of its range.
    void OnMove(Vector2i direction) override;
    RECORD(Slider)

protected:
    void OnEngineEnabled() override;

private:
    void Follow(const PointerEvent& event);

    float m_value = 0;
};

/// A handle as long as what it shows of the whole, which moves along its bar.
class ScrollBar : public Selectable, public IPotentialDrag, public IDrag {
public:
    BXList<Binding> WhenChanged;
    ActionNative<float> EventChanged;
    Handle<Rectangle> HandleArea;
    SlideTo Direction{};

    /// Both from 0 to 1.
    float Value() const noexcept { return m_value; }
    void SetValue(float value);
    float Size() const noexcept { return m_size; }
    void SetSize(float size);
    /// Without event.
    void Show(float value, float size);

    void OnPointerDown(PointerEvent& event) override;
    void OnPotentialDrag(PointerEvent& event) override {}
    void OnDrag(PointerEvent& event) override;
    RECORD(ScrollBar)

private:
    float m_value = 0;
    float m_size = 0.2f;
    float m_grip = 0; // where the finger holds the handle, as a share of the bar
};

}
