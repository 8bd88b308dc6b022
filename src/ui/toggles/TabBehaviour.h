#pragma once

#include "engine/ui/Toggle.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/TextAdapter.h"

namespace BX::Core::Engine::UI {

/// A tab on a canvas. Its toggle stores the state; this class shows the matching objects.
class TabBehaviour : public UIBehaviour {
public:
    ActionNative<TabBehaviour&> EventToggledOn;
    ActionNative<TabBehaviour&> EventLockedClick; ///< for example, to explain why the tab is locked

    void OnInit() override;
    void Lock(bool isLocked);
    /// Turning the tab on raises EventToggledOn even if it is on already.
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
    engine::Color _labelActiveColor, _labelInactiveColor; // the inactive colour is used while the tab is locked
    bool m_isLocked = false;
};

}

/// Shows one of two views, depending on the state of the toggle, and a third object only while it is on.
class ToggleHelper final : public engine::Component {
public:
    /// Shows the state "on", whatever state the toggle has.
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
