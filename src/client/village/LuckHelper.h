#pragma once

#include "game/data/records/CharacterRecords.h"

/// The values of a hero that are determined by dice at each level.
ENUM(SlotStatsInfoType, int32_t, Health, Damage, Ability1, Ability2)

/// Calculates how lucky the player was with a hero's dice.
struct LuckHelper {
    static int32_t GetValueBySlotType(const ZR_Core::CharacterLevelUpDesc& levelDesc, SlotStatsInfoType slotType);
    /// Returns a percentage: 0 if all dice show ones, 100 if all show sixes.
    static float GetLuckForStatsSlot(const BXList<ZR_Core::CharacterLevelUpDesc>& levels, SlotStatsInfoType slotType);
};
