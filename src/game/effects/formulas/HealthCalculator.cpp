/*
 * Computes a character's health by adding up equipment and own health, then scaling the sum by the
 * strongest spell glyph. Battle glyphs, figureheads and abilities each add a share of that scaled
 * value, and TotalHealth combines them. The values are read from the character on each call.
 * DefaultHealthCalculator instead looks up the balance record of a character type once, at
 * construction.
 */
#include "game/effects/formulas/HealthCalculator.h"

#include "game/balance/BalanceManager.h"
#include "game/characters/Character.h"
#include "game/effects/formulas/CalculateModifier.h"

using namespace effects;

// Adds up all effects of the category, unlike HealthSpellGlyphMod, which picks one.
static float SumOf(const Character& character, CharacterEffectCategory category) {
    return CalculateModifier<ICharacterEffectHealth>(character, OfCategory(category),
                                                     &ICharacterEffectHealth::HealthFraction);
}

float CharacterHealthCalculator::ChestHealth() const { return m_character.ChestHealth; }
float CharacterHealthCalculator::HelmetHealth() const { return m_character.HelmetHealth; }
float CharacterHealthCalculator::ShieldHealth() const { return m_character.ShieldHealth; }
float CharacterHealthCalculator::CharacterRPGHealth() const { return m_character.BaseHealth + m_character.RPGHealth; }

float CharacterHealthCalculator::BaseHealth() const {
    return ChestHealth() + HelmetHealth() + ShieldHealth() + CharacterRPGHealth();
}

float CharacterHealthCalculator::HealthSpellGlyphMod() const {
    // Fractions of 0.1 and 0.25 give 0.25, not 0.35. Without glyphs it stays 0, and
    // HealthSpellGlyph equals the base health.
    float largest = 0; // of several glyphs, only the strongest one counts
    ForEach<ICharacterEffectHealth>(
        m_character, OfCategory(CharacterEffectCategory::SpellGlyph),
        [&](const auto& effect) { largest = Mathf::Max(largest, effect.HealthFraction()); });
    return largest;
}

/// Includes the base health, but not the health from battle glyphs, figureheads and abilities.
float CharacterHealthCalculator::HealthSpellGlyph() const { return BaseHealth() * (HealthSpellGlyphMod() + 1); }

float CharacterHealthCalculator::BattleGlyphHealthMod() const {
    return SumOf(m_character, CharacterEffectCategory::BattleGlyph);
}
float CharacterHealthCalculator::BattleGlyphHealth() const { return BattleGlyphHealthMod() * HealthSpellGlyph(); }

float CharacterHealthCalculator::DrakarHeadHealthMod() const {
    return SumOf(m_character, CharacterEffectCategory::DrakkarHead);
}
float CharacterHealthCalculator::DrakarHeadHealth() const { return DrakarHeadHealthMod() * HealthSpellGlyph(); }

float CharacterHealthCalculator::AbilityHealthMod() const {
    // Takes the Ability category alone, whereas the ability modifiers for damage and defence also
    // include SuperAbility.
    return SumOf(m_character, CharacterEffectCategory::Ability);
}
float CharacterHealthCalculator::AbilityHealth() const { return AbilityHealthMod() * HealthSpellGlyph(); }

float CharacterHealthCalculator::TotalHealth() const {
    // Every share refers to this value, so the bonuses don't compound: a base of 200 with a glyph
    // of 0.25 gives 250, and further fractions of 0.1 and 0.2 add 25 and 50 for a total of 325.
    const float healthWithGlyphs = HealthSpellGlyph();
    // Don't change the order: rounding would make the sum slightly different.
    return AbilityHealthMod() * healthWithGlyphs +
           (DrakarHeadHealthMod() * healthWithGlyphs + (BattleGlyphHealthMod() * healthWithGlyphs + healthWithGlyphs));
}

DefaultHealthCalculator::DefaultHealthCalculator(CharacterType characterType)
    : CharacterBalanceDesc(
          ZR_Core::Managers::BalanceManager::Instance().GetCharacterBalance(ToCharacterViewType(characterType))) {}
