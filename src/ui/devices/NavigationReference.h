#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"
#include "engine/scene/Handle.h"

#include <set>

class JoystickButton;

namespace ZR_Client::UI {

/// Which gamepad buttons do nothing now, in the whole game. Screens change that by rules.
class NavigationReference final : public engine::Asset {
public:
    class Rule;

    std::set<std::string> BlockedJoystickButtons;

    bool IsBlocked(const JoystickButton& button) const;
    /// A button is blocked as long as any rule blocks it, as often as that was applied.
    void HandleJoystickBlock(const class JoystickButtonBlocked& rule, bool isApplied);
    void CancelAll();
    RECORD(NavigationReference)

private:
    BXList<engine::Handle<const JoystickButtonBlocked>> _joystickBlockRules; // in the order of their application
};

/// Something that screens can change, as designers decided.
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

/// The rule of a screen, a field of its.
class NavigationRuleContainer {
public:
    void Apply(bool isApplied);
    /// Ends it for good.
    void Cancel();
    RECORD(NavigationRuleContainer)

private:
    base::Ref<NavigationReference::Rule> _rule;
    bool _applied = false;
    bool _cancelled = false;
};

}
