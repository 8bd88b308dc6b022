/*
 * Computes the damage of a hit in stages, where each stage scales the result of the one before by
 * fractions gathered from effects. The weapon's damage plus either the ability power or the
 * character's own damage forms the base. Spell glyphs scale that base, and the remaining attacker
 * effects and the target's extra damage each add a share of it. The target's spell glyph defence
 * is then taken off, followed by its other defences, the result multiplier and, for a blocked hit,
 * the unblocked fraction. The calculator stores no results, so every call walks the effects again
 * and sees their current state.
 */
#include "game/effects/formulas/DamageCalculator.h"

#include "game/balance/BalanceManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/characters/Character.h"
#include "game/effects/formulas/CalculateModifier.h"

using ZR_Core::Managers::BalanceManager;

using namespace effects;
using Category = CharacterEffectCategory;

namespace {

constexpr auto AnyAbility = OfCategory(Category::SuperAbility, Category::Ability);

template <class I, class Filter> float Sum(const Punchable& punchable, Filter filter, float (I::*fraction)() const) {
    return CalculateModifier<I>(punchable, filter, fraction);
}

/// Summable effects add to the value so far. Others only replace it if they are larger. The order only matters if
/// there are both kinds.
template <class I, class Filter>
float SumOrLargest(const Punchable& punchable, Filter filter, float (I::*fraction)() const) {
    // Starting at 0 means that no effects yield 0, which leaves the caller's value unchanged after
    // its + 1. A negative fraction that isn't summable is lifted to at least 0 here.
    float value = 0;
    ForEach<I>(punchable, filter, [&](const I& effect) {
        const float effectFraction = (effect.*fraction)();
        // With a summable 0.1 followed by a non-summable 0.3 the result is 0.3; in the reverse
        // order it is 0.4.
        value = effect.IsSummable() ? value + effectFraction : Mathf::Max(value, effectFraction);
    });
    return value;
}

}

using AbilityPower = ICharacterEffectAbilityPower;
using SuperAbilityPower = ICharacterEffectSuperAbilityPower;
using Damage = ICharacterEffectDamage;

float CharacterDamageCalculator::WeaponDamage() const { return m_weapon.GetDamage(); }
float CharacterDamageCalculator::CharacterRPGDamage() const { return m_attacker.RPGDamage; }

float CharacterDamageCalculator::AbilityRPGDamageSuperAbility() const {
    return Sum(m_attacker, OfCategory(Category::SuperAbility), &ICharacterEffectDamagePower::DamagePower);
}
float CharacterDamageCalculator::AbilityRPGDamageAbility() const {
    return Sum(m_attacker, OfCategory(Category::Ability), &ICharacterEffectDamagePower::DamagePower);
}
float CharacterDamageCalculator::SpellSuperAbilityMod() const {
    return SumOrLargest(m_attacker, OfCategory(Category::SpellGlyph), &SuperAbilityPower::PowerFraction);
}
float CharacterDamageCalculator::SpellAbilityMod() const {
    return SumOrLargest(m_attacker, OfCategory(Category::SpellGlyph), &AbilityPower::PowerFraction);
}
float CharacterDamageCalculator::BattleSuperAbilityMod() const {
    return Sum(m_attacker,
               OfCategory(Category::BattleGlyph, Category::DrakkarHead, Category::SuperAbility, Category::Ability),
               &SuperAbilityPower::PowerFraction);
}
/// Unlike BattleSuperAbilityMod, without the bonuses of abilities.
float CharacterDamageCalculator::SpellBattleAbilityMod() const {
    return Sum(m_attacker, OfCategory(Category::BattleGlyph, Category::DrakkarHead), &AbilityPower::PowerFraction);
}

// Spell glyphs multiply the raw power here, and battle bonuses multiply that result later, so the
// two compound: 40 with 0.25 gives 50, and a further 0.1 gives 55 rather than 54.
float CharacterDamageCalculator::AbilityRPGDamageSpellSuperAbility() const {
    return AbilityRPGDamageSuperAbility() * (SpellSuperAbilityMod() + 1);
}
float CharacterDamageCalculator::AbilityRPGDamageSpellAbility() const {
    return AbilityRPGDamageAbility() * (SpellAbilityMod() + 1);
}
float CharacterDamageCalculator::AbilityRPGDamageSpell() const {
    return AbilityRPGDamageSpellSuperAbility() + AbilityRPGDamageSpellAbility();
}
float CharacterDamageCalculator::AbilityRPGDamageSpellBattleSuperAbility() const {
    return AbilityRPGDamageSpellSuperAbility() * (BattleSuperAbilityMod() + 1);
}
float CharacterDamageCalculator::AbilityRPGDamageSpellBattleAbility() const {
    return AbilityRPGDamageSpellAbility() * (SpellBattleAbilityMod() + 1);
}
float CharacterDamageCalculator::AbilityRPGDamageSpellBattle() const {
    return AbilityRPGDamageSpellBattleSuperAbility() + AbilityRPGDamageSpellBattleAbility();
}

float CharacterDamageCalculator::WeaponRPGDamage() const {
    // Leaves out the character's damage and ability power, but WeaponRPGDamageSpell and the later
    // stages still scale the returned value.
    if (UseBaseDamageAsAbility) return WeaponDamage();
    // Ability power replaces the character's own damage instead of adding to it. With a weapon of
    // 20 and a character damage of 15, the result is 35 without ability power, and 75 if the
    // abilities yield 55 after their bonuses. The test uses the raw power, before any glyph.
    return WeaponDamage() + (AbilityRPGDamage() != 0 ? AbilityRPGDamageSpellBattle() : CharacterRPGDamage());
}

float CharacterDamageCalculator::WeaponRPGDamageSpellMod() const {
    return SumOrLargest(m_attacker, OfCategory(Category::SpellGlyph), &Damage::DamageFraction);
}
// ThorHammer effects are counted together with battle glyphs, so they also show up in
// BattleGlyphDamage.
float CharacterDamageCalculator::BattleGlyphDamageMod() const {
    return Sum(m_attacker, OfCategory(Category::BattleGlyph, Category::ThorHammer), &Damage::DamageFraction);
}
float CharacterDamageCalculator::DrakarHeadDamageMod() const {
    return Sum(m_attacker, OfCategory(Category::DrakkarHead), &Damage::DamageFraction);
}
float CharacterDamageCalculator::AbilityDamageMod() const {
    return Sum(m_attacker, AnyAbility, &Damage::DamageFraction);
}

// These effects sit on the target but are asked about the attacker, so their fraction can depend
// on who strikes. Without a target there is no extra damage.
float CharacterDamageCalculator::TargetDamageMod() const {
    return m_target ? CalculateModifier<ICharacterEffectExtraDamage>(
                          *m_target, OfAnyCategory,
                          [&](const auto& effect) { return effect.ExtraDamageFraction(m_attacker); })
                    : 0;
}

float CharacterDamageCalculator::TotalDamage() const {
    const float base = WeaponRPGDamageSpell();
    // All fractions refer to the same base and don't compound: 100 with 0.1, 0.2 and 0.05 gives
    // 135. Float addition isn't associative, so regrouping the terms can change the last digits.
    return TargetDamageMod() * base +
           (AbilityDamageMod() * base + (DrakarHeadDamageMod() * base + (BattleGlyphDamageMod() * base + base)));
}

namespace {

// Without a target the defence is 0, so the damage passes in full.
template <class Filter> float DefenceOf(const base::Ptr<const Punchable>& target, Filter filter) {
    return target ? Sum(*target, filter, &ICharacterEffectDefence::DefenceFraction) : 0;
}

}

float CharacterDamageCalculator::DefenceSpellMod() const {
    return DefenceOf(m_target, OfCategory(Category::SpellGlyph));
}
float CharacterDamageCalculator::DefenceBattleMod() const {
    return DefenceOf(m_target, OfCategory(Category::BattleGlyph));
}
float CharacterDamageCalculator::DefenceDrakarHeadMod() const {
    return DefenceOf(m_target, OfCategory(Category::DrakkarHead));
}
float CharacterDamageCalculator::DefenceAbilityMod() const { return DefenceOf(m_target, AnyAbility); }

float CharacterDamageCalculator::GetResultDamageMultiplier() const {
    float product = 1;
    // The product starts at 1, so an attacker without such effects keeps the damage as it is. The
    // effects are asked even when there is no target, so they have to accept a null pointer.
    ForEach<ICharacterEffectResultDamageMultiplier>(
        m_attacker, OfAnyCategory, [&](const auto& effect) { product *= effect.GetResultMultiplier(m_target.Get()); });
    return product;
}

float CharacterDamageCalculator::NonBlockedDamage() const {
    const float total = TotalDamageSpell();
    // Each defence is a share of the same total, after spell glyph defence: 100 with 0.2, 0.1 and
    // 0.3 leaves 40.
    const float remaining =
        total - DefenceBattleMod() * total - DefenceDrakarHeadMod() * total - DefenceAbilityMod() * total;
    // Defences that add up to more than 1 would turn the damage negative, so it stops at 0.
    return Mathf::Max(GetResultDamageMultiplier() * remaining, 0.0f);
}

float CharacterDamageCalculator::BlockedDamage() const {
    float unblockedFraction = static_cast<float>(Rules().BlockDamagePercentage) / 100;
    ForEach<ICharacterEffectIgnoreBlock>(m_attacker, OfAnyCategory, [&](const auto& effect) {
        // The strongest effect counts, and it can only raise the fraction that gets through.
        unblockedFraction = Mathf::Max(unblockedFraction, effect.IgnoreBlockFraction());
    });
    if (m_target)
        ForEach<ICharacterEffectBlockPower>(*m_target, OfAnyCategory, [&](const auto& effect) {
            // Runs after the attacker's effects, so the target's limit wins: a rule value of 0.3
            // raised to 0.8 by the attacker ends at 0.5 if the block power is 0.5. In the opposite
            // order it would end at 0.8.
            unblockedFraction = Mathf::Min(unblockedFraction, effect.GetBlockPowerFraction(m_weapon));
        });
    // NonBlockedDamage already includes the multiplier. This makes no difference, because the multiplier is 0 or 1.
    return unblockedFraction * NonBlockedDamage() * GetResultDamageMultiplier();
}

DefaultDamageCalculator::DefaultDamageCalculator(CharacterType characterType)
    : CharacterBalanceDesc(BalanceManager::Instance().GetCharacterBalance(ToCharacterViewType(characterType))) {}
