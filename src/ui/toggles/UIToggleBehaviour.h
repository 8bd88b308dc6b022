#pragma once

#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// A switch: each press of its control turns it on or off.
class UIToggleBehaviour : public UIBehaviourBase {
public:
    ActionNative<UIToggleBehaviour&> EventToggle; ///< after it has changed

    void OnInit() override;

    bool Toggled() const noexcept { return m_toggled; }
    void SetToggled(bool isOn);
    /// A press. In a group it doesn't turn off the toggle that is on.
    virtual void ButtonToggle();
    /// A locked one can't be pressed.
    virtual void Lock(bool isLocked);

    bool ToggleGroup() const noexcept { return m_toggleGroup; }
    void SetToggleGroup(bool isInGroup) { m_toggleGroup = isInGroup; }
    RECORD(UIToggleBehaviour)

protected:
    /// Shows whether it is on.
    virtual void SetState();

private:
    engine::Handle<engine::SceneObject> m_offState, m_onState;
    bool m_activateOnClick = false; // and not with the press already
    bool m_toggled = true;
    bool m_toggleGroup = false;
};

/// A group of toggles, of which one is on.
class UIToggleGroupBehaviour : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventSelectedItemChange;
    ActionNative<UIToggleBehaviour&> EventSelectedToggleChange;

    void OnInit() override;
    void OnDeInit() override;

    const BXList<engine::Handle<UIToggleBehaviour>>& Toggles() const noexcept { return m_toggles; }
    int32_t SelectedIndex() const noexcept { return m_selectedIndex; }
    /// Raises the events also for the one that is on.
    void SetSelectedIndex(int32_t index);
    UIToggleBehaviour& SelectedToggle() const { return *m_toggles[m_selectedIndex]; }
    RECORD(UIToggleGroupBehaviour)

protected:
    /// The members, in their order: what designers have listed comes first.
    virtual BXList<engine::Handle<UIToggleBehaviour>> GetToggles() const;

private:
    void OnToggle(UIToggleBehaviour& toggle);
    void UpdateSelected();

    int32_t m_selectedIndex = 0; // -1 while it changes
    bool m_collectTogglesInChildren = true;
    BXList<engine::Handle<UIToggleBehaviour>> m_initialToggles;
    BXList<engine::Handle<UIToggleBehaviour>> m_toggles;
};

}

using BX::Core::Engine::UILegacy::UIToggleBehaviour;
using BX::Core::Engine::UILegacy::UIToggleGroupBehaviour;
