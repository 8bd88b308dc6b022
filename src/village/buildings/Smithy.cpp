/*
 * Runs the smithy: it hires smiths, works out what a job needs, and starts, cancels and completes
 * forging and reforging. Callers ask IsProductionAllowed and then start a process, which takes the
 * materials and silver at once and occupies a slot. The inherited Tick or
 * SyncFinishProductionProcess later calls PrepareToFinishProductionProcess, which creates the
 * item, and then FinishProductionProcess, which reports it. An item being reforged leaves the
 * inventory meanwhile and travels with its process.
 */
#include "village/buildings/Smithy.h"

#include "base/Rounding.h"
#include "game/balance/BalanceManager.h"
#include "logging/Logger.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/DeepCopy.h"

using BX::Core::Logger;
using ZR_Core::Managers::BalanceManager;

void Smithy::Init(const VillageBuildingDesc& desc, ::VillageController& controller) {
    VillageBuilding::Init(desc, controller);
    const auto& smithy = static_cast<const SmithyDesc&>(desc);
    MaxProcessesCount = smithy.SmithsCount;
    for (const auto& [index, process] : smithy.Processes) {
        // The SmithingProcess constructor throws for a missing recipe, so such a process is set
        // aside as a copy. Pack writes it back, and it doesn't occupy a smith.
        if (BalanceManager::Instance().CraftingRecipes.ContainsKey(process.RecipeDescID)) {
            m_processes.Add(index, base::Make<SmithingProcess>(process, *this));
            continue;
        }
        Logger::LogError("Smithy. The balance no longer contains recipe " + base::ToText(process.RecipeDescID) + ".");
        m_unknownProcesses.Add(DeepCopy(process));
    }
    LoadRecipes();
}

void Smithy::DeInit() {
    m_processes.Clear();
    m_unknownProcesses.Clear();
    m_recipes.Clear();
    VillageBuilding::DeInit();
}

// Returns the lowest free slot: with 0, 1 and 3 in use, it is 2.
static int32_t FindFreeIndex(const auto& processes) {
    int32_t index = 0;
    while (processes.ContainsKey(index)) index++;
    return index;
}

void Smithy::Pack(VillageBuildingDesc& desc) const {
    VillageBuilding::Pack(desc);
    auto& smithy = static_cast<SmithyDesc&>(desc);
    smithy.SmithsCount = MaxProcessesCount;
    smithy.Processes.Clear();
    for (const auto& [index, process] : m_processes) process->Pack(smithy.Processes.Add(index, {}));
    // Added after the known processes, which must keep their slots. An unknown one takes whatever
    // slot is free, so its number may differ from the one it was loaded with.
    for (const SmithingProcessDesc& process : m_unknownProcesses)
        smithy.Processes.Add(FindFreeIndex(smithy.Processes), DeepCopy(process));
}

// The list is a snapshot for the current level, so it must be loaded again when the level changes.
void Smithy::LoadRecipes() { m_recipes = BalanceManager::Instance().GetCraftingRecipesLowerOrEqualRank(Level()); }

// ---- Smiths

static const SmithCostBalanceDesc& NextSmithCost(const Smithy& smithy) {
    // The costs are keyed by the number of the smith to be hired: with 2 smiths, this reads entry
    // 3. There must be such an entry.
    return *BalanceManager::Instance().SmithCosts[smithy.MaxProcessesCount + 1];
}

bool Smithy::IsBuySmithAllowed(NotAllowedToBuySmithReason& reason) const {
    reason = NotAllowedToBuySmithReason::Undefined;
    // Has to be tested first, because NextSmithCost would find no entry once all smiths are hired.
    if (MaxProcessesCount >= BalanceManager::Instance().SmithCosts.Count())
        reason = NotAllowedToBuySmithReason::MaxCountReached;
    else if (!VillageController().HasResourceCount(NextSmithCost(*this).ResourceCostType, NextSmithCost(*this).Cost))
        reason = NotAllowedToBuySmithReason::NotEnoughMoney;
    return reason == NotAllowedToBuySmithReason::Undefined;
}

void Smithy::BuySmith() {
    VillageController().ChangeResourceCount(NextSmithCost(*this).ResourceCostType, -NextSmithCost(*this).Cost,
                                            ResourceChangeReason::SmithyBuyTable, "", base::ToText(MaxProcessesCount));
    // Raised only after paying, because NextSmithCost depends on the count. Raised earlier, it
    // would charge the price of the smith after this one.
    MaxProcessesCount++;
    EventSmithBought.SafeInvoke(*this);
}

// ---- Costs

int32_t Smithy::Discounted(int32_t count, float discount) {
    // The saving is rounded toward zero, so fractions are paid by the player. With a discount of
    // 0.25, 10 becomes 8 (2.5 cut to 2), and 3 stays 3.
    return count - base::TowardZero(static_cast<float>(count) * discount);
}

BXList<MaterialDesc> Smithy::GetTotalRequiredMaterials(const RecipeDesc& recipe, float discount,
                                                       const EquipmentItemDesc* reforgingItem) const {
    return RequiredMaterials(VillageController().VIPPoints(), recipe, discount, reforgingItem);
}

// Static, with the VIP points as an argument, so it can be used without a Smithy object.
BXList<MaterialDesc> Smithy::RequiredMaterials(int32_t vipPoints, const RecipeDesc& recipe, float discount,
                                               const EquipmentItemDesc* reforgingItem) {
    // Reforging into the material that the item already has needs nothing. IsProductionAllowed
    // refuses that case separately.
    if (reforgingItem && reforgingItem->MainMaterial == recipe.MainMaterialQuality()) return {};
    const auto status = BalanceManager::Instance().GetVIPStatusDescByVIPPoints(vipPoints);
    // Reforging uses up only the main material, forging all of them.
    BXList<MaterialDesc> materials = reforgingItem ? recipe.Materials.GetRange(0, 1) : recipe.Materials;
    for (MaterialDesc& material : materials) material.Count = status->SmithyCraftMaterials(material.Count);
    materials[0].Count = Discounted(materials[0].Count, discount);
    return materials;
}

bool Smithy::MaterialsAvailableForCrafting(const RecipeDesc& recipe, float discount,
                                           const EquipmentItemDesc* reforgingItem) const {
    // Looks for a material that is lacking, so an empty list counts as available. A material
    // without a chosen quality counts as lacking, and one that the player has no stack of counts
    // as 0.
    return !GetTotalRequiredMaterials(recipe, discount, reforgingItem).Exists([this](const MaterialDesc& material) {
        if (IsMaterialSlotIsEmpty(material.Quality)) return true;
        const auto owned = InventoryJunk().TryGetMaterialByRef(material.Type, material.Quality);
        return (owned ? owned->Count() : 0) < material.Count;
    });
}

bool Smithy::IsMaterialQualityAvailable(MaterialQuality quality) const {
    const int32_t* level = Rules().SmithyLevelsForMaterialQualities.Find(quality);
    // A quality that the rules don't list is unavailable at every level.
    return level && Level() >= *level;
}

// Collects every obstacle instead of stopping at the first, and doesn't reset `reason`, so callers
// must pass Undefined. `recipe` must already have `mainMaterialQuality` as its main material,
// because the amounts are worked out from the recipe alone.
bool Smithy::IsProductionAllowed(const RecipeDesc& recipe, MaterialQuality mainMaterialQuality,
                                 NotAllowedToStartForgeReason& reason, float discount,
                                 const EquipmentItemDesc* reforgingItem) const {
    using enum NotAllowedToStartForgeReason;
    // The condition is evaluated before the call, so conditions that use `reforgingItem` must test
    // it for null themselves.
    const auto refuse = [&reason](bool isRefused, NotAllowedToStartForgeReason why) {
        if (isRefused) reason = reason | why;
    };
    refuse(IsUpgrading(), Upgrading);
    refuse(!reforgingItem && recipe.Rank > Level(), RecipeNotAvailable);
    refuse(reforgingItem && VillageController().InventoryEquip->IsDefaultItem(reforgingItem->DBID), BelongsToCharacter);
    // An empty slot or an unchanged material is reported alone. The material checks would only add
    // misleading flags to it.
    if (IsMaterialSlotIsEmpty(mainMaterialQuality))
        refuse(true, MaterialSlotIsEmpty);
    else if (reforgingItem && reforgingItem->MainMaterial == mainMaterialQuality)
        refuse(true, EqualToReforgingItem);
    else {
        refuse(!MaterialsAvailableForCrafting(recipe, discount, reforgingItem), MaterialsNotAvailable);
        refuse(!IsMaterialQualityAvailable(mainMaterialQuality), MaterialQualityNotAvailable);
    }
    // Finished processes that wait for space count too, because they still hold their slots.
    refuse(m_processes.Count() >= MaxProcessesCount, NoneOfTheSmithsAvailable);
    const int32_t cost = BalanceManager::Instance().GetCraftingCost(recipe, reforgingItem != nullptr);
    refuse(!VillageController().HasResourceCount(ResourceType::Silver, cost), NotEnoughMoney);
    return reason == Undefined;
}

// Tells whether the lack of a passive glyph is all that stands out: with any such glyph the answer
// is false, otherwise one craftable quality of the main material is enough. The qualities are
// tried on a copy.
bool Smithy::IsRecipeCraftableButGlyphNotAvailable(const RecipeDesc& recipe) const {
    if (InventoryJunk().ContainsAnyPassiveGlyph()) return false;
    RecipeDesc chosen = recipe;
    return std::ranges::any_of(base::EnumValues<MaterialQuality>(), [&](MaterialQuality quality) {
        chosen.Materials[0].Quality = quality;
        return RecipeCanBeCrafted(chosen); // always false for Any
    });
}

// ---- Forging

void Smithy::StartProductionProcess(const RecipeDesc& recipe, base::DateTime startTime, float discount) {
    Start(recipe, startTime, discount, nullptr);
}

void Smithy::StartReforgingProcess(const RecipeDesc& recipe, const EquipmentItemDesc& reforgingItem,
                                   base::DateTime startTime, float discount) {
    // Copied before DestroyItem, because the argument may refer to the very item that is
    // destroyed. CancelProductionProcess later puts this copy back.
    const auto item = base::Make<EquipmentItemDesc>(DeepCopy(reforgingItem));
    VillageController().InventoryEquip->DestroyItem(item->DBID);
    Start(recipe, startTime, discount, item);
}

// Takes materials and silver without checking them, so IsProductionAllowed must have been asked
// before.
void Smithy::Start(const RecipeDesc& recipe, base::DateTime startTime, float discount,
                   base::Ref<EquipmentItemDesc> reforgingItem) {
    for (const MaterialDesc& material : GetTotalRequiredMaterials(recipe, discount, reforgingItem.Get()))
        InventoryJunk().RemoveMaterials(material);
    VillageController().ChangeResourceCount(ResourceType::Silver,
                                            -BalanceManager::Instance().GetCraftingCost(recipe, bool(reforgingItem)),
                                            ResourceChangeReason::SmithyProcessStart, base::ToText(recipe.Rank),
                                            base::EnumText(recipe.MainMaterialQuality()));
    // `reforgingItem` is null after this move, so the materials and the cost have to be worked out
    // above.
    const auto process = base::Make<SmithingProcess>(*this, recipe, discount, std::move(reforgingItem));
    // Started before it is added, so that listeners of the event receive a process that has its
    // start time.
    process->Start(startTime);
    // If fewer processes than smiths exist, the lowest free slot is below MaxProcessesCount. With
    // 3 smiths and slots 0 and 2 in use, it is 1.
    const int32_t index = FindFreeIndex(m_processes);
    m_processes.Add(index, process);
    EventProductionProcessStarted.SafeInvoke(*this, index, *process);
}

void Smithy::CancelProductionProcess(int32_t processIndex) {
    // This reference keeps the process alive after its removal from the slot, since the item and
    // the event below still need it.
    const base::Ref<SmithingProcess> process = m_processes[processIndex];
    process->Cancel();
    m_processes.Remove(processIndex);
    if (const auto* item = process->ReforgedItem())
        VillageController().InventoryEquip->AddUnequippedItemToInventory(*item, /*usesReservedSlot*/ false);
    EventProductionProcessFinished.SafeInvoke(*this, processIndex, *process, false);
}

void Smithy::ReduseProcessTime(int32_t processIndex, int32_t seconds) {
    const auto process = TryGetProcessByIndex(processIndex);
    // An empty slot is ignored without an event, unlike in CancelProductionProcess, which throws.
    if (!process) return;
    process->ReduceProcessTime(seconds);
    EventReduseProcessTime.SafeInvoke();
}

base::Ref<SmithingProcess> Smithy::TryGetProcessByIndex(int32_t index) const {
    const auto* process = m_processes.Find(index);
    return process ? *process : nullptr;
}

// ---- Finished items

bool Smithy::ProductionSlotsAvailable() const { return VillageController().InventoryEquip->HasAvailableSlot(); }

/// A reforged item keeps its glyphs.
void Smithy::PrepareToFinishProductionProcess(int32_t index, SmithingProcess& process) {
    EquipmentItemDesc item;
    // The copy comes first, then the recipe, the material and the ID replace the old values.
    // Everything else carries over from the reforged item, while a newly forged one starts from
    // the defaults.
    if (const auto* reforged = process.ReforgedItem()) item = DeepCopy(*reforged);
    item.DBID = EquipmentItemDesc().DBID; // the host's database will assign one
    item.BalanceID = process.Recipe.ID;
    item.MainMaterial = process.Recipe.MainMaterialQuality();
    VillageController().CreateItemInSmithy(item, index);
    EventItemCreated.SafeInvoke(item);
}

// The item exists and the slot is already free at this point, so listeners may start a new process
// in it. True means that the process was not cancelled.
void Smithy::FinishProductionProcess(int32_t index, SmithingProcess& process) {
    EventProductionProcessFinished.SafeInvoke(*this, index, process, true);
}
