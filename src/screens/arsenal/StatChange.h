#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/CharacterRecords.h"
#include "game/data/records/EquipmentRecords.h"

/// How an item would change the damage or health of one of the player's characters.
struct StatChange {
    int32_t Value = 0;     ///< the difference between the displayed values, without fractions
    bool IsDamage = false; ///< if false, Value is a change of health

    static StatChange Of(const ZR_Core::CharacterDesc& hero, const ZR_Core::EquipmentItemDesc& item,
                         CharacterSlotType slot);
};
