/*
 * Describes one job of the smithy and converts it to and from its saved form. A new job receives
 * its recipe from Smithy, while a loaded one rebuilds it from the recipe ID, the material quality
 * and the discount. Cost and time are worked out from the recipe on request, and differ between
 * forging and reforging.
 */
#include "village/buildings/SmithingProcess.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/session/DeepCopy.h"

using ZR_Core::Managers::BalanceManager;

static BalanceRecord<VIPStatusDesc> VIPStatusOf(const VillageController& owner) {
    return BalanceManager::Instance().GetVIPStatusDescByVIPPoints(owner.VIPPoints());
}

// Null becomes a default item. As that has no ID, ReforgedItem treats it like null and the job
// stays a forging job.
static base::Ref<EquipmentItemDesc> CopyOf(const base::Ref<EquipmentItemDesc>& item) {
    return base::Make<EquipmentItemDesc>(item ? DeepCopy(*item) : EquipmentItemDesc());
}

// Changes a copy, so the record in the balance keeps its own quality. The recipe needs at least
// one material.
RecipeDesc RecipeWithMaterial(int32_t id, MaterialQuality mainMaterial) {
    RecipeDesc recipe = *BalanceManager::Instance().GetCraftingRecipe(id);
    recipe.Materials[0].Quality = mainMaterial;
    return recipe;
}

/// The recipe with the chosen quality of the main material. The player's VIP status reduces the amounts of all
/// materials. The discount only applies to the main one.
static RecipeDesc RecipeOf(const SmithingProcessDesc& desc, const VillageController& owner) {
    RecipeDesc recipe = RecipeWithMaterial(desc.RecipeDescID, desc.MainMaterialQuality);
    for (MaterialDesc& material : recipe.Materials)
        material.Count = VIPStatusOf(owner)->SmithyCraftMaterials(material.Count);
    // Applied to the amount already reduced by the VIP status, in the same order as in
    // Smithy::RequiredMaterials. If the status leaves 15 of 20, a discount of 0.25 saves 3 (3.75
    // cut) and 12 remain.
    recipe.Materials[0].Count = Smithy::Discounted(recipe.Materials[0].Count, desc.Discount);
    return recipe;
}

SmithingProcess::SmithingProcess(::Smithy& smithy, RecipeDesc recipe, float discount,
                                 base::Ref<EquipmentItemDesc> reforgingItem)
    : ProductionProcess(smithy), Recipe(std::move(recipe)), Discount(discount),
      ReforgingItem(std::move(reforgingItem)) {}

SmithingProcess::SmithingProcess(const SmithingProcessDesc& desc, ::Smithy& smithy)
    : ProductionProcess(smithy, desc), Recipe(RecipeOf(desc, smithy.VillageController())), Discount(desc.Discount),
      ReforgingItem(CopyOf(desc.ReforgingItem)) {}

// The material amounts are not saved. Loading derives them again from the balance and the VIP
// points of that moment.
void SmithingProcess::Pack(VillageProcessDesc& desc) const {
    ProductionProcess::Pack(desc);
    auto& smithing = static_cast<SmithingProcessDesc&>(desc);
    smithing.RecipeDescID = Recipe.ID;
    smithing.MainMaterialQuality = Recipe.MainMaterialQuality();
    smithing.Discount = Discount;
    smithing.ReforgingItem = CopyOf(ReforgingItem);
}

int32_t SmithingProcess::Cost() const { return BalanceManager::Instance().GetCraftingCost(Recipe, Reforging()); }
int32_t SmithingProcess::BalanceProcessTime() const {
    const int32_t seconds =
        BalanceManager::Instance().GetCraftingTime(Recipe, Recipe.MainMaterialQuality(), Reforging());
    // Uses the VIP points at the time of the call, so the result can change while the process
    // exists.
    return VIPStatusOf(VillageController)->SmithyCraftTime(seconds);
}
TimeCostType SmithingProcess::TimeCostType() const { return ZR_Core::TimeCostType::SmithyCraft; }
