#pragma once

#include "core/collections/BXDictionary.h"
#include "core/utils/IBalanceDesc.h"
#include "game/data/balance/EffectBalance.h"
#include "game/data/balance/Ranges.h"
#include "game/data/records/EquipmentRecords.h"

// Recipes, what their items cost to make, and glyphs.

namespace ZR_Core {

ENUM(EquipmentCraftingType, int32_t, Small, Medium, Large)

/// Its ID is the balance ID of every item that is made by it.
struct RecipeDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "recipes";
    int32_t ID = 0;
    CharacterViewTypeFlag CharacterViewTypes{}; // who may wear the item
    EquipmentItemType ItemType{};
    int32_t ViewType = 0;
    int32_t Rank = 0;
    EquipmentCraftingType CraftingType = EquipmentCraftingType::Small;
    int32_t MinStatModifierValue = 0; // of an item of trash
    int32_t MaxStatModifierValue = 0; // of a brilliant one
    BXList<MaterialDesc> Materials;   // the main one first
    bool DefaultItem = false;         // what a character wears without equipment; nobody can make it
    EquipmentItemBonusType BonusType = EquipmentItemBonusType::Damage;
    ::ResourceItemType ResourceItemType = ::ResourceItemType::Undefined;
    bool IsWhiteAvailable = false;
    RECORD(RecipeDesc)

    /// Throws ArgumentOutOfRangeException for a recipe without materials.
    MaterialQuality MainMaterialQuality() const { return Materials[0].Quality; }
    /// What an item adds to damage or health. Throws FormatException for the quality Any.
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

/// The price of another smith.
struct SmithCostBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "smith_costs";
    int32_t ID = 1;
    ResourceType ResourceCostType = ResourceType::Premium;
    int32_t Cost = 0;
    RECORD(SmithCostBalanceDesc)
};

struct BalanceEquipmentItemDesc {
    int32_t BalanceID = 0;
    MaterialQuality MainMaterial = MaterialQuality::Trash;
    CharacterEffectType GlyphEffectType = NoEffect;
    int32_t GlyphLevel = 1;
    RECORD(BalanceEquipmentItemDesc)

    /// With one slot, which is empty without a glyph.
    base::Ref<EquipmentItemDesc> GetEquipmentItemDesc() const;
};

// Glyphs.

class GlyphTypeDesc : public BX::Core::IBalanceDesc {
public:
    int32_t ShrineLevelNeeded = 0;
    bool IsUnique = false;
    float Cooldown = 0; // seconds
    int32_t LevelsCount = 0;
    base::Ref<EffectBalanceDesc> BasicEffect;     // at level 1; none in a new one
    base::Ref<EffectBalanceDesc> LevelStepEffect; // what each level adds

    CharacterEffectType ID() const { return m_id; }
    /// Makes both effects new.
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

/// Designers may set it, and no rule reads it.
struct GlyphGeneralSettings {
    int32_t CraftCost = 0;
    RECORD(GlyphGeneralSettings)
};

/// The runes that a glyph takes.
struct RunescriptRunesCountDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "runes_count";
    GlyphActivity Activity = GlyphActivity::Active;
    BXDictionary<RuneType, int32_t> Counts;
    RECORD(RunescriptRunesCountDesc)

    /// Throws KeyNotFoundException for runes that aren't counted.
    int32_t GetCount(RuneType runeType) const { return Counts[runeType]; }
};

}
