#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/CharacterRecords.h"
#include "game/data/records/EquipmentRecords.h"

/// What an item would change if one of the player's heroes put it on.
struct StatChange {
    int32_t Value = 0; ///< between the figures as players see them, without their fractions
    bool IsDamage = false;

    static StatChange Of(const ZR_Core::CharacterDesc& hero, const ZR_Core::EquipmentItemDesc& item,
                         CharacterSlotType slot);
};
