#pragma once

#include "game/data/balance/EquipmentBalance.h"
#include "game/data/kinds/VillageTypes.h"
#include "village/buildings/VillageBuilding.h"

/// Makes glyphs from runes, and enchants items with glyphs. Neither takes any time.
class Shrine : public VillageBuilding {
public:
    using NotAllowedToStartRunespellReason = ZR_Core::NotAllowedToStartRunespellReason;

    Shrine() : VillageBuilding(VillageBuildingType::Shrine) {}

    ActionNative<> EventCraftingStarted;
    ActionNative<const GlyphTypeDesc&, int32_t> EventGlyphCreated; ///< the glyph and how many

    // ---- Glyphs. Their cost depends on whether they are active or passive.

    /// Adds all obstacles to `reason`.
    bool IsProductionAllowed(GlyphActivity activity, int32_t count, NotAllowedToStartRunespellReason& reason) const;
    /// Also checks the shrine level that the glyph needs.
    bool IsGlyphAllowed(CharacterEffectType glyph, int32_t count, NotAllowedToStartRunespellReason& reason) const;
    bool RunesAvailableForCrafting(GlyphActivity activity, int32_t count) const;
    /// The player's VIP status may multiply the number of glyphs.
    void Produce(CharacterEffectType glyphType, int32_t count);

    // ---- Enchantment: a glyph offers several options for one slot of an item, and the player chooses one

    /// The highest level of the glyph that this shrine can put into an item.
    int32_t MaxGlyphLevel(CharacterEffectType glyph) const;
    /// `enchantment` contains the options, which the host picked.
    void StartItemEnchantment(int32_t equipmentItemId, CharacterEffectType glyphType, const EnchantInfo& enchantment);
    /// With `generatedSlot`, the item gets an additional, empty slot.
    void ApplyItemEnchantment(int32_t equipmentItemId, int32_t enchantOptionIndex, bool generatedSlot);
};
