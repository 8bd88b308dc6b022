#pragma once

#include "game/data/balance/EquipmentBalance.h"
#include "village/buildings/VillageProcess.h"

/// Returns a recipe of the balance with the main material that the player has chosen.
RecipeDesc RecipeWithMaterial(int32_t id, MaterialQuality mainMaterial);

/// Forges a new item, or reforges an existing one.
class SmithingProcess : public ProductionProcess {
public:
    SmithingProcess(::Smithy& smithy, RecipeDesc recipe, float discount, base::Ref<EquipmentItemDesc> reforgingItem);
    /// Throws Exception if the balance no longer has the recipe.
    SmithingProcess(const SmithingProcessDesc& desc, ::Smithy& smithy);

    const RecipeDesc Recipe; ///< the first material is the main one and has the chosen quality
    const float Discount;    ///< the fraction of the main material that is saved
    /// Null or without an ID if a new item is forged.
    const base::Ref<EquipmentItemDesc> ReforgingItem;
    /// The item that is being reforged, or null.
    const EquipmentItemDesc* ReforgedItem() const {
        return ReforgingItem && ReforgingItem->DBID > 0 ? ReforgingItem.Get() : nullptr;
    }
    bool Reforging() const { return ReforgedItem() != nullptr; }

    void Pack(VillageProcessDesc& desc) const override;

    int32_t Cost() const override;
    ResourceType CostResourceType() const override { return ResourceType::Silver; }
    int32_t BalanceProcessTime() const override;
    ZR_Core::TimeCostType TimeCostType() const override;
    ZR_Core::ResourceChangeReason ResourceChangeReason() const override {
        return ZR_Core::ResourceChangeReason::SmithyProcessFinish;
    }
    std::string SourceID() const override { return base::ToText(Recipe.ID); }
    std::string SourceDetails() const override { return base::EnumText(Recipe.MainMaterialQuality()); }
};
