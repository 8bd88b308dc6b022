/*
 * Provides the damage of a hit in battle and the starting damage of a character type through one
 * interface, IDamageCalculator. In the battle calculator, the small functions build on each other
 * up to NonBlockedDamage and BlockedDamage, which are the final results. Functions with Mod return
 * fractions, while their counterparts without it return amounts of damage. Both calculators are
 * bound to their subject at construction, and their values can be asked for in any order.
 */
#pragma once

#include "game/battle/Forward.h"
#include "game/battle/combat/IDamageCalculator.h"
#include "game/data/balance/Characters.h"

/// The damage of a character's hit, including the current effects on the character and on the target.
///
/// Functions with Mod in their names add up what the effects contribute, as a fraction: 0.1 means 10 %. Some of the
/// attacker's spell glyphs aren't summable: only the larger of their fraction and the sum so far counts.
class CharacterDamageCalculator : public IDamageCalculator {
public:
    // The attacker and the weapon are kept as references and must outlive the calculator. The
    // target may be null; its defences and extra damage then count as 0.
    CharacterDamageCalculator(const Character& attacker, const Weapon& attackerWeapon,
                              base::Ptr<const Punchable> target)
        : m_attacker(attacker), m_weapon(attackerWeapon), m_target(target) {}

    static inline bool DebugPrintFormula = false; ///< for developer tools

    // Read on each call, so it has to be set before asking for values. Glyphs, figureheads, active
    // abilities and the target's effects still scale the weapon's damage.
    bool UseBaseDamageAsAbility = false; ///< true for thrown weapons: only their own damage counts

    float WeaponDamage() const override;
    float CharacterRPGDamage() const override;
    // The raw power before any glyph; WeaponRPGDamage checks whether it is 0 to choose between
    // ability and character damage.
    float AbilityRPGDamage() const override { return AbilityRPGDamageSuperAbility() + AbilityRPGDamageAbility(); }
    float AbilityRPGDamageSuperAbility() const;
    float AbilityRPGDamageAbility() const;
    float SpellSuperAbilityMod() const;
    float SpellAbilityMod() const;
    float BattleSuperAbilityMod() const;
    float SpellBattleAbilityMod() const;
    float AbilityRPGDamageSpellSuperAbility() const;
    float AbilityRPGDamageSpellAbility() const;
    // The two abilities are scaled separately, because glyphs can favour one of them: 30 with 0.1
    // and 20 with 0.5 give 33 + 30 = 63.
    float AbilityRPGDamageSpell() const override;
    float AbilityRPGDamageSpellBattleSuperAbility() const;
    float AbilityRPGDamageSpellBattleAbility() const;
    float AbilityRPGDamageSpellBattle() const override;
    float WeaponRPGDamage() const override;
    float WeaponRPGDamageSpellMod() const;
    // The base for the shares below: 80 with a fraction of 0.25 gives 100.
    float WeaponRPGDamageSpell() const override { return WeaponRPGDamage() * (WeaponRPGDamageSpellMod() + 1); }
    float BattleGlyphDamageMod() const;
    // Just the share that TotalDamage adds on top of the base, not a new total.
    float BattleGlyphDamage() const override { return BattleGlyphDamageMod() * WeaponRPGDamageSpell(); }
    float DrakarHeadDamageMod() const;
    float DrakarHeadDamage() const override { return DrakarHeadDamageMod() * WeaponRPGDamageSpell(); }
    float AbilityDamageMod() const;
    float AbilityDamage() const override { return AbilityDamageMod() * WeaponRPGDamageSpell(); }
    float TargetDamageMod() const;
    float TargetDamage() const { return TargetDamageMod() * WeaponRPGDamageSpell(); }
    float TotalDamage() const override;
    float DefenceSpellMod() const;
    float DefenceBattleMod() const;
    float DefenceDrakarHeadMod() const;
    float DefenceAbilityMod() const;
    // Spell glyph defence comes off before the other defences, which then work on the reduced
    // value: 120 with 0.25 leaves 90.
    float TotalDamageSpell() const override { return TotalDamage() * (1 - DefenceSpellMod()); }
    // The amount taken away, as a positive number for a positive fraction.
    float DefenceBattle() const override { return DefenceBattleMod() * TotalDamageSpell(); }
    float DefenceDrakarHead() const override { return DefenceDrakarHeadMod() * TotalDamageSpell(); }
    float DefenceAbility() const override { return DefenceAbilityMod() * TotalDamageSpell(); }
    float GetResultDamageMultiplier() const;
    float NonBlockedDamage() const override;
    float BlockedDamage() const override;

private:
    const Character& m_attacker;
    const Weapon& m_weapon;
    const base::Ptr<const Punchable> m_target;
};

/// The initial damage of a character type.
class DefaultDamageCalculator : public IDamageCalculator {
public:
    explicit DefaultDamageCalculator(CharacterType characterType);

    float WeaponDamage() const override { return 0; }
    float CharacterRPGDamage() const override { return TotalDamage(); }
    float AbilityRPGDamage() const override { return 0; }
    float AbilityRPGDamageSpell() const override { return 0; }
    float AbilityRPGDamageSpellBattle() const override { return 0; }
    float WeaponRPGDamage() const override { return 0; }
    float WeaponRPGDamageSpell() const override { return 0; }
    float BattleGlyphDamage() const override { return 0; }
    float DrakarHeadDamage() const override { return 0; }
    float AbilityDamage() const override { return 0; }
    // Besides CharacterRPGDamage, which forwards here, the other values are 0, so callers must not
    // expect the initial damage from TotalDamageSpell or NonBlockedDamage.
    float TotalDamage() const override { return static_cast<float>(CharacterBalanceDesc->BaseDamage); }
    float TotalDamageSpell() const override { return 0; }
    float DefenceBattle() const override { return 0; }
    float DefenceDrakarHead() const override { return 0; }
    float DefenceAbility() const override { return 0; }
    float NonBlockedDamage() const override { return 0; }
    float BlockedDamage() const override { return 0; }

    const base::Ref<const ZR_Core::CharacterBalanceDesc> CharacterBalanceDesc;
};
