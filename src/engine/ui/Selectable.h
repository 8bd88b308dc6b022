#pragma once

#include "engine/ui/Binding.h"
#include "engine/ui/PointerEvents.h"
#include "engine/ui/Widget.h"

namespace engine {

ENUM(SelectableState, int32_t, Normal, Highlighted, Pressed, Selected, Disabled)

/// Something on a canvas that can be pressed, and shows it by the colour of a widget.
class Selectable : public Component,
                   public IPointerEnter,
                   public IPointerExit,
                   public IPointerDown,
                   public IPointerUp,
                   public ISelection {
public:
    /// Whether it takes presses: by its own switch and those of the groups above.
    bool IsInteractable() const;
    bool Interactable() const noexcept { return m_isInteractable; }
    void SetInteractable(bool isInteractable);

    Handle<Widget> Target; // none: the one of its own object
    // Times the target's own colour.
    Color NormalColor, HighlightedColor{0.96f, 0.96f, 0.96f, 1}, PressedColor{0.78f, 0.78f, 0.78f, 1}, SelectedColor,
        DisabledColor{0.78f, 0.78f, 0.78f, 0.5f};

    SelectableState State() const;
    /// Gives the target the colour of the state, after a change from outside.
    void Show();

    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;
    RECORD(Selectable)

protected:
    Handle<Widget> TargetWidget() const;

    void OnEngineEnabled() override { Show(); }
    void OnEngineDisabled() override;

private:
    bool m_isInteractable = true;
    bool m_isOver = false, m_isPressed = false, m_isSelected = false;
};

class Button : public Selectable, public IPointerClick {
public:
    BXList<Binding> WhenClicked;
    ActionNative<> EventClicked;
    void OnPointerClick(PointerEvent& event) override;
    /// As if somebody had clicked.
    void Click();
    RECORD(Button)
};

}
