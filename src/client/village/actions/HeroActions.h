#pragma once

#include "client/village/actions/PlayerAction.h"
#include "core/collections/BXList.h"
#include "game/data/records/CharacterRecords.h"

// Hires, improves and equips heroes.
namespace PlayerActions {

// ---- Hiring and removing. Hired heroes arrive with the host's answer. Input is blocked until then.

void BuyCharacter(const StoreCharacterInfo& info);
/// Hires all premium heroes that the player hasn't hired yet.
void BuyAllCharactersBundle();
void BuyCharacterSlot(bool isDrakkarSlot);
void RemoveCharacter(int32_t dbid);
/// Moves heroes to and from the ship.
void MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar);

// ---- Improvement

/// The host throws the dice. Returns false, and costs nothing, if the host is disconnected, no throws are left or the
/// player can't pay.
bool ThrowDices(int32_t characterDBID, ThrowMode mode);
void IncreaseCharacterLevel(int32_t characterDBID);
void ResetCharacterProgress(int32_t characterDBID);
/// VillageEvents::EventCharacterRenamed reports whether the host accepts the name.
void RenameCharacter(int32_t characterDBID, std::string name);

// ---- Equipment

void EquipItem(CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot);
void SwapItems(CharacterDesc& first, CharacterDesc& second, CharacterSlotType firstSlot, CharacterSlotType secondSlot);

}
