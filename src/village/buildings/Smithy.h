#pragma once

#include "game/balance/BalanceRecords.h"
#include "game/data/kinds/Metagame.h"
#include "village/buildings/ProductionBuilding.h"
#include "village/buildings/SmithingProcess.h"

/// Smiths forge items from materials and silver. Callers copy a recipe and set the quality of its first material,
/// the main one. Items can be reforged from a better material.
class Smithy : public ProductionBuilding<SmithingProcess> {
public:
    INNER_FLAGS(NotAllowedToStartForgeReason, int32_t, Undefined = 0, NotEnoughMoney = 1, Upgrading = 2,
                MaterialsNotAvailable = 4, NoneOfTheSmithsAvailable = 32, MaterialQualityNotAvailable = 64,
                MaterialSlotIsEmpty = 128, EqualToReforgingItem = 256, RecipeNotAvailable = 512,
                BelongsToCharacter = 1024)
    INNER_ENUM(NotAllowedToBuySmithReason, int32_t, Undefined, NotEnoughMoney, MaxCountReached)

    Smithy() : ProductionBuilding(VillageBuildingType::Smithy) {}

    ActionNative<Smithy&> EventSmithBought;
    ActionNative<const EquipmentItemDesc&> EventItemCreated;
    ActionNative<> EventReduseProcessTime;

    void Init(const VillageBuildingDesc& desc, ::VillageController& controller) override;
    void DeInit() override;
    void Pack(VillageBuildingDesc& desc) const override;

    /// The recipes for the smithy's level, in the order of the balance.
    const BalanceList<RecipeDesc>& Recipes() const { return m_recipes; }

    // ---- Smiths

    bool IsBuySmithAllowed(NotAllowedToBuySmithReason& reason) const;
    void BuySmith();

    // ---- Costs. `discount` is the fraction of the main material that is saved. Reforging needs no other materials.
    // Reforging to the same quality isn't allowed. In this case, the lists of materials are empty.

    /// Adds all obstacles to `reason`.
    bool IsProductionAllowed(const RecipeDesc& recipe, MaterialQuality mainMaterialQuality,
                             NotAllowedToStartForgeReason& reason, float discount,
                             const EquipmentItemDesc* reforgingItem = nullptr) const;
    /// True if no material has been chosen yet.
    static bool IsMaterialSlotIsEmpty(MaterialQuality quality) { return quality == MaterialQuality::Any; }
    bool IsMaterialQualityAvailable(MaterialQuality quality) const;
    bool MaterialsAvailableForCrafting(const RecipeDesc& recipe, float discount,
                                       const EquipmentItemDesc* reforgingItem = nullptr) const;
    BXList<MaterialDesc> GetTotalRequiredMaterials(const RecipeDesc& recipe, float discount,
                                                   const EquipmentItemDesc* reforgingItem = nullptr) const;
    /// For a player with this number of VIP points.
    static BXList<MaterialDesc> RequiredMaterials(int32_t vipPoints, const RecipeDesc& recipe, float discount,
                                                  const EquipmentItemDesc* reforgingItem);
    bool RecipeCanBeCrafted(const RecipeDesc& recipe) const { return MaterialsAvailableForCrafting(recipe, 0); }
    /// True if the player has no passive glyph, but enough materials for at least one quality of the main material.
    bool IsRecipeCraftableButGlyphNotAvailable(const RecipeDesc& recipe) const;
    static int32_t Discounted(int32_t count, float discount);

    // ---- Forging

    void StartProductionProcess(const RecipeDesc& recipe, base::DateTime startTime, float discount);
    /// Removes the item from the inventory.
    void StartReforgingProcess(const RecipeDesc& recipe, const EquipmentItemDesc& reforgingItem,
                               base::DateTime startTime, float discount);
    /// Puts an item that was being reforged back into the inventory. Only the host knows what else is returned.
    void CancelProductionProcess(int32_t processIndex) override;
    /// Does nothing for an empty slot.
    void ReduseProcessTime(int32_t processIndex, int32_t seconds);
    base::Ref<SmithingProcess> TryGetProcessByIndex(int32_t index) const;

protected:
    void OnUpgradeProcessFinished(::UpgradeProcess&) override { LoadRecipes(); }
    bool ProductionSlotsAvailable() const override; ///< in the inventory, for the finished item
    void PrepareToFinishProductionProcess(int32_t index, SmithingProcess& process) override;
    void FinishProductionProcess(int32_t index, SmithingProcess& process) override;

private:
    void LoadRecipes();
    void Start(const RecipeDesc& recipe, base::DateTime startTime, float discount,
               base::Ref<EquipmentItemDesc> reforgingItem);

    BalanceList<RecipeDesc> m_recipes;
    BXList<SmithingProcessDesc> m_unknownProcesses; // their recipes are currently missing from the balance
};
