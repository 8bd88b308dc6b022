#pragma once

#include "game/battle/combat/PunchInfo.h"
#include "game/characters/CharacterHuman.h"

/// Kills the character with a single hit.
inline void Kill(CharacterHuman& victim) {
    PunchInfo punch;
    punch.m_damageDone = 1e6f;
    punch.m_valid = true;
    victim.TakeHit(punch);
}
