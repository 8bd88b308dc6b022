#pragma once

#include "game/data/balance/EquipmentBalance.h"
#include "game/data/kinds/VillageTypes.h"
#include "village/buildings/VillageBuilding.h"

/// Makes glyphs of runes, and enchants items with glyphs. Both are done at once.
class Shrine : public VillageBuilding {
public:
    using NotAllowedToStartRunespellReason = ZR_Core::NotAllowedToStartRunespellReason;

    Shrine() : VillageBuilding(VillageBuildingType::Shrine) {}

    ActionNative<> EventCraftingStarted;
    ActionNative<const GlyphTypeDesc&> EventGlyphCreated;

    // ---- Glyphs. What one takes depends on whether it is active or passive.

    /// Adds to `reason` all that is in the way.
    bool IsProductionAllowed(GlyphActivity activity, int32_t count, NotAllowedToStartRunespellReason& reason) const;
    /// The same for one glyph, which may need a higher level of the shrine.
    bool IsGlyphAllowed(CharacterEffectType glyph, int32_t count, NotAllowedToStartRunespellReason& reason) const;
    bool RunesAvailableForCrafting(GlyphActivity activity, int32_t count) const;
    /// The player's status may give several for one that he pays.
    void Produce(CharacterEffectType glyphType, int32_t count);

    // ---- Enchantment: a glyph opens a choice for one place of an item, and the player takes what he likes best

    /// The highest level that the glyph can have in an item, with this shrine.
    int32_t MaxGlyphLevel(CharacterEffectType glyph) const;
    /// `spelling` is the choice, which the host has drawn.
    void StartItemEnchantment(int32_t equipmentItemId, CharacterEffectType glyphType, const EnchantInfo& spelling);
    /// With `generatedSlot` the item gets another, empty place.
    void ApplyItemEnchantment(int32_t equipmentItemId, int32_t enchantOptionIndex, bool generatedSlot);
};
