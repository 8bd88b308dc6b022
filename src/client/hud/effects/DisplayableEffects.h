#pragma once

#include "app/assets/AssetPathProvider.h"
#include "game/characters/CharacterHuman.h"
#include "game/effects/CharacterEffect.h"

/// An active effect on a character, as shown by an icon.
struct IDisplayableActiveEffect : base::Object {
    // Paths of images. Empty: the icon keeps its image.
    virtual std::string GetForegroundSpritePath() const { return {}; }
    virtual std::string GetForegroundSpritePassivePath() const { return {}; } ///< in the second phase of the effect
    virtual std::string GetBackgroundSpritePath() const { return {}; }
    virtual std::string GetProgressBarMaskPath() const { return AssetPathProvider::AbilityProgressMask(); }

    virtual bool ShowBackground() const { return false; }
    virtual bool IsGlyphEffect() const { return false; }
    virtual bool IsContinuous() const { return true; } ///< the effect has an end
    virtual float RemaningTimePercent() const = 0;     ///< as a fraction
    /// Null if the effect has no second phase after its duration.
    virtual const ICharacterEffectTimeFinished* TimeFinishedEffect() const { return nullptr; }
    virtual bool HasStacks() const { return false; }
    virtual int32_t StackCount() const { return 1; }
    /// A text that replaces the stack count; if empty, the count is shown.
    virtual std::string CustomStackFormat() const { return {}; }
};

/// An effect of the battle's logic.
class DisplayableCharacterEffectAdapter final : public IDisplayableActiveEffect {
public:
    explicit DisplayableCharacterEffectAdapter(CharacterEffect& effect) : m_effect(&effect) {}

    std::string GetForegroundSpritePath() const override;
    std::string GetForegroundSpritePassivePath() const override;
    std::string GetBackgroundSpritePath() const override;
    std::string GetProgressBarMaskPath() const override;
    bool ShowBackground() const override { return IsUnfinishedGlyph(); }
    bool IsGlyphEffect() const override;
    bool IsContinuous() const override { return m_effect->Offers<ICharacterEffectContinuous>(); }
    float RemaningTimePercent() const override;
    const ICharacterEffectTimeFinished* TimeFinishedEffect() const override;
    bool HasStacks() const override { return m_effect->Offers<ICharacterEffectStackable>(); }
    int32_t StackCount() const override;
    std::string CustomStackFormat() const override;

private:
    bool IsFinished() const;
    bool IsUnfinishedGlyph() const { return IsGlyphEffect() && !IsFinished(); }

    const base::Ptr<CharacterEffect> m_effect;
};

/// The state of a character after a hit, such as shock. The icon keeps the foreground image of its template.
class DisplayableHitImmuneIcon final : public IDisplayableActiveEffect {
public:
    /// Blockable: the character is still in shock, but can already block.
    INNER_ENUM(State, int32_t, Shock, Immunity, Blockable)

    DisplayableHitImmuneIcon(CharacterHuman& character, State state) : ImmunityState(state), m_character(&character) {}
    const State ImmunityState;

    std::string GetBackgroundSpritePath() const override { return AssetPathProvider::AbilityProgressMask(); }
    bool ShowBackground() const override { return true; }
    float RemaningTimePercent() const override;

private:
    const base::Ptr<CharacterHuman> m_character;
};

/// Shown for an invisible character that its enemies can partly see.
class DisplayablePartialInvisibilityIcon final : public IDisplayableActiveEffect {
public:
    explicit DisplayablePartialInvisibilityIcon(CharacterHuman& character) : m_character(&character) {}

    std::string GetForegroundSpritePath() const override { return AssetPathProvider::CharacterStealthEffectIcon(); }
    float RemaningTimePercent() const override;

private:
    const base::Ptr<CharacterHuman> m_character;
};
