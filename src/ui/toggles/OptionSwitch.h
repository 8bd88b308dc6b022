#pragma once

#include "engine/ui/Toggle.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// Performs an action when the toggle of its object is turned on. Not used by any template yet.
class ToggleBehaviour final : public engine::Component {
public:
    bool Value() const noexcept { return m_value; }
    void SetValue(bool isOn);
    RECORD(ToggleBehaviour)

private:
    void OnEnabled() override;
    void OnDisabled() override;

    BXList<engine::Binding> m_onSeleted;
    bool m_value = false;
    Subscriptions m_subscriptions;
};

namespace ZR_Client::UI::Common {

/// Shows one of several names, and lets the player switch between them.
class UIOptionSwitchBehaviour final : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventSwitched;

    int32_t CurrentIndex() const noexcept { return _currentIndex; }
    /// Returns false if the index is invalid.
    bool SetSwitchIndex(int32_t index);
    void SwitchNext() { Step(1); }
    void SwitchPrevious() { Step(-1); }
    RECORD(UIOptionSwitchBehaviour)

private:
    void Step(int32_t direction);

    engine::Handle<ZRText> _label;
    BXList<std::string> _items; // localisation keys
    int32_t _currentIndex = 0;
};

}
