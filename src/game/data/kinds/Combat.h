#pragma once

#include "base/Enum.h"

namespace ZR_Core::Enums {

ENUM(PunchType, uint8_t, Default, LeftBody, RightBody, Bleeding, OverhealthBleeding, Stunning, NotLockable, Deflected,
     Shot, ShotDrakar, Breakable, Spurn, BreakAttack = 13, FearWave, Reflection, Valhalla, Interrupt,
     Number) // NotLockable hits can't be blocked; Number means none

FLAGS(BattleZone, int32_t, Village = 1, Team1 = 2, Team2 = 4, Other = 8, Casern = 16)

ENUM(BreakableViewType, int32_t, Barrel, Box, Gate = 3)

FLAGS(CharacterPart, int32_t, None = 0, Head = 1, LeftArm = 2, RightArm = 4, LeftLeg = 8, RightLeg = 16, Body = 32,
      LeftBody = 64, RightBody = 128, All = -1)

/// Also true for the health that the Valhalla glyph takes from its user.
bool IsBleeding(PunchType type);
bool IsInterruptAttack(PunchType type);
/// False for damage without an attack, such as bleeding: characters don't react to it, and it doesn't shorten ability
/// cooldowns.
bool IsReactable(PunchType type);
inline bool IsAbilityCooldownDecrease(PunchType type) { return IsReactable(type); }

constexpr bool ContainsZone(BattleZone base, BattleZone zone) { return (base & zone) == zone; }
constexpr bool ContainsAnyZone(BattleZone base, BattleZone zone) { return HasAnyFlag(base, zone); }

}

using namespace ZR_Core::Enums;
