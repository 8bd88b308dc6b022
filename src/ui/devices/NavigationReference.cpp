/*
 * Keeps the set of blocked button names in step with the list of applied rules.
 * NavigationRuleContainer::Apply reaches HandleJoystickBlock through the rule's Modify, and passes
 * on only real changes of its own state.
 */
#include "ui/devices/NavigationReference.h"

#include "base/Describe.h"
#include "ui/devices/JoystickInputController.h"

namespace ZR_Client::UI {

DESCRIBE(NavigationReference, Base<engine::Asset>)
DESCRIBE(NavigationReference::Rule, Base<engine::Asset>, _reference)
DESCRIBE(JoystickButtonBlocked, Base<Rule>, _buttonName)
DESCRIBE(NavigationRuleContainer, _rule)

bool NavigationReference::IsBlocked(const JoystickButton& button) const {
    return BlockedJoystickButtons.contains(button.Name());
}

void NavigationReference::HandleJoystickBlock(const JoystickButtonBlocked& rule, bool isApplied) {
    const engine::Handle handle(rule);
    if (isApplied) {
        _joystickBlockRules.Add(handle);
        BlockedJoystickButtons.insert(rule.ButtonName());
        return;
    }
    _joystickBlockRules.Remove(handle);
    // If two rules block ButtonA, reverting one finds the other here, and the button stays
    // blocked.
    if (!_joystickBlockRules.Exists(
            [&](const auto& other) { return other && other->ButtonName() == rule.ButtonName(); }))
        BlockedJoystickButtons.erase(rule.ButtonName());
}

void NavigationReference::CancelAll() {
    _joystickBlockRules.Clear();
    BlockedJoystickButtons.clear();
}

void NavigationRuleContainer::Apply(bool isApplied) {
    if (_cancelled || std::exchange(_applied, isApplied) == isApplied) return;
    _rule->Modify(isApplied);
}

void NavigationRuleContainer::Cancel() {
    // Must precede the flag, because Apply does nothing once _cancelled is set.
    Apply(false);
    _cancelled = true;
}

}
