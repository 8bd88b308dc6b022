#pragma once

/// The damage of a hit, stage by stage.
struct IDamageCalculator {
    virtual ~IDamageCalculator() = default;
    virtual void PrintFormula(bool blocked) const {}
    virtual float WeaponDamage() const = 0;
    virtual float CharacterRPGDamage() const = 0;
    virtual float AbilityRPGDamage() const = 0;
    virtual float AbilityRPGDamageSpell() const = 0;
    virtual float AbilityRPGDamageSpellBattle() const = 0;
    virtual float WeaponRPGDamage() const = 0;
    virtual float WeaponRPGDamageSpell() const = 0;
    virtual float BattleGlyphDamage() const = 0;
    virtual float DrakarHeadDamage() const = 0;
    virtual float AbilityDamage() const = 0;
    virtual float TotalDamage() const = 0;
    virtual float TotalDamageSpell() const = 0;
    virtual float DefenceBattle() const = 0;
    virtual float DefenceDrakarHead() const = 0;
    virtual float DefenceAbility() const = 0;
    virtual float NonBlockedDamage() const = 0;
    virtual float BlockedDamage() const = 0;
};
