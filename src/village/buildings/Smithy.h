#pragma once

#include "game/balance/BalanceRecords.h"
#include "game/data/kinds/Metagame.h"
#include "village/buildings/ProductionBuilding.h"
#include "village/buildings/SmithingProcess.h"

/// Smiths forge items from materials and silver. Who forges chooses a recipe and copies it with the quality that he
/// wants of the main material, the first one. An item may be forged anew from a better material.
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

    /// The recipes for the level of the smithy, in the order of the balance.
    const BalanceList<RecipeDesc>& Recipes() const { return m_recipes; }

    // ---- Smiths

    bool IsBuySmithAllowed(NotAllowedToBuySmithReason& reason) const;
    void BuySmith();

    // ---- What forging takes. `discount` is the share of the main material that is spared; an item that is forged anew
    // takes nothing but the main material, and not even that when it keeps its quality.

    /// Adds to `reason` all that is in the way.
    bool IsProductionAllowed(const RecipeDesc& recipe, MaterialQuality mainMaterialQuality,
                             NotAllowedToStartForgeReason& reason, float discount,
                             const EquipmentItemDesc* reforgingItem = nullptr) const;
    /// Nobody has chosen a material yet.
    static bool IsMaterialSlotIsEmpty(MaterialQuality quality) { return quality == MaterialQuality::Any; }
    bool IsMaterialQualityAvailable(MaterialQuality quality) const;
    bool MaterialsAvailableForCrafting(const RecipeDesc& recipe, float discount,
                                       const EquipmentItemDesc* reforgingItem = nullptr) const;
    BXList<MaterialDesc> GetTotalRequiredMaterials(const RecipeDesc& recipe, float discount,
                                                   const EquipmentItemDesc* reforgingItem = nullptr) const;
    /// With the title of so many points.
    static BXList<MaterialDesc> RequiredMaterials(int32_t vipPoints, const RecipeDesc& recipe, float discount,
                                                  const EquipmentItemDesc* reforgingItem);
    bool RecipeCanBeCrafted(const RecipeDesc& recipe) const { return MaterialsAvailableForCrafting(recipe, 0); }
    /// From a material of some quality, while the player has no passive glyph for it.
    bool IsRecipeCraftableButGlyphNotAvailable(const RecipeDesc& recipe) const;
    static int32_t Discounted(int32_t count, float discount);

    // ---- Forging

    void StartProductionProcess(const RecipeDesc& recipe, base::DateTime startTime, float discount);
    /// The item leaves the inventory.
    void StartReforgingProcess(const RecipeDesc& recipe, const EquipmentItemDesc& reforgingItem,
                               base::DateTime startTime, float discount);
    /// An item that was to be forged anew comes back. Only the host knows what else does.
    void CancelProductionProcess(int32_t processIndex) override;
    /// Does nothing for a place where nobody works.
    void ReduseProcessTime(int32_t processIndex, int32_t seconds);
    base::Ref<SmithingProcess> TryGetProcessByIndex(int32_t index) const;

protected:
    void OnUpgradeProcessFinished(::UpgradeProcess&) override { LoadRecipes(); }
    bool ProductionSlotsAvailable() const override;
    void PrepareToFinishProductionProcess(int32_t index, SmithingProcess& process) override;
    void FinishProductionProcess(int32_t index, SmithingProcess& process) override;

private:
    void LoadRecipes();
    void Start(const RecipeDesc& recipe, base::DateTime startTime, float discount,
               base::Ref<EquipmentItemDesc> reforgingItem);

    BalanceList<RecipeDesc> m_recipes;
    BXList<SmithingProcessDesc> m_lostProcesses; // the balance lacks their recipes at present
};
