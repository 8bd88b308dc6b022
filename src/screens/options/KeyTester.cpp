/*
 * Each tick shows or hides one object, depending on whether at least one input from three
 * configured lists is in use.
 */
#include "screens/options/KeyTester.h"

#include "base/Describe.h"
#include "engine/input/Input.h"

DESCRIBE(KeyTester, Base<UIBehaviourBase>, m_axes, m_keys, m_mouseButtons, m_pressed)

void KeyTester::Tick() {
    const engine::Input& input = engine::Input::Current();
    // An axis counts at the slightest deflection, in either direction.
    m_pressed->SetActive(
        std::ranges::any_of(m_axes, [&](const auto& axis) { return input.RawAxis(axis) != 0; }) ||
        std::ranges::any_of(m_keys, [&](auto key) { return input.Keys().IsHeld(key); }) ||
        std::ranges::any_of(m_mouseButtons, [&](auto button) { return input.Mouse().IsHeld(button); }));
}
