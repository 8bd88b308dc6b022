#pragma once

#include "base/Cancellation.h"
#include "client/village/actions/PlayerAction.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/EquipmentRecords.h"

namespace ZR_Core {
struct InventoryCardBase;
struct RecipeDesc;
}

// Forging by the smiths, and the shrine's work with runes and glyphs.
namespace PlayerActions {

using Token = base::CancellationToken;

void SmithyBuySmith();
// A card saves material and is used up. The work starts when the host answers, and not at all without an answer.
Task<> SmithyStartProductionProcess(const RecipeDesc& recipe, const InventoryCardBase* card, Token token = {});
Task<> SmithyStartReforgingProcess(const EquipmentItemDesc& item, MaterialQuality mainMaterialQuality,
                                   CharacterEffectType glyph, const InventoryCardBase* card, Token token = {});

// The smith's index identifies the work.

/// The host's answer contains the price. Blocks input until then.
void FinishProductionProcessInstantly(int32_t processIndex);
/// The host's answer contains the refund. Blocks input until then.
void CancelProductionProcess(int32_t processIndex);
/// The work is completed sooner because the player has watched an advert.
void SpeedUpForging(int32_t processIndex);

// The player gets some resources back. The host's answer says which.
void DestroyItem(int32_t dbid);
void DestroyGlyph(const VillageGlyph& glyph);

/// Makes the glyphs without delay. Returns Undefined on success, or the reason why it isn't possible.
Task<NotAllowedToStartRunespellReason> StartRunespellProcess(CharacterEffectType glyph, int32_t count);
/// Puts the glyph into a slot of the locket. Without a glyph, the slot is emptied.
void SetGlyph(int32_t slotID, const base::Ref<VillageGlyph>& glyph);
/// Puts a glyph into a slot of an item: the host randomly selects options, of which the player chooses one. Returns Ok
/// or the reason why it isn't possible.
Task<EnchantResponseStatus> StartEnchantment(int32_t itemID, CharacterEffectType glyph, int32_t slot);
/// Applies one of the options.
Task<GlyphSlotResponse> ApplyEnchantment(int32_t itemID, int32_t option);

}
