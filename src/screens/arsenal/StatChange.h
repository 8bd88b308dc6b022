#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/CharacterRecords.h"
#include "game/data/records/EquipmentRecords.h"

/// How a stat would change if one of the player's characters equipped an item.
struct StatChange {
    int32_t Value = 0; ///< the difference between the displayed values, without fractions
    bool IsDamage = false;

    static StatChange Of(const ZR_Core::CharacterDesc& hero, const ZR_Core::EquipmentItemDesc& item,
                         CharacterSlotType slot);
};
