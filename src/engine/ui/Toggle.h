#pragma once

#include "engine/ui/Selectable.h"

namespace engine {

class ToggleGroup;

/// A switch that changes with each click.
class Toggle : public Selectable, public IPointerClick {
public:
    BXList<Binding> WhenChanged; // set by designers; code uses the event
    ActionNative<bool> EventChanged;
    Handle<Widget> Mark; // shown while it is on

    /// Only one toggle in a group can be on at a time.
    const Handle<ToggleGroup>& Group() const noexcept { return m_group; }
    void SetGroup(Handle<ToggleGroup> group);

    bool IsChecked() const noexcept { return m_isChecked; }
    /// In a group, the toggle that was on is switched off first, which raises its event.
    void SetChecked(bool isChecked);
    /// The toggle that was on doesn't raise an event either.
    void SetCheckedWithoutEvent(bool isChecked);

    void OnPointerClick(PointerEvent& event) override;
    RECORD(Toggle)

protected:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

private:
    void JoinGroup();
    void LeaveGroup();
    BXList<Handle<Toggle>> OtherCheckedToggles() const;
    void ApplyState(bool isChecked);

    Handle<ToggleGroup> m_group;
    bool m_isChecked = false;
};

class ToggleGroup : public Component {
public:
    bool CanAllBeOff = false;
    const BXList<Handle<Toggle>>& Toggles() const noexcept { return m_toggles; }
    RECORD(ToggleGroup)

private:
    friend class Toggle;
    BXList<Handle<Toggle>> m_toggles; // only the enabled ones
};

}
