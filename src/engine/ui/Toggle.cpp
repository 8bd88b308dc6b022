/*
 * Flips a checked state on each accepted click and coordinates it with the other toggles of a
 * group. A toggle is in the group's list only while enabled, so disabled ones don't count as
 * checked rivals. ApplyState changes the state and the mark silently, while SetChecked adds the
 * group's rules and the events.
 */
#include "engine/ui/Toggle.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(Toggle, Base<Selectable>, WhenChanged, Mark, Named(m_group, "Group"), Named(m_isChecked, "IsChecked"))
DESCRIBE(ToggleGroup, Base<Component>, CanAllBeOff)

// ---- Group

void Toggle::OnEngineEnabled() {
    Selectable::OnEngineEnabled();
    JoinGroup();
}
void Toggle::OnEngineDisabled() {
    Selectable::OnEngineDisabled();
    LeaveGroup();
}

void Toggle::SetGroup(Handle<ToggleGroup> group) {
    // Must come before the assignment, because LeaveGroup finds the old list through m_group.
    LeaveGroup();
    m_group = group;
    if (IsActiveAndEnabled()) JoinGroup();
}

/// If another toggle in the group is already on, this one is switched off.
void Toggle::JoinGroup() {
    ApplyState(m_isChecked && OtherCheckedToggles().empty());
    if (m_group) m_group->m_toggles.Add(*this);
}
void Toggle::LeaveGroup() {
    if (m_group) m_group->m_toggles.Remove(*this);
}

BXList<Handle<Toggle>> Toggle::OtherCheckedToggles() const {
    if (!m_group) return {};
    BXList<Handle<Toggle>> others = m_group->m_toggles;
    others.RemoveAll([this](const Handle<Toggle>& toggle) { return toggle.Get() == this || !toggle->m_isChecked; });
    return others;
}

// ---- State

void Toggle::ApplyState(bool isChecked) {
    m_isChecked = isChecked;
    if (Mark) Mark->SetOn(isChecked);
}

void Toggle::SetChecked(bool isChecked) {
    if (m_isChecked == isChecked) return;
    // Such a toggle only goes off when another is switched on.
    if (m_group && !isChecked && !m_group->CanAllBeOff) return;
    if (isChecked) {
        for (const Handle<Toggle>& other : OtherCheckedToggles()) {
            // Handlers raised earlier in this loop may have destroyed this toggle.
            if (!other) continue;
            other->ApplyState(false);
            Raise(other->EventChanged, other->WhenChanged, false);
        }
    }
    ApplyState(isChecked);
    Raise(EventChanged, WhenChanged, isChecked);
}

// CanAllBeOff isn't consulted here, so false can leave a group without a checked toggle.
void Toggle::SetCheckedWithoutEvent(bool isChecked) {
    if (isChecked)
        for (const Handle<Toggle>& other : OtherCheckedToggles()) other->ApplyState(false);
    ApplyState(isChecked);
}

void Toggle::OnPointerClick(PointerEvent&) {
    if (IsInteractable()) SetChecked(!m_isChecked);
}

}
