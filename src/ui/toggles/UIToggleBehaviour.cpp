/*
 * Keeps an on/off state with a view for each value, and groups that hold one selection. A change
 * in a toggle raises EventToggle; the group's OnToggle answers by turning the others off and then
 * raising its own events.
 */
#include "ui/toggles/UIToggleBehaviour.h"

#include "base/Describe.h"
#include "ui/panels/ShowEither.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIToggleBehaviour, Base<UIBehaviourBase>, m_offState, m_onState, m_activateOnClick, m_toggled)
DESCRIBE(UIToggleGroupBehaviour, Base<UIBehaviourBase>, m_selectedIndex, m_collectTogglesInChildren, m_initialToggles)

void UIToggleBehaviour::OnInit() {
    // SetToggled refreshes the views only on a change, so the initial state has to be shown here.
    SetState();
    auto& pressed = m_activateOnClick ? Control()->EventClick : Control()->EventDown;
    m_subscriptions.Add(pressed, Method<&UIToggleBehaviour::ButtonToggle>(this));
}

void UIToggleBehaviour::ButtonToggle() {
    if (!m_toggled || !m_toggleGroup) SetToggled(!m_toggled);
}

/// The content of a tab is visible while the event is raised: it appears before, and disappears afterwards.
void UIToggleBehaviour::SetToggled(bool isOn) {
    if (std::exchange(m_toggled, isOn) == isOn) return;
    if (isOn) SetState();
    EventToggle.SafeInvoke(*this);
    if (!isOn) SetState();
}

void UIToggleBehaviour::SetState() { ShowEither(m_toggled, m_onState, m_offState); }

void UIToggleBehaviour::Lock(bool isLocked) { SetLocked(Control()->GetObject(), GetObject(), isLocked); }

// ---- Groups

void UIToggleGroupBehaviour::OnInit() {
    m_toggles = GetToggles();
    for (const auto& toggle : m_toggles) {
        toggle->SetToggleGroup(true);
        m_subscriptions.Add(toggle->EventToggle, Method<&UIToggleGroupBehaviour::OnToggle>(this));
    }
    // m_selectedIndex already names the selected toggle, so OnToggle returns early and the group
    // raises no events for it during initialisation.
    UpdateSelected();
}

void UIToggleGroupBehaviour::OnDeInit() { m_toggles.Clear(); }

BXList<engine::Handle<UIToggleBehaviour>> UIToggleGroupBehaviour::GetToggles() const {
    auto toggles = m_initialToggles;
    // A child that is also in m_initialToggles must not be added twice, or OnToggle would be
    // subscribed to it twice.
    if (m_collectTogglesInChildren)
        for (const auto& toggle : GetObject().GetAllInChildren<UIToggleBehaviour>(engine::Inactive::Included))
            if (!toggles.Contains(toggle)) toggles.Add(toggle);
    return toggles;
}

void UIToggleGroupBehaviour::UpdateSelected() {
    const auto selected = m_toggles[m_selectedIndex];
    // The loop uses a copy because SetToggled runs listeners, which might change m_toggles, for
    // example through OnDeInit.
    for (const auto& toggle : BXList(m_toggles))
        if (toggle != selected) toggle->SetToggled(false);
    selected->SetToggled(true);
}

void UIToggleGroupBehaviour::OnToggle(UIToggleBehaviour& toggle) {
    if (!toggle.Toggled()) return;
    const int32_t index = m_toggles.IndexOf(toggle);
    // If toggle 0 is selected and toggle 1 is pressed, 1 is stored first. UpdateSelected then
    // turns toggle 0 off, whose event ends at the check above, and finds toggle 1 already on.
    if (std::exchange(m_selectedIndex, index) == index) return;
    UpdateSelected();
    EventSelectedItemChange.SafeInvoke(index);
    EventSelectedToggleChange.SafeInvoke(toggle);
}

void UIToggleGroupBehaviour::SetSelectedIndex(int32_t index) {
    const auto next = m_toggles[index];
    // If index is the current one, its toggle has to go off first: SetToggled(true) on a toggle
    // that is on raises nothing, so OnToggle wouldn't run.
    if (m_selectedIndex >= 0 && m_selectedIndex < m_toggles.Count()) SelectedToggle().SetToggled(false);
    m_selectedIndex = -1; // so that OnToggle raises the events, even for the same index
    next->SetToggled(true);
}

}
