#pragma once

#include "game/data/records/CharacterRecords.h"

/// What each level of a hero has dice for.
ENUM(SlotStatsInfoType, int32_t, Health, Damage, Ability1, Ability2)

/// How lucky the player was with the dice of a hero.
struct LuckHelper {
    static int32_t GetValueBySlotType(const ZR_Core::CharacterLevelUpDesc& levelDesc, SlotStatsInfoType slotType);
    /// The luck goes from 0, for ones in all levels, to 100 for sixes.
    static float GetLuckForStatsSlot(const BXList<ZR_Core::CharacterLevelUpDesc>& levels, SlotStatsInfoType slotType);
};
