#pragma once

#include "game/data/balance/EquipmentBalance.h"
#include "village/buildings/VillageProcess.h"

/// Forges an item, or forges one anew.
class SmithingProcess : public ProductionProcess {
public:
    SmithingProcess(::Smithy& smithy, RecipeDesc recipe, float discount, base::Ref<EquipmentItemDesc> reforgingItem);
    /// Throws Exception when the balance has lost the recipe.
    SmithingProcess(const SmithingProcessDesc& desc, ::Smithy& smithy);

    const RecipeDesc Recipe; ///< with the quality that was chosen for its main material, the first one
    const float Discount;    ///< the share of the main material that is spared
    const base::Ref<EquipmentItemDesc> ReforgingItem;
    /// The item that it was before, or none.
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
