#pragma once

#include "core/collections/BXDictionary.h"
#include "core/utils/IBalanceDesc.h"
#include "game/data/balance/EffectBalance.h"
#include "game/data/balance/Ranges.h"
#include "game/data/records/EquipmentRecords.h"

// Recipes, crafting costs and glyphs.

namespace ZR_Core {

ENUM(EquipmentCraftingType, int32_t, Small, Medium, Large)

/// The ID is the balance ID of all items crafted from this recipe.
struct RecipeDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "recipes";
    int32_t ID = 0;
    CharacterViewTypeFlag CharacterViewTypes{}; // characters that can wear the item
    EquipmentItemType ItemType{};
    int32_t ViewType = 0; // the number of the item's model and name
    int32_t Rank = 0;
    EquipmentCraftingType CraftingType = EquipmentCraftingType::Small;
    int32_t MinStatModifierValue = 0; // for trash quality
    int32_t MaxStatModifierValue = 0; // for brilliant quality
    BXList<MaterialDesc> Materials;   // main material first
    bool DefaultItem = false;         // worn by characters without equipment; can't be crafted
    EquipmentItemBonusType BonusType = EquipmentItemBonusType::Damage;
    ::ResourceItemType ResourceItemType = ::ResourceItemType::Undefined;
    bool IsWhiteAvailable = false; // has no effect
    RECORD(RecipeDesc)

    /// Throws ArgumentOutOfRangeException if the recipe has no materials.
    MaterialQuality MainMaterialQuality() const { return Materials[0].Quality; }
    /// The damage or health that an item adds. Throws FormatException for the quality Any.
    int32_t GetStatModifier(MaterialQuality mainMaterial) const;
};

struct CraftingTimePerQuality {
    BXDictionary<MaterialQuality, int32_t> CraftingTimeByQuality; // seconds
    RECORD(CraftingTimePerQuality)
};

struct EquipmentCraftingDesc : BX::Core::IBalanceDesc {
    EquipmentCraftingType CraftingType = EquipmentCraftingType::Small;
    BXDictionary<int32_t, CraftingTimePerQuality> CraftingTimeByRank;
    BXDictionary<int32_t, int32_t> CraftingCostByRank;
    RECORD(EquipmentCraftingDesc)
};

/// The price of an additional smith.
struct SmithCostBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "smith_costs";
    int32_t ID = 1;
    ResourceType ResourceCostType = ResourceType::Premium;
    int32_t Cost = 0;
    RECORD(SmithCostBalanceDesc)
};

/// An item in a TutorialVillageDesc.
struct BalanceEquipmentItemDesc {
    int32_t BalanceID = 0;
    MaterialQuality MainMaterial = MaterialQuality::Trash;
    CharacterEffectType GlyphEffectType = NoEffect;
    int32_t GlyphLevel = 1;
    RECORD(BalanceEquipmentItemDesc)

    /// The item has one slot, which is empty if there is no glyph.
    base::Ref<EquipmentItemDesc> GetEquipmentItemDesc() const;
};

// Glyphs.

class GlyphTypeDesc : public BX::Core::IBalanceDesc {
public:
    int32_t ShrineLevelNeeded = 0;
    bool IsUnique = false;                        // has no effect
    float Cooldown = 0;                           // seconds
    int32_t LevelsCount = 0;                      // in addition to level 1
    base::Ref<EffectBalanceDesc> BasicEffect;     // at level 1; null by default
    base::Ref<EffectBalanceDesc> LevelStepEffect; // added with each level

    CharacterEffectType ID() const { return m_id; }
    /// Replaces both effects with new ones.
    void SetID(CharacterEffectType id);
    bool IsPassive() const { return ToGlyphActivity(m_id) == GlyphActivity::Passive; }
    bool IsActive() const { return ToGlyphActivity(m_id) == GlyphActivity::Active; }
    RECORD(GlyphTypeDesc)

private:
    CharacterEffectType m_id{};
};

struct GlyphsActivityBalanceDesc {
    ResourceType CraftCostResourceType = ResourceType::Silver;
    int32_t CraftCost = 0;
    BXList<GlyphTypeDesc> Glyphs;
    RECORD(GlyphsActivityBalanceDesc)
};

struct GlyphsBalanceDesc : BX::Core::IBalanceDesc {
    BXDictionary<GlyphActivity, ZR_Core::GlyphsActivityBalanceDesc> GlyphsActivityBalanceDesc;
    RECORD(GlyphsBalanceDesc)
};

/// Not used by any rule.
struct GlyphGeneralSettings {
    int32_t CraftCost = 0;
    RECORD(GlyphGeneralSettings)
};

/// The runes required for a glyph.
struct RunescriptRunesCountDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "runes_count";
    GlyphActivity Activity = GlyphActivity::Active;
    BXDictionary<RuneType, int32_t> Counts;
    RECORD(RunescriptRunesCountDesc)

    /// Throws KeyNotFoundException if there is no count for the rune type.
    int32_t GetCount(RuneType runeType) const { return Counts[runeType]; }
};

}
