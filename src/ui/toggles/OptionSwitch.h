#pragma once

#include "engine/ui/Toggle.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// Does something when the toggle of its object is switched on. No template has one yet.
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

/// Shows one of several names, and steps through them.
class UIOptionSwitchBehaviour final : public UIBehaviourBase {
public:
    ActionNative<int32_t> EventSwitched;

    int32_t CurrentIndex() const noexcept { return _currentIndex; }
    /// False when there is no such name.
    bool SetSwitchIndex(int32_t index);
    void SwitchNext() { Step(1); }
    void SwitchPrevious() { Step(-1); }
    RECORD(UIOptionSwitchBehaviour)

private:
    void Step(int32_t way);

    engine::Handle<ZRText> _label;
    BXList<std::string> _items; // ids of texts
    int32_t _currentIndex = 0;
};

}
