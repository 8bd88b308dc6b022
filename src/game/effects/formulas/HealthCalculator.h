/*
 * Answers the same health questions in two ways, behind one interface. One calculator refers to a
 * live character and works out its figures at the moment of the call, so a caller sees the effects
 * of that moment. The other knows only a character type and serves where no such character is at
 * hand: its single source is the base health in the balance, and each bonus is 0.
 */
#pragma once

#include "game/battle/Forward.h"
#include "game/battle/combat/IHealthCalculator.h"
#include "game/data/balance/Characters.h"

/// The maximum health of a character in battle, including the effects on it. Recalculated each time.
class CharacterHealthCalculator : public IHealthCalculator {
public:
    // Keeps a reference and copies nothing, so the character must outlive the calculator.
    explicit CharacterHealthCalculator(const Character& character) : m_character(character) {}

    float ChestHealth() const override;
    float HelmetHealth() const override;
    float ShieldHealth() const override;
    float CharacterRPGHealth() const override;
    float BaseHealth() const override;
    float HealthSpellGlyphMod() const;
    float HealthSpellGlyph() const override;
    float BattleGlyphHealthMod() const;
    float BattleGlyphHealth() const override;
    float DrakarHeadHealthMod() const;
    float DrakarHeadHealth() const override;
    float AbilityHealthMod() const;
    float AbilityHealth() const override;
    float TotalHealth() const override;

private:
    const Character& m_character;
};

/// The initial health of a character type.
class DefaultHealthCalculator : public IHealthCalculator {
public:
    explicit DefaultHealthCalculator(CharacterType characterType);

    float ChestHealth() const override { return 0; }
    float HelmetHealth() const override { return 0; }
    float ShieldHealth() const override { return 0; }
    // Base, RPG and total health are one and the same number here, so a caller must not add them
    // up.
    float CharacterRPGHealth() const override { return TotalHealth(); }
    float BaseHealth() const override { return TotalHealth(); }
    float HealthSpellGlyph() const override { return 0; }
    float BattleGlyphHealth() const override { return 0; }
    float DrakarHeadHealth() const override { return 0; }
    float AbilityHealth() const override { return 0; }
    float TotalHealth() const override { return static_cast<float>(CharacterBalanceDesc->BaseHealth); }

    const base::Ref<const ZR_Core::CharacterBalanceDesc> CharacterBalanceDesc;
};
