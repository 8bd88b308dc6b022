#pragma once

#include "engine/ui/Binding.h"
#include "engine/ui/PointerEvents.h"
#include "engine/ui/Widget.h"

namespace engine {

ENUM(SelectableState, int32_t, Normal, Highlighted, Pressed, Selected, Disabled)

/// A control on a canvas. It shows its state with the colour of a widget.
class Selectable : public Component,
                   public IPointerEnter,
                   public IPointerExit,
                   public IPointerDown,
                   public IPointerUp,
                   public ISelection {
public:
    /// True if it accepts input: neither the control itself nor a parent group is disabled.
    bool IsInteractable() const;
    /// The control's own setting, without the groups.
    bool Interactable() const noexcept { return m_isInteractable; }
    void SetInteractable(bool isInteractable);

    Handle<Widget> Target; // null: the widget of its own object
    // Multiplied by the target's own colour.
    Color NormalColor, HighlightedColor{0.96f, 0.96f, 0.96f, 1}, PressedColor{0.78f, 0.78f, 0.78f, 1}, SelectedColor,
        DisabledColor{0.78f, 0.78f, 0.78f, 0.5f};

    SelectableState State() const;
    /// Updates the target's colour to match the state. Call it after changing the colours or the target.
    void UpdateColor();

    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;
    RECORD(Selectable)

protected:
    Handle<Widget> TargetWidget() const;

    void OnEngineEnabled() override { UpdateColor(); }
    void OnEngineDisabled() override;

private:
    bool m_isInteractable = true;
    bool m_isOver = false, m_isPressed = false, m_isSelected = false;
};

class Button : public Selectable, public IPointerClick {
public:
    BXList<Binding> WhenClicked; // set by designers; code uses the event
    ActionNative<> EventClicked;
    void OnPointerClick(PointerEvent& event) override;
    /// Simulates a click.
    void Click();
    RECORD(Button)
};

}
