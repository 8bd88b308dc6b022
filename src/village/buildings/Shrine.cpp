/*
 * Turns runes and a currency into glyphs, and glyphs into enchanted item slots. For glyphs, the
 * queries collect obstacles as flags, then Produce takes the price and the runes and adds the
 * result to the junk inventory. Enchanting takes two calls: StartItemEnchantment uses up a glyph
 * and stores the options in the item, and ApplyItemEnchantment moves the chosen one into a slot.
 * The methods that change something don't check whether the player can afford it.
 */
#include "village/buildings/Shrine.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/Amounts.h"
#include "village/session/DeepCopy.h"

using ZR_Core::Managers::BalanceManager;

/// Clamps the product instead of overflowing. Counts come from messages, and a clamped amount is more than any player
/// has.
static int32_t MultiplyAmount(int32_t count, int32_t each) { return SaturatingAdd(0, int64_t{count} * each); }

static int32_t PriceOf(GlyphActivity activity, int32_t count) {
    return MultiplyAmount(count, BalanceManager::Instance().GetGlyphCraftCost(activity));
}

// ---- Glyphs

bool Shrine::RunesAvailableForCrafting(GlyphActivity activity, int32_t count) const {
    // A negative count is refused because it would make the required amounts negative, which every
    // owned stack would satisfy. A rune that the player has no stack of fails the test, whatever
    // the count.
    const auto recipe = BalanceManager::Instance().GetRunesCountDesc(activity);
    return recipe && count >= 0 && std::ranges::all_of(recipe->Counts, [&](const auto& runes) {
               const auto owned = InventoryJunk().TryGetRuneByRef(runes.Key);
               return owned && owned->Count() >= MultiplyAmount(count, runes.Value);
           });
}

// Flags are added to `reason` and it is not reset, so callers must pass Undefined. A flag left
// over from an earlier call makes the result false.
bool Shrine::IsProductionAllowed(GlyphActivity activity, int32_t count,
                                 NotAllowedToStartRunespellReason& reason) const {
    using enum ZR_Core::NotAllowedToStartRunespellReason;
    if (!RunesAvailableForCrafting(activity, count)) reason = reason | RunesNotAvailable;
    const ResourceType currency = BalanceManager::Instance().GetGlyphCraftResourceType(activity);
    if (!VillageController().HasResourceCount(currency, PriceOf(activity, count))) reason = reason | NotEnoughMoney;
    return reason == Undefined;
}

bool Shrine::IsGlyphAllowed(CharacterEffectType glyph, int32_t count, NotAllowedToStartRunespellReason& reason) const {
    using enum ZR_Core::NotAllowedToStartRunespellReason;
    const auto& balance = BalanceManager::Instance();
    // The result can be ignored, because its obstacles stay in `reason` and the last line tests
    // them together with the level.
    IsProductionAllowed(ToGlyphActivity(glyph), count, reason);
    if (!balance.IsGlyphAvailable(*balance.GetGlyphType(glyph), Level())) reason = reason | InsufficientShrineLevel;
    return reason == Undefined;
}

static ResourceChangeReason ReasonFor(GlyphActivity activity) {
    switch (activity) {
    case GlyphActivity::Active: return ResourceChangeReason::ShrineProcessActiveStart;
    case GlyphActivity::Passive: return ResourceChangeReason::ShrineProcessPassiveStart;
    }
    throw base::NotImplementedException("Activity is not implemented {countDesc.Activity}"); // the braces are literal
}

// Call IsGlyphAllowed first: the glyph type and the recipe are dereferenced here without a test
// for null. EventCraftingStarted comes before any change, EventGlyphCreated when the inventory
// already contains the glyphs.
void Shrine::Produce(CharacterEffectType glyphType, int32_t count) {
    EventCraftingStarted.SafeInvoke();
    const auto& balance = BalanceManager::Instance();
    const auto glyph = balance.GetGlyphType(glyphType);
    const GlyphActivity activity = ToGlyphActivity(glyphType);
    const auto recipe = balance.GetRunesCountDesc(activity);
    VillageController().ChangeResourceCount(balance.GetGlyphCraftResourceType(activity), -PriceOf(activity, count),
                                            ReasonFor(recipe->Activity), "", base::EnumText(activity));
    for (const auto& [rune, each] : recipe->Counts) InventoryJunk().RemoveRune(rune, MultiplyAmount(count, each));
    const auto status = balance.GetVIPStatusDescByVIPPoints(VillageController().VIPPoints());
    // Only the yield is multiplied. With a count of 3 and a multiplier of 2, the player pays for 3
    // glyphs and gets 6.
    const int32_t created = MultiplyAmount(count, status->GlyphMultiplier);
    InventoryJunk().AddGlyphs(glyphType, created);
    EventGlyphCreated.SafeInvoke(*glyph, created);
}

// ---- Enchantment

int32_t Shrine::MaxGlyphLevel(CharacterEffectType glyph) const {
    const int32_t highest =
        ZR_Core::GlyphSlot::DefaultLevel + BalanceManager::Instance().GetGlyphType(glyph)->LevelsCount;
    // If the glyph's highest level is 5, a shrine of level 3 gives 3 and one of level 8 gives 5.
    return std::clamp(Level(), 1, highest);
}

void Shrine::StartItemEnchantment(int32_t equipmentItemId, CharacterEffectType glyphType,
                                  const EnchantInfo& enchantment) {
    const base::Ref<EquipmentItemDesc> item = VillageController().InventoryEquip->GetItem(equipmentItemId);
    InventoryJunk().RemoveGlyphs(glyphType, 1);
    // The item gets its own deep copy, so later changes to the argument don't reach it.
    item->EnchantInfo = base::Make<EnchantInfo>(DeepCopy(enchantment));
}

void Shrine::ApplyItemEnchantment(int32_t equipmentItemId, int32_t enchantOptionIndex, bool generatedSlot) {
    EquipmentItemDesc& item = *VillageController().InventoryEquip->GetItem(equipmentItemId);
    // `enchantOptionIndex` counts the stored options, while SlotIndex counts the slots of the
    // item. `chosen` refers into EnchantInfo, so the new slot is built from its values before
    // Clear is called at the end.
    const GlyphSlot& chosen = *item.EnchantInfo->Slots[enchantOptionIndex];
    item.GlyphSlots[item.EnchantInfo->SlotIndex] = base::Make<GlyphSlot>(chosen.GlyphType, chosen.Level);
    if (generatedSlot) item.GlyphSlots.Add(base::Make<GlyphSlot>());
    item.EnchantInfo->Clear();
}
