#include "engine/ui/Toggle.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(Toggle, Base<Selectable>, WhenChanged, Mark, Group, Named(m_isChecked, "IsChecked"))
DESCRIBE(ToggleGroup, Base<Component>, CanAllBeOff)

void Toggle::OnEngineEnabled() {
    Selectable::OnEngineEnabled();
    if (Group) Group->m_toggles.Add(*this);
    SetCheckedWithoutEvent(m_isChecked);
}

void Toggle::OnEngineDisabled() {
    Selectable::OnEngineDisabled();
    if (Group) Group->m_toggles.Remove(*this);
}

void Toggle::SetChecked(bool isChecked) {
    if (m_isChecked == isChecked) return;
    if (Group && !isChecked && !Group->CanAllBeOff) return;
    if (Group && isChecked) {
        for (const Handle<Toggle>& other : BXList<Handle<Toggle>>(Group->m_toggles)) {
            if (!other || other.Get() == this || !other->m_isChecked) continue;
            other->SetCheckedWithoutEvent(false);
            Raise(other->EventChanged, other->WhenChanged, false);
        }
    }
    SetCheckedWithoutEvent(isChecked);
    Raise(EventChanged, WhenChanged, isChecked);
}

void Toggle::SetCheckedWithoutEvent(bool isChecked) {
    m_isChecked = isChecked;
    if (Mark) Mark->SetOn(isChecked);
}

void Toggle::OnPointerClick(PointerEvent&) {
    if (IsInteractable()) SetChecked(!m_isChecked);
}

}
