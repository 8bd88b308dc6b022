#pragma once

#include "core/collections/BXList.h"
#include "game/data/records/CharacterRecords.h"
#include "village/Forward.h"

// The strength of a village's heroes with their equipment.

int32_t MetascoreOf(const VillageController& village, const CharacterDesc& hero);
/// The sum for all these heroes.
int32_t MetascoreOf(const VillageController& village, const BXList<base::Ref<CharacterDesc>>& heroes);
