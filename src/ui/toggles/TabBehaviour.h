#pragma once

#include "engine/ui/Toggle.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/TextAdapter.h"

namespace BX::Core::Engine::UI {

/// A tab on a canvas. Its toggle does the switching; it shows what belongs to that.
class TabBehaviour : public UIBehaviour {
public:
    ActionNative<TabBehaviour&> EventToggledOn;
    ActionNative<TabBehaviour&> EventLockedClick; ///< somebody wants to know why he can't

    void OnInit() override;
    void Lock(bool isLocked);
    /// Also for the one that is on, which then says so again.
    void Toggle(bool isOn);
    RECORD(TabBehaviour)

private:
    void OnClick();
    void OnToggled(bool isOn);
    void UpdateViews(bool isOn);

    engine::Handle<engine::Toggle> _toggle;
    engine::Handle<engine::SceneObject> _tabView, _toggleOnView, _toggleOffView;
    engine::Handle<engine::SceneObject> _toggleLockedView, _toggleUnlockedView;
    TextAdapter _label;
    engine::Color _labelActiveColor, _labelInactiveColor; // the second while it is locked
    bool m_isLocked = false;
};

}

/// Shows whether the toggle of its object is on.
class ToggleHelper final : public engine::Component {
public:
    /// Shows it as on, whatever the toggle says.
    void ForceToggleOn() { Apply(true); }
    RECORD(ToggleHelper)

private:
    void OnCreated() override { _toggle = GetObject().Get<engine::Toggle>(); }
    void OnEnabled() override;
    void OnDisabled() override { m_subscriptions.Clear(); }
    void Apply(bool isOn);

    engine::Handle<engine::SceneObject> _toggleObject, _toggleOnView, _toggleOffView;
    engine::Handle<engine::Toggle> _toggle;
    Subscriptions m_subscriptions;
};
