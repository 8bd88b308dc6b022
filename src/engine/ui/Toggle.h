#pragma once

#include "engine/ui/Selectable.h"

namespace engine {

class ToggleGroup;

/// Is on or off, and changes with each click.
class Toggle : public Selectable, public IPointerClick {
public:
    BXList<Binding> WhenChanged;
    ActionNative<bool> EventChanged;
    Handle<Widget> Mark; // shown while it is on

    /// A group has one toggle on at a time.
    const Handle<ToggleGroup>& Group() const noexcept { return m_group; }
    void SetGroup(Handle<ToggleGroup> group);

    bool IsChecked() const noexcept { return m_isChecked; }
    /// In a group, the toggle that was on goes off first, with its event.
    void SetChecked(bool isChecked);
    /// The one that was on goes off without an event too.
    void SetCheckedWithoutEvent(bool isChecked);

    void OnPointerClick(PointerEvent& event) override;
    RECORD(Toggle)

protected:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

private:
    void Join();
    void Leave();
    BXList<Handle<Toggle>> OthersOn() const;
    void Show(bool isChecked);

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
    BXList<Handle<Toggle>> m_toggles; // that are switched on
};

}
