#pragma once

#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// A switch: each press of its control turns it on or off.
class UIToggleBehaviour : public UIBehaviourBase {
public:
    ActionNative<UIToggleBehaviour&> EventToggle; ///< raised after the change

    void OnInit() override;

    bool Toggled() const noexcept { return m_toggled; }
    void SetToggled(bool isOn);
    /// Handles a press. In a group, pressing the toggle that is on has no effect.
    virtual void ButtonToggle();
    /// A locked toggle can't be pressed.
    virtual void Lock(bool isLocked);

    /// True if the toggle belongs to a group.
    bool ToggleGroup() const noexcept { return m_toggleGroup; }
    void SetToggleGroup(bool isInGroup) { m_toggleGroup = isInGroup; }
    RECORD(UIToggleBehaviour)

protected:
    /// Shows the current state.
    virtual void SetState();

private:
    engine::Handle<engine::SceneObject> m_offState, m_onState;
    bool m_activateOnClick = false; // whether it changes at the end of a press instead of the start
    bool m_toggled = true;
    bool m_toggleGroup = false;
};

/// A group of toggles, only one of which is on.
class UIToggleGroupBehaviour : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventSelectedItemChange;
    ActionNative<UIToggleBehaviour&> EventSelectedToggleChange;

    void OnInit() override;
    void OnDeInit() override;

    const BXList<engine::Handle<UIToggleBehaviour>>& Toggles() const noexcept { return m_toggles; }
    int32_t SelectedIndex() const noexcept { return m_selectedIndex; }
    /// Raises the events even if the toggle is on already.
    void SetSelectedIndex(int32_t index);
    UIToggleBehaviour& SelectedToggle() const { return *m_toggles[m_selectedIndex]; }
    RECORD(UIToggleGroupBehaviour)

protected:
    /// Returns the members in their order: those set by designers come first.
    virtual BXList<engine::Handle<UIToggleBehaviour>> GetToggles() const;

private:
    void OnToggle(UIToggleBehaviour& toggle);
    void UpdateSelected();

    int32_t m_selectedIndex = 0; // -1 during a change
    bool m_collectTogglesInChildren = true;
    BXList<engine::Handle<UIToggleBehaviour>> m_initialToggles;
    BXList<engine::Handle<UIToggleBehaviour>> m_toggles;
};

}

using BX::Core::Engine::UILegacy::UIToggleBehaviour;
using BX::Core::Engine::UILegacy::UIToggleGroupBehaviour;
