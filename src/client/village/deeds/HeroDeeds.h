#pragma once

#include "client/village/deeds/Deed.h"
#include "core/collections/BXList.h"
#include "game/data/records/CharacterRecords.h"

// Hiring heroes, raising them, and what they wear.
namespace Deeds {

// ---- They come and go. Who was hired comes with the host's answer; input is blocked until then.

void BuyCharacter(const StoreCharacterInfo& info);
/// All whom the player lacks.
void BuyAllCharactersBundle();
void BuyCharacterSlot(bool isDrakkarSlot);
void RemoveCharacter(int32_t dbid);
/// Moves heroes to and from the drakkar.
void MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar);

// ---- They rise

/// The host throws them. False when it is away or no throw is left: then it costs nothing.
bool ThrowDices(int32_t characterDBID, ThrowMode mode);
void IncreaseCharacterLevel(int32_t characterDBID);
void ResetCharacterProgress(int32_t characterDBID);
/// VillageEvents::EventCharacterRenamed tells whether the host agrees.
void RenameCharacter(int32_t characterDBID, std::string name);

// ---- What they wear

void EquipItem(CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot);
void SwapItems(CharacterDesc& first, CharacterDesc& second, CharacterSlotType firstSlot, CharacterSlotType secondSlot);

}
