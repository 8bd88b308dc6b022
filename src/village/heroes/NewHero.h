#pragma once

#include "game/data/records/CharacterRecords.h"

/// The item of a hero that is for hire in a great hall of this level. It is always the same, so that the hero arrives
/// with the equipment that was shown, and it never gets worse in a higher hall.
base::Ref<EquipmentItemDesc> MakeHireItem(CharacterViewType hero, CharacterSlotType slot, int32_t hallLevel);

/// Creates a hero as offered in a great hall of this level. `newId` provides the IDs of the hero and its items, like
/// the host's database.
CharacterInfoDesc MakeNewHero(CharacterType type, int32_t hallLevel, const std::function<int32_t()>& newId);
