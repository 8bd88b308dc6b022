#include "game/data/kinds/EffectTypes.h"

#include "base/Errors.h"

namespace ZR_Core::Enums {

ENUM_NAMES(CharacterEffectType)

namespace {
bool IsBetween(CharacterEffectType type, CharacterEffectType first, CharacterEffectType last) {
    return first <= type && type <= last;
}

// The highest values that active glyphs and passive ones (in equipment) can have. New glyphs are added at the end.
constexpr CharacterEffectType LastActive{199}, LastPassive{299};
}

bool IsActiveGlyph(CharacterEffectType type) {
    switch (type) {
    // Parts of glyphs. ViscosityAreaSlow01 and SilenceArea01 are parts, too, but count as glyphs.
    case CharacterEffectType::StunStun01:
    case CharacterEffectType::DoctorAreaHeal:
    case CharacterEffectType::LightningAreaStrike01: return false;
    default: return IsBetween(type, CharacterEffectType::Life01, LastActive);
    }
}

bool IsPassiveGlyph(CharacterEffectType type) {
    // StunStone01 is a part of Stone01.
    return type != CharacterEffectType::StunStone01 && IsBetween(type, CharacterEffectType::Lion01, LastPassive);
}

bool IsGlyph(CharacterEffectType type) { return IsActiveGlyph(type) || IsPassiveGlyph(type); }

GlyphActivity ToGlyphActivity(CharacterEffectType type) {
    if (IsActiveGlyph(type)) return GlyphActivity::Active;
    if (IsPassiveGlyph(type)) return GlyphActivity::Passive;
    throw base::NotImplementedException("Can't convert to GlyphActivity CharacterEffectType = " + base::EnumText(type));
}

bool IsCard(CharacterEffectType type) {
    return IsBetween(type, CharacterEffectType::MoreRobResources, CharacterEffectType::MoreExperience);
}

bool IsThorHammerEffect(CharacterEffectType type) {
    return IsBetween(type, CharacterEffectType::ThorHammerAura, CharacterEffectType::ThorHammerExperience);
}

bool IsAbility(CharacterEffectCategory category) {
    return category == CharacterEffectCategory::SuperAbility || category == CharacterEffectCategory::Ability;
}

bool IsGlyph(CharacterEffectCategory category) {
    return category == CharacterEffectCategory::SpellGlyph || category == CharacterEffectCategory::BattleGlyph;
}

}
