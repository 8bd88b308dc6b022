/*
 * Runs bindings when a toggle turns on, and steps a label through a list of translated names.
 * ToggleBehaviour takes both the initial state and later changes through SetValue, while the
 * option switch changes its index only in SetSwitchIndex.
 */
#include "ui/toggles/OptionSwitch.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"

DESCRIBE(ToggleBehaviour, Base<engine::Component>, m_onSeleted)

void ToggleBehaviour::OnEnabled() {
    const auto toggle = GetObject().Get<engine::Toggle>();
    SetValue(toggle->IsChecked());
    m_subscriptions.Add(toggle->EventChanged, Method<&ToggleBehaviour::SetValue>(this));
}

void ToggleBehaviour::OnDisabled() {
    m_subscriptions.Clear();
    // Lets the next OnEnabled run the bindings again if the toggle is still on.
    m_value = false;
}

void ToggleBehaviour::SetValue(bool isOn) {
    if (std::exchange(m_value, isOn) == isOn || !isOn) return;
    for (const engine::Binding& binding : BXList(m_onSeleted)) binding.Call({});
}

namespace ZR_Client::UI::Common {

DESCRIBE(UIOptionSwitchBehaviour, Base<UIBehaviourBase>, _label, _items, _currentIndex, OPERATION(SwitchNext),
         OPERATION(SwitchPrevious))

bool UIOptionSwitchBehaviour::SetSwitchIndex(int32_t index) {
    if (index < 0 || index >= _items.Count()) return false;
    _currentIndex = index;
    _label->SetText(BX::Core::Engine::StringExt::Translate(_items[index]));
    EventSwitched.SafeInvoke(index);
    return true;
}

void UIOptionSwitchBehaviour::Step(int32_t direction) {
    const int32_t count = _items.Count();
    // Adding the count avoids a negative remainder: with 3 items, stepping back from 0 gives (0 -
    // 1 + 3) % 3 = 2.
    if (count > 0) SetSwitchIndex((_currentIndex + direction + count) % count);
}

}
