#pragma once

#include "core/collections/BXList.h"
#include "game/data/records/CharacterRecords.h"
#include "village/Forward.h"

// How strong heroes of a village are with what they wear.

int32_t MetascoreOf(const VillageController& village, const CharacterDesc& hero);
/// The metascore of all heroes together.
int32_t MetascoreOf(const VillageController& village, const BXList<base::Ref<CharacterDesc>>& heroes);
