/*
 * Tracks whether the pointer is over a control, whether it is pressed and whether it is selected,
 * and tints a widget to match. Each event handler changes one flag and calls UpdateColor, which
 * derives a single state from all flags. Button adds a click that is only raised while it is
 * interactable.
 */
#include "engine/ui/Selectable.h"

#include "base/Describe.h"
#include "engine/ui/CanvasGroup.h"

namespace engine {

DESCRIBE(Selectable, Base<Component>, PROPERTY(Interactable), Target, NormalColor, HighlightedColor, PressedColor,
         SelectedColor, DisabledColor)
DESCRIBE(Button, Base<Selectable>, WhenClicked, OPERATION(Click))

bool Selectable::IsInteractable() const { return m_isInteractable && CanvasGroup::AllowsInteraction(GetObject()); }

void Selectable::SetInteractable(bool isInteractable) {
    m_isInteractable = isInteractable;
    UpdateColor();
}

// The order sets the priority: a selected control under the pointer looks selected, and a pressed
// one looks pressed in either case. The state isn't stored, because it also depends on canvas
// groups.
SelectableState Selectable::State() const {
    if (!IsInteractable()) return SelectableState::Disabled;
    if (m_isPressed) return SelectableState::Pressed;
    if (m_isSelected) return SelectableState::Selected;
    return m_isOver ? SelectableState::Highlighted : SelectableState::Normal;
}

Handle<Widget> Selectable::TargetWidget() const { return Target ? Target : GetObject().Get<Widget>(); }

void Selectable::UpdateColor() {
    const Handle<Widget> target = TargetWidget();
    // Without a target or a widget of its own, the control has nothing to tint.
    if (!target) return;
    switch (State()) {
    case SelectableState::Normal: target->StateColor = NormalColor; break;
    case SelectableState::Highlighted: target->StateColor = HighlightedColor; break;
    case SelectableState::Pressed: target->StateColor = PressedColor; break;
    case SelectableState::Selected: target->StateColor = SelectedColor; break;
    case SelectableState::Disabled: target->StateColor = DisabledColor; break;
    }
}

// A disabled component gets no exit, release or deselect events, so old flags would otherwise
// survive until it is enabled again.
void Selectable::OnEngineDisabled() { m_isOver = m_isPressed = m_isSelected = false; }

// Flags are also tracked while the control isn't interactable; State just ranks Disabled above
// them.
void Selectable::OnPointerEnter(PointerEvent&) {
    m_isOver = true;
    UpdateColor();
}
void Selectable::OnPointerExit(PointerEvent&) {
    m_isOver = false;
    UpdateColor();
}
void Selectable::OnPointerDown(PointerEvent&) {
    m_isPressed = true;
    UpdateColor();
}
void Selectable::OnPointerUp(PointerEvent&) {
    m_isPressed = false;
    UpdateColor();
}
void Selectable::OnSelect() {
    m_isSelected = true;
    UpdateColor();
}
void Selectable::OnDeselect() {
    m_isSelected = false;
    UpdateColor();
}

void Button::OnPointerClick(PointerEvent&) { Click(); }
// The check is here rather than in OnPointerClick, so it also covers direct calls.
void Button::Click() {
    if (IsInteractable()) Raise(EventClicked, WhenClicked);
}

}
