#pragma once

#include "base/Cancellation.h"
#include "client/village/deeds/Deed.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/EquipmentRecords.h"

namespace ZR_Core {
struct InventoryCardBase;
struct RecipeDesc;
}

// What smiths forge, and what the shrine makes of runes and glyphs.
namespace Deeds {

using Token = base::CancellationToken;

void SmithyBuySmith();
// A card makes it cheaper, and is used up. Work begins with the host's answer, and not at all without one.
Task<> SmithyStartProductionProcess(const RecipeDesc& recipe, const InventoryCardBase* card, Token token = {});
Task<> SmithyStartReforgingProcess(const EquipmentItemDesc& item, MaterialQuality mainMaterialQuality,
                                   CharacterEffectType glyph, const InventoryCardBase* card, Token token = {});

// The place of a smith says which work is meant. Input is blocked until the host has said what it costs or brings back.
void FinishProductionProcessInstantly(int32_t processIndex);
void CancelProductionProcess(int32_t processIndex);
/// The work is done sooner, for an advert that he has watched.
void HastenForging(int32_t processIndex);

// Both bring something back, which the host says.
void DestroyItem(int32_t dbid);
void DestroyGlyph(const VillageGlyph& glyph);

/// Undefined when it is made, or why not.
Task<NotAllowedToStartRunespellReason> StartRunespellProcess(CharacterEffectType glyph, int32_t count);
/// Into a place of the locket. No glyph empties it.
void SetGlyph(int32_t slotID, const base::Ref<VillageGlyph>& glyph);
/// Puts a glyph into a place of an item: the host draws what the player may choose from. He says why not, or Ok.
Task<EnchantResponseStatus> StartEnchantment(int32_t itemID, CharacterEffectType glyph, int32_t slot);
/// The player takes one of the choices.
Task<GlyphSlotResponse> ApplyEnchantment(int32_t itemID, int32_t option);

}
