#pragma once

#include "base/Enum.h"

namespace ZR_Core::Enums {

/// The values are in EffectTypes.h.
ENUM_WITHOUT_VALUES(CharacterEffectType, int32_t)
constexpr CharacterEffectType NoEffect{-1};

ENUM(CharacterEffectCategory, int32_t, None, SuperAbility, Ability, SpellGlyph, BattleGlyph, DrakkarHead, Card,
     ThorHammer, PassiveAbility)

ENUM(GlyphActivity, int32_t, Active, Passive)

FLAGS(DispelType, int32_t, Stun = 1, DoT = 2, Speed = 4, Debuff = 8, Buff = 16, Regeneration = 32, Provocation = 64)

FLAGS(DispelCategory, int32_t, Positive = 1, Negative = 2)

// Some effects that are only parts of a glyph, such as StunStun01, don't count as glyphs here.
bool IsActiveGlyph(CharacterEffectType type);
bool IsPassiveGlyph(CharacterEffectType type);
bool IsGlyph(CharacterEffectType type);
/// Throws NotImplementedException if the effect isn't a glyph.
GlyphActivity ToGlyphActivity(CharacterEffectType type);
bool IsCard(CharacterEffectType type);
bool IsThorHammerEffect(CharacterEffectType type);

bool IsAbility(CharacterEffectCategory category);
bool IsGlyph(CharacterEffectCategory category);

}

namespace ZR_Core {

/// Both stuns work alike, but look different.
ENUM(StunningType, uint8_t, Default, Stupor)
ENUM(MissType, int32_t, None, Dodge, Immune)

}

using namespace ZR_Core::Enums;
