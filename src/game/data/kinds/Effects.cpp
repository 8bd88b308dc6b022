/*
 * Classifies character effects by comparing their numbers with the ends of a block of values, and
 * effect categories by direct comparison. The glyph tests also exclude a few parts of glyphs that
 * lie inside the blocks, and IsGlyph and ToGlyphActivity build on them. The results therefore
 * depend on the numeric order of CharacterEffectType.
 */
#include "game/data/kinds/Effects.h"

#include "base/Errors.h"

namespace ZR_Core::Enums {

using enum CharacterEffectType;

namespace {
bool IsBetween(CharacterEffectType type, CharacterEffectType first, CharacterEffectType last) {
    return first <= type && type <= last;
}
}

bool IsActiveGlyph(CharacterEffectType type) {
    switch (type) {
    case StunStun01:
    case DoctorAreaHeal:
    case LightningAreaStrike01: return false;
    // SilenceArea01 (128) ends the active block, so an active glyph appended after it counts only
    // once this bound moves.
    default: return IsBetween(type, Life01, SilenceArea01);
    }
}

bool IsPassiveGlyph(CharacterEffectType type) { return type != StunStone01 && IsBetween(type, Lion01, Shield); }

bool IsGlyph(CharacterEffectType type) { return IsActiveGlyph(type) || IsPassiveGlyph(type); }

GlyphActivity ToGlyphActivity(CharacterEffectType type) {
    if (IsActiveGlyph(type)) return GlyphActivity::Active;
    if (IsPassiveGlyph(type)) return GlyphActivity::Passive;
    // Excluded parts end here too: StunStun01 (114) lies in the active block but fails both tests.
    throw base::NotImplementedException("Can't convert to GlyphActivity CharacterEffectType = " + base::EnumText(type));
}

bool IsCard(CharacterEffectType type) { return IsBetween(type, MoreRobResources, MoreExperience); }

bool IsThorHammerEffect(CharacterEffectType type) { return IsBetween(type, ThorHammerAura, ThorHammerExperience); }

bool IsAbility(CharacterEffectCategory category) {
    return category == CharacterEffectCategory::SuperAbility || category == CharacterEffectCategory::Ability;
}

bool IsGlyph(CharacterEffectCategory category) {
    return category == CharacterEffectCategory::SpellGlyph || category == CharacterEffectCategory::BattleGlyph;
}

}
