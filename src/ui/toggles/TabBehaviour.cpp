/*
 * Keeps the views of a tab in step with its toggle. Clicks on an unlocked tab's Control and calls
 * to Toggle act on the toggle, whose change event leads to OnToggled, which switches the views and
 * announces a tab that was turned on. ToggleHelper switches views in the same way, but has no lock
 * and raises no event.
 */
#include "ui/toggles/TabBehaviour.h"

#include "base/Describe.h"
#include "ui/panels/ShowEither.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine::UI {

DESCRIBE(TabBehaviour, Base<UIBehaviour>, _toggle, _tabView, _toggleOnView, _toggleOffView, _toggleLockedView,
         _toggleUnlockedView, _label, _labelActiveColor, _labelInactiveColor)

/// Called when an object's Control is clicked. Without a Control, the toggle handles clicks itself.
static void TurnOn(engine::Toggle& toggle) {
    // Sets the toggle instead of flipping it, so a second click leaves it on.
    if (toggle.IsInteractable()) toggle.SetChecked(true);
}

void TabBehaviour::OnInit() {
    // Called directly instead of through OnToggled, so the initial state raises no EventToggledOn.
    UpdateViews(_toggle->IsChecked());
    // Undoes a Lock from before OnInit.
    Lock(false);
    m_subscriptions.Add(_toggle->EventChanged, Method<&TabBehaviour::OnToggled>(this));
    if (const auto control = GetObject().Get<UILegacy::Control>())
        m_subscriptions.Add(control->EventClick, Method<&TabBehaviour::OnClick>(this));
}

void TabBehaviour::OnClick() { m_isLocked ? EventLockedClick.SafeInvoke(*this) : TurnOn(*_toggle); }

void TabBehaviour::UpdateViews(bool isOn) {
    ShowEither(isOn, _tabView, nullptr);
    ShowEither(isOn, _toggleOnView, _toggleOffView);
}

void TabBehaviour::Lock(bool isLocked) {
    m_isLocked = isLocked;
    _toggle->SetInteractable(!isLocked);
    if (_label.HasComponent()) _label.SetColor(isLocked ? _labelInactiveColor : _labelActiveColor);
    ShowEither(isLocked, _toggleLockedView, _toggleUnlockedView);
}

void TabBehaviour::Toggle(bool isOn) {
    // Raises EventToggledOn even if the tab is already on, without relying on the toggle to report
    // a change.
    if (isOn && _toggle->IsChecked())
        OnToggled(true);
    else
        _toggle->SetChecked(isOn);
}

void TabBehaviour::OnToggled(bool isOn) {
    UpdateViews(isOn);
    if (isOn) EventToggledOn.SafeInvoke(*this);
}

}

DESCRIBE(ToggleHelper, Base<engine::Component>, _toggleObject, _toggleOnView, _toggleOffView)

void ToggleHelper::OnEnabled() {
    m_subscriptions.Add(_toggle->EventChanged, Method<&ToggleHelper::Apply>(this));
    if (const auto control = GetObject().Get<BX::Core::Engine::UILegacy::Control>())
        m_subscriptions.Add(control->EventClick, [this] { BX::Core::Engine::UI::TurnOn(*_toggle); });
    // The event only reports later changes, so the present state has to be applied here.
    Apply(_toggle->IsChecked());
}

void ToggleHelper::Apply(bool isOn) {
    ShowEither(isOn, _toggleObject, nullptr);
    ShowEither(isOn, _toggleOnView, _toggleOffView);
}
