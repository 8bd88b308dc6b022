#pragma once

/// The maximum health of a character, stage by stage.
struct IHealthCalculator {
    virtual ~IHealthCalculator() = default;
    virtual void PrintFormula() const {}
    virtual float ChestHealth() const = 0;
    virtual float HelmetHealth() const = 0;
    virtual float ShieldHealth() const = 0;
    virtual float CharacterRPGHealth() const = 0; ///< the character's own health, including what dice have added
    virtual float BaseHealth() const = 0;         ///< the sum of the four values above
    virtual float HealthSpellGlyph() const = 0;   ///< BaseHealth with spell glyphs. TotalHealth adds the next three
    virtual float BattleGlyphHealth() const = 0;
    virtual float DrakarHeadHealth() const = 0;
    virtual float AbilityHealth() const = 0;
    virtual float TotalHealth() const = 0;
};
