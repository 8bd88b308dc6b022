/*
 * Describes the recipe, crafting cost and glyph records by their fields, two of them also with a
 * database table and its columns. The methods derive game data from these records: a recipe yields
 * a stat modifier for a material quality, a balance item becomes an equipment item with a glyph
 * slot, and a glyph type creates its effects from its ID.
 */
#include "game/data/balance/EquipmentBalance.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Rounding.h"

namespace ZR_Core {

DESCRIBE(RecipeDesc, ID, CharacterViewTypes, ItemType, ViewType, Rank, CraftingType, MinStatModifierValue,
         MaxStatModifierValue, Materials, DefaultItem, BonusType, ResourceItemType, IsWhiteAvailable)

int32_t RecipeDesc::GetStatModifier(MaterialQuality mainMaterial) const {
    switch (mainMaterial) {
    case MaterialQuality::Trash: return MinStatModifierValue;
    case MaterialQuality::Ordinary:
        // The added 0.5 makes the cut toward zero round a positive midpoint half up: 10 and 15
        // give 12.5 + 0.5 = 13, while 10 and 14 give 12.5, cut to 12.
        return base::TowardZero(static_cast<float>(MinStatModifierValue + MaxStatModifierValue) * 0.5f + 0.5f);
    case MaterialQuality::Brilliant: return MaxStatModifierValue;
    default: throw base::FormatException("Invalid material quality " + base::EnumText(mainMaterial));
    }
}

DESCRIBE(CraftingTimePerQuality, CraftingTimeByQuality)
DESCRIBE(EquipmentCraftingDesc, CraftingType, CraftingTimeByRank, CraftingCostByRank)

DESCRIBE(SmithCostBalanceDesc, Table("game_settings.smith_costs", "DeleteAll, Insert, SelectAll"),
         Column(ID, "sc_id Integer key"), Column(ResourceCostType, "sc_resource_cost_type Integer"),
         Column(Cost, "sc_cost Integer"))

DESCRIBE(BalanceEquipmentItemDesc, BalanceID, MainMaterial, GlyphEffectType, GlyphLevel)

base::Ref<EquipmentItemDesc> BalanceEquipmentItemDesc::GetEquipmentItemDesc() const {
    auto item = base::Make<EquipmentItemDesc>();
    item->BalanceID = BalanceID;
    item->MainMaterial = MainMaterial;
    item->GlyphSlots = {base::Make<GlyphSlot>(GlyphEffectType, GlyphLevel)};
    return item;
}

void GlyphTypeDesc::SetID(CharacterEffectType id) {
    // Assign the ID before filling in the effects, since values set earlier are lost here. The two
    // effects are created separately so that the base and the step per level can differ.
    BasicEffect = CreateEffectBalanceDesc(id);
    LevelStepEffect = CreateEffectBalanceDesc(id);
    m_id = id;
}

DESCRIBE(GlyphTypeDesc, PROPERTY(ID), ShrineLevelNeeded, IsUnique, Cooldown, LevelsCount, BasicEffect, LevelStepEffect)
DESCRIBE(GlyphsActivityBalanceDesc, CraftCostResourceType, CraftCost, Glyphs)
DESCRIBE(GlyphsBalanceDesc, GlyphsActivityBalanceDesc)
DESCRIBE(GlyphGeneralSettings, CraftCost)

DESCRIBE(RunescriptRunesCountDesc, Table("game_settings.runes_count", "DeleteAll, Insert, SelectAll"),
         Column(Activity, "rc_activity Text key"), Column(Counts, "rc_counts Jsonb"))

}
