#pragma once

/// The damage of a hit, stage by stage. RPG is the power of the hero or their abilities. Names with Spell include the
/// effect of glyphs in equipment, and those with SpellBattle also that of battle glyphs, figureheads and abilities.
struct IDamageCalculator {
    virtual ~IDamageCalculator() = default;
    virtual void PrintFormula(bool blocked) const {}
    virtual float WeaponDamage() const = 0;
    virtual float CharacterRPGDamage() const = 0;
    virtual float AbilityRPGDamage() const = 0;
    virtual float AbilityRPGDamageSpell() const = 0;
    virtual float AbilityRPGDamageSpellBattle() const = 0;
    virtual float WeaponRPGDamage() const = 0; ///< WeaponDamage plus the power of the hero or of active abilities
    virtual float WeaponRPGDamageSpell() const = 0;
    // The damage that the attacker's battle glyphs, figurehead and abilities each add to WeaponRPGDamageSpell.
    virtual float BattleGlyphDamage() const = 0;
    virtual float DrakarHeadDamage() const = 0;
    virtual float AbilityDamage() const = 0;
    virtual float TotalDamage() const = 0;      ///< before the target's defence
    virtual float TotalDamageSpell() const = 0; ///< after the defence of the target's glyphs in equipment
    // The damage that the target's battle glyphs, figurehead and abilities each prevent.
    virtual float DefenceBattle() const = 0;
    virtual float DefenceDrakarHead() const = 0;
    virtual float DefenceAbility() const = 0;
    // The final damage, without and with a block.
    virtual float NonBlockedDamage() const = 0;
    virtual float BlockedDamage() const = 0;
};
