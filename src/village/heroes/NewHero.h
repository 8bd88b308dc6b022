#pragma once

#include "game/data/records/CharacterRecords.h"

/// What a hero wears there who waits in a great hall of this level. It's always the same, so that he comes with what
/// was shown, and a larger hall never makes it worse.
base::Ref<EquipmentItemDesc> ItemForHire(CharacterViewType hero, CharacterSlotType slot, int32_t hallLevel);

/// A hero who begins, as he waits there. `newId` numbers him and his items, as the host's database does.
CharacterInfoDesc MakeNewHero(CharacterType type, int32_t hallLevel, const std::function<int32_t()>& newId);
