#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"
#include "engine/scene/Handle.h"

#include <set>

class JoystickButton;

namespace ZR_Client::UI {

/// The gamepad buttons that are currently disabled in the whole game. Screens change this with rules.
class NavigationReference final : public engine::Asset {
public:
    class Rule;

    std::set<std::string> BlockedJoystickButtons;

    bool IsBlocked(const JoystickButton& button) const;
    /// A button is blocked while at least one rule blocks it. A rule that was applied twice must be reverted twice.
    void HandleJoystickBlock(const class JoystickButtonBlocked& rule, bool isApplied);
    void CancelAll();
    RECORD(NavigationReference)

private:
    BXList<engine::Handle<const JoystickButtonBlocked>> _joystickBlockRules; // in the order in which they were applied
};

/// A change that screens can apply, defined by designers.
class NavigationReference::Rule : public engine::Asset {
public:
    virtual void Modify(bool isApplied) = 0;
    RECORD(Rule)

protected:
    base::Ref<NavigationReference> _reference;
};

class JoystickButtonBlocked final : public NavigationReference::Rule {
public:
    const std::string& ButtonName() const noexcept { return _buttonName; }
    void Modify(bool isApplied) override { _reference->HandleJoystickBlock(*this, isApplied); }
    RECORD(JoystickButtonBlocked)

private:
    std::string _buttonName;
};

/// A rule that a screen holds as a field.
class NavigationRuleContainer {
public:
    void Apply(bool isApplied);
    /// Reverts the rule permanently.
    void Cancel();
    RECORD(NavigationRuleContainer)

private:
    base::Ref<NavigationReference::Rule> _rule;
    bool _applied = false;
    bool _cancelled = false;
};

}
