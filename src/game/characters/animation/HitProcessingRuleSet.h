#pragma once

#include "game/battle/combat/PunchInfo.h"

/// Applies blocks, immunities and animation rules to a hit.
class HitProcessingRuleSet : public base::Object {
public:
    /// True if a shocked character can block during a part of the shock.
    virtual bool ShockBlockTimeEnabled() const = 0;
    /// True if effects can let plain attacks count as abilities.
    virtual bool AllowAbilityHitModifiers() const = 0;
    virtual void HandleBlocking(CharacterHuman& attacker, CharacterHuman& target, PunchInfo& punchInfo) = 0;
    /// Also decides whether the target reacts to the hit, and whether the hit shocks it.
    virtual void HandleImmunity(CharacterHuman& target, PunchInfo& punchInfo) = 0;
    virtual void HandleAttackPowers(Weapon& weapon, CharacterHuman& target, PunchInfo& punchInfo) = 0;
    virtual void HandleHitAnimation(CharacterHuman& target, CharacterTask& hitTask, PunchInfo& punchInfo) = 0;
    /// Sets `penalty` to whether the attacker is shocked by a hit, and so can't strike.
    virtual void DetermineAttackPenalty(CharacterHuman& attacker, bool& penalty) = 0;
};

class HitProcessingRuleSetStandard : public HitProcessingRuleSet {
public:
    bool ShockBlockTimeEnabled() const override { return false; }
    bool AllowAbilityHitModifiers() const override { return true; }
    void HandleBlocking(CharacterHuman& attacker, CharacterHuman& target, PunchInfo& punchInfo) override;
    void HandleImmunity(CharacterHuman& target, PunchInfo& punchInfo) override;
    void HandleAttackPowers(Weapon& weapon, CharacterHuman& target, PunchInfo& punchInfo) override;
    void HandleHitAnimation(CharacterHuman& target, CharacterTask& hitTask, PunchInfo& punchInfo) override;
    void DetermineAttackPenalty(CharacterHuman& attacker, bool& penalty) override;
};
