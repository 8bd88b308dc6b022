/*
 * Follows the Smithy from the check of a recipe to the finished item, including reforging,
 * cancelling, full inventories and the purchase of smiths. Starting a process takes the silver and
 * materials at once; the item appears when the clock has passed the crafting time and the village
 * is updated. The fixture writes both kinds of event to Log, which lets the tests check their
 * order as well as their number. Saved villages are loaded again to show that running processes
 * continue.
 */
#include "village/buildings/Smithy.h"

#include "game/data/kinds/EffectTypes.h"
#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/trade/KnorrEquipmentControllerBase.h"
#include "village/trade/KnorrStoreControllerBase.h"

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;
using ForgeReason = Smithy::NotAllowedToStartForgeReason;

/// Two smiths, and a sword that needs 10 metal, 4 wood, 100 silver and a minute.
struct SmithyTest : testing::Test {
    // Owner and Building refer to objects inside Village, which is why Village is declared before
    // them.
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    Smithy& Building = Owner.Smithy();
    // The first material is the main one, whose quality the item takes over. It names no type and
    // is paid in metal, the type that CountMetal looks at.
    RecipeDesc SwordRecipe{.ID = 900,
                           .Rank = 1,
                           .Materials = {{.Quality = MaterialQuality::Ordinary, .Count = 10},
                                         {.Type = MaterialType::Wood, .Quality = MaterialQuality::Trash, .Count = 4}}};
    BXList<std::string> Log;

    SmithyTest() {
        // Two smiths allow two processes to run at the same time. Tests that need a different
        // number overwrite this value.
        Building.MaxProcessesCount = 2;
        Village.Environment->ChangeBalance(&BalanceManager::CraftingRecipes, [this](auto& recipes) {
            recipes.Set(900, ZR_Core::MakeRecord(SwordRecipe));
        });
        Village.Environment->ChangeBalance(&BalanceManager::CraftingCosts, [](auto& costs) {
            costs = {{EquipmentCraftingType::Small, {{1, 100}}}};
        });
        // The times are in seconds. Both qualities that the tests forge with need the same 60.
        Village.Environment->ChangeBalance(&BalanceManager::CraftingTimes, [](auto& times) {
            times = {{EquipmentCraftingType::Small,
                      {{MaterialQuality::Trash, {{1, 60}}}, {MaterialQuality::Ordinary, {{1, 60}}}}}};
        });
        Building.EventItemCreated += [this](const EquipmentItemDesc& item) {
            Log.Add(base::Format("{0} {1}", item.BalanceID, item.MainMaterial));
        };
        // An item that is finished logs its creation first and then "done" with the index of the
        // process. A cancelled process logs one entry and creates no item.
        Building.EventProductionProcessFinished +=
            [this](VillageBuilding&, int32_t index, ProductionProcess&, bool isDone) {
                Log.Add((isDone ? "done " : "cancelled ") + base::ToText(index));
            };
    }
    int32_t CountMetal(MaterialQuality quality) const {
        return Owner.InventoryJunk->GetMaterial(MaterialType::Metal, quality).Count;
    }
    void StartForging() { Building.StartProductionProcess(SwordRecipe, Village.Environment->UtcNow(), /*discount*/ 0); }
    /// Adds a sword of trash quality, with ID 7, to the player's items.
    const EquipmentItemDesc& AddOldSword() {
        // The main material isn't set, which leaves trash quality. The glyph and the unique flag
        // differ from what a newly forged sword would have, so that a test can see whether
        // reforging carries them over.
        EquipmentItemDesc item;
        item.DBID = 7;
        item.BalanceID = 900;
        item.IsUnique = true;
        item.GlyphSlots[0]->GlyphType = CharacterEffectType::Life01;
        Owner.InventoryEquip->AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
        return *Owner.InventoryEquip->GetItem(7);
    }
};

TEST_F(SmithyTest, ForgingIsPaidAtOnceAndTakesTime) {
    const int32_t silver = Owner.Silver(), metal = CountMetal(MaterialQuality::Ordinary);
    StartForging();
    EXPECT_EQ(Owner.Silver(), silver - 100);
    EXPECT_EQ(CountMetal(MaterialQuality::Ordinary), metal - 10);
    // A running process blocks the upgrade. The second method ignores processes and shows that
    // nothing else stands in the way.
    EXPECT_FALSE(Building.IsUpgradeAvailable());
    EXPECT_TRUE(Building.IsUpgradeAvailableWithoutProcessesCount());

    // Saved while the sword is being forged, so this village has to finish the same process by
    // itself. AdvanceTime updates Village but not this one, hence the separate Tick below.
    TestVillage nextSession(Village.Save());
    int32_t created = 0;
    nextSession.VillageController->Smithy().EventItemCreated += [&](const EquipmentItemDesc&) { created++; };
    // One second short of the minute, nothing may be finished yet. The next second completes it.
    Village.AdvanceTime(59s);
    EXPECT_THAT(Log, IsEmpty());
    Village.AdvanceTime(1s);
    EXPECT_THAT(Log, ElementsAre("900 Ordinary", "done 0"));
    nextSession.Tick(); // both villages use the same clock
    EXPECT_EQ(created, 1);
}

/// A discount only applies to the main material. The player's title saves 10% of each material, rounded down: none of
/// the 4 wood. Reforging needs only the main material, and nothing if the quality stays the same.
TEST_F(SmithyTest, DiscountsAndReforgingSaveMaterials) {
    const EquipmentItemDesc& oldSword = AddOldSword();
    const auto getRequiredCounts = [&](float discount, const EquipmentItemDesc* reforged) {
        return Building.GetTotalRequiredMaterials(SwordRecipe, discount, reforged)
            .ConvertAll([](const MaterialDesc& material) { return material.Count; });
    };
    // A quarter off 10 metal leaves 7.5, which becomes 8. The wood stays at 4.
    EXPECT_THAT(getRequiredCounts(0.25f, nullptr), ElementsAre(8, 4));
    EXPECT_THAT(getRequiredCounts(0, &oldSword), ElementsAre(10));
    Village.Environment->ChangeBalance(&BalanceManager::VIPStatuses, [](auto& statuses) {
        statuses = {{VIPStatus::Jarl, ZR_Core::MakeRecord(VIPStatusDesc{.VIPStatus = VIPStatus::Jarl,
                                                                        .SmithyCraftMaterialsModifier = 0.1f,
                                                                        .VIPPointsMaxCount = 1000})}};
    });
    // The title saves 1 metal, a tenth of the full 10, so 8 becomes 7. A tenth of the reduced 8
    // would be rounded down to nothing. For the wood, 0.4 is rounded down to 0.
    EXPECT_THAT(getRequiredCounts(0.25f, nullptr), ElementsAre(7, 4));
    // The old sword is of trash quality too, so the main material no longer changes and the list
    // is empty.
    SwordRecipe.Materials[0].Quality = MaterialQuality::Trash;
    EXPECT_THAT(getRequiredCounts(0, &oldSword), IsEmpty());
}

TEST_F(SmithyTest, AllObstaclesAreReported) {
    // Works on a copy of the recipe, so the quality tried in one call doesn't affect the next. As
    // the reasons are flags, the check must go on after the first obstacle and collect the others.
    const auto getReason = [&](MaterialQuality quality, const EquipmentItemDesc* reforged = nullptr) {
        ForgeReason reason{};
        RecipeDesc recipe = SwordRecipe;
        recipe.Materials[0].Quality = quality;
        EXPECT_EQ(Building.IsProductionAllowed(recipe, quality, reason, /*discount*/ 0, reforged),
                  reason == ForgeReason::Undefined);
        return reason;
    };
    EXPECT_EQ(getReason(MaterialQuality::Ordinary), ForgeReason::Undefined);
    EXPECT_EQ(getReason(MaterialQuality::Any), ForgeReason::MaterialSlotIsEmpty);
    EXPECT_EQ(getReason(MaterialQuality::Brilliant),
              ForgeReason::MaterialsNotAvailable | ForgeReason::MaterialQualityNotAvailable);
    EXPECT_EQ(getReason(MaterialQuality::Trash, &AddOldSword()), ForgeReason::EqualToReforgingItem);
    // Without smiths no process can start. This obstacle remains for the following check, which
    // expects it together with the missing silver.
    Building.MaxProcessesCount = 0;
    EXPECT_EQ(getReason(MaterialQuality::Trash), ForgeReason::NoneOfTheSmithsAvailable);
    // ChangeResourceCount takes a difference, not a new total. This one leaves 99 silver, one less
    // than the sword costs.
    Owner.ChangeResourceCount(ResourceType::Silver, 99 - Owner.Silver(), {});
    EXPECT_EQ(getReason(MaterialQuality::Trash), ForgeReason::NoneOfTheSmithsAvailable | ForgeReason::NotEnoughMoney);

    // Iterates over a copy of the dictionary, because removing glyphs changes the inventory during
    // the loop.
    for (const auto& [type, glyph] : BXDictionary(Owner.InventoryJunk->Glyphs()))
        Owner.InventoryJunk->RemoveGlyphs(type, glyph->Count());
    EXPECT_TRUE(Building.IsRecipeCraftableButGlyphNotAvailable(SwordRecipe));
    EXPECT_EQ(SwordRecipe.MainMaterialQuality(), MaterialQuality::Ordinary) << "the check mustn't change the recipe";
}

TEST_F(SmithyTest, FinishedItemsWaitForSpace) {
    Village.Environment->ChangeBalance(&BalanceManager::GeneralSettings,
                                       [](auto& settings) { settings.EquipmentSlotsCount = 1; });
    // Two swords need 20 metal. This adds the share of the second one.
    Owner.InventoryJunk->AddMaterials(MaterialType::Metal, MaterialQuality::Ordinary, 10);
    StartForging();
    StartForging();
    // Both processes are long past their minute, but the single equipment slot has room for the
    // first sword only. The second stays in its process and is counted as waiting.
    Village.AdvanceTime(1h);
    EXPECT_THAT(Log, ElementsAre("900 Ordinary", "done 0"));
    EXPECT_EQ(Building.NotFinishedBecauseOfSlots(), 1);
    EXPECT_NE(Building.FindUpgradeObstacle(), VillageBuilding::UpgradeObstacle::ProductionRunning)
        << "a finished item is no obstacle";
    // The new slot doesn't finish the waiting process by itself, since the village isn't updated
    // in between. The purchase is therefore checked while the sword still needs the slot.
    Village.Environment->ChangeBalance(&BalanceManager::GeneralSettings,
                                       [](auto& settings) { settings.EquipmentSlotsCount = 2; });
    EXPECT_EQ(Village.KnorrStoreController->KnorrEquipmentController->CanBuy({}), BuyFromKnorrError::NoSlotsAvailable)
        << "the free slot is reserved for the forged item";
    Building.SyncFinishProductionProcess(1); // the host had space for it
    EXPECT_THAT(Log, ElementsAre("900 Ordinary", "done 0", "900 Ordinary", "done 1"));
    // Finishing removed the process, so its index is unknown the second time.
    EXPECT_THROW(Building.SyncFinishProductionProcess(1), base::KeyNotFoundException);
}

TEST_F(SmithyTest, AReforgedItemKeepsItsGlyphsOrIsReturned) {
    InventoryEquip& inventory = *Owner.InventoryEquip;
    // A copy, because the event passes a reference and the test looks at the item later.
    EquipmentItemDesc createdItem;
    Building.EventItemCreated += [&](const EquipmentItemDesc& item) { createdItem = item; };
    // The old sword leaves the inventory as soon as reforging starts. It is looked up by its ID in
    // each call, since cancelling puts it back in between.
    const auto startReforging = [&] {
        Building.StartReforgingProcess(SwordRecipe, *inventory.GetItem(7), Village.Environment->UtcNow(),
                                       /*discount*/ 0);
        EXPECT_FALSE(inventory.HasItem(7));
    };
    AddOldSword();
    startReforging();
    Building.CancelProductionProcess(0);
    EXPECT_THAT(Log, ElementsAre("cancelled 0"));
    ASSERT_TRUE(inventory.HasUnequippedItem(7));

    // Makes sure that the second attempt can be paid, whatever the cancelled one gave back.
    Owner.InventoryJunk->AddMaterials(MaterialType::Metal, MaterialQuality::Ordinary, 10);
    startReforging();
    // Takes off the full 60 seconds. Advancing by 0 seconds then updates the village without
    // moving the clock, and the process ends. Its index is 0 again, because the cancelled process
    // freed it.
    Building.ReduseProcessTime(0, 60);
    Village.AdvanceTime(0s);
    EXPECT_EQ(createdItem.DBID, -1); // the host will assign one
    // The quality comes from the recipe, while the unique flag and the glyph come from the old
    // sword.
    EXPECT_EQ(createdItem.MainMaterial, MaterialQuality::Ordinary);
    EXPECT_TRUE(createdItem.IsUnique);
    EXPECT_EQ(createdItem.GlyphSlots[0]->GlyphType, CharacterEffectType::Life01);
}

TEST_F(SmithyTest, EachSmithHasAPriceUntilThereAreNoMore) {
    Smithy::NotAllowedToBuySmithReason reason{};
    // Three smiths exist in total and the fixture starts with two, so there is exactly one left to
    // buy.
    Village.Environment->ChangeBalance(&BalanceManager::SmithCosts, [](auto& costs) {
        costs.Clear();
        for (int32_t id = 1; id <= 3; ++id)
            costs.Add(id, ZR_Core::MakeRecord(SmithCostBalanceDesc{.ID = id, .Cost = 200}));
    });
    ASSERT_TRUE(Building.IsBuySmithAllowed(reason));
    Building.BuySmith();
    EXPECT_EQ(Owner.Gold(), 0) << "the player had exactly the price";
    // The player has no gold now either, but the reached maximum is the reason that is reported.
    // Going back to two smiths makes the third one available again and brings the missing gold to
    // light.
    EXPECT_FALSE(Building.IsBuySmithAllowed(reason));
    EXPECT_EQ(reason, Smithy::NotAllowedToBuySmithReason::MaxCountReached);
    Building.MaxProcessesCount = 2;
    EXPECT_FALSE(Building.IsBuySmithAllowed(reason));
    EXPECT_EQ(reason, Smithy::NotAllowedToBuySmithReason::NotEnoughMoney);
}

TEST_F(SmithyTest, ForgingIsKeptWhenItsRecipeIsRemoved) {
    StartForging();
    // Saved while the recipe still exists, then loaded and saved without it. The process must keep
    // the recipe's ID even though the ID can't be looked up.
    const VillageSessionDesc stored = Village.Save();
    Village.Environment->ChangeBalance(&BalanceManager::CraftingRecipes, [](auto& recipes) { recipes.Remove(900); });
    const VillageSessionDesc reloaded = TestVillage(stored).Save();
    EXPECT_EQ(reloaded.VillageDesc.SmithyDesc.Processes[0].RecipeDescID, 900);
}

}
