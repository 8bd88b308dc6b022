/*
 * Checks how equipment moves between the heroes, the unequipped stock and the default items, and
 * how the locket follows the glyph counts. Each test gets a fresh village from the fixture, whose
 * handlers write the item events down as short texts, so a test can compare what was reported and
 * in which order. Items enter through AddItem, and the results are read back by hero and slot. The
 * heroes are references into the village's own data, so their Metascore shows what the inventory
 * has just calculated.
 */
#include "village/items/InventoryEquip.h"

#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryJunk.h"

namespace {

using testing::ElementsAre;
using ZR_Core::Managers::BalanceManager;
using enum CharacterSlotType;

/// By default, Orm has a helmet (20202), a sword (20203) and a shield (20204), and Brand has a two-handed axe (20219).
/// Recipe 1 makes a sword, and recipe 6 a two-handed axe.
struct InventoryEquipTest : testing::Test {
    // Must stay the first member: the references below are initialised from it, in the order of
    // declaration.
    TestVillage Village;
    InventoryEquip& Items = *Village.VillageController->InventoryEquip;
    CharacterDesc& Orm = *Village.VillageController->Arsenal().Characters()[20101];
    CharacterDesc& Brand = *Village.VillageController->Arsenal().Characters()[20105];
    // Holds the reported events in the order of their arrival, such as "Orm has 1" when he puts
    // item 1 on.
    BXList<std::string> Events;

    InventoryEquipTest() {
        Items.EventItemEquipped += [this](CharacterDesc& hero, EquipmentItemDesc& item, bool) {
            Events.Add(hero.Name + " has " + base::ToText(item.DBID));
        };
        Items.EventItemUnequipped += [this](CharacterDesc& hero, EquipmentItemDesc& item, bool) {
            Events.Add(hero.Name + " lacks " + base::ToText(item.DBID));
        };
        Items.EventItemDestroyed += [this](EquipmentItemDesc& item) { Events.Add("no " + base::ToText(item.DBID)); };
    }
    // Returns the inventory's own entry, found again by its ID, because the local item ends with
    // this call.
    const EquipmentItemDesc& AddItem(int32_t dbid, int32_t recipe) {
        EquipmentItemDesc item;
        item.DBID = dbid;
        item.BalanceID = recipe;
        item.MainMaterial = MaterialQuality::Brilliant;
        Items.AddUnequippedItemToInventory(item, /*usesReservedSlot*/ false);
        return *Items.GetItem(dbid);
    }
    int32_t GetWornItem(const CharacterDesc& hero, CharacterSlotType slot) const {
        return Items.GetEquippedItem(hero.DBID, slot)->DBID;
    }
};

TEST_F(InventoryEquipTest, DefaultItemsNeedNoSpaceAndCanBeWornAgain) {
    const int32_t metascore = Orm.Metascore;
    Items.EquipItem(Orm, AddItem(1, 1), RightWeapon, /*needSave*/ true);
    // Item 1 has left the stock for Orm's hand, and the default sword that it replaced isn't
    // counted as unequipped, so it can't fill up a slot.
    EXPECT_EQ(Items.UnequippedItemsCount(), 0);
    EXPECT_GT(Orm.Metascore, metascore);
    Items.EquipItem(Orm, AddItem(2, 1), RightWeapon, /*needSave*/ true);
    Items.EquipItem(Orm, *Items.GetDefaultItem(20101, RightWeapon), RightWeapon, /*needSave*/ true); // takes off item 2
    // The new item is reported before the old one that it replaces. Taking off the default sword
    // for item 1 reports nothing, so there is no "Orm lacks 20203".
    EXPECT_THAT(Events, ElementsAre("Orm has 1", "Orm has 2", "Orm lacks 1", "Orm has 20203", "Orm lacks 2"));
    EXPECT_TRUE(Items.HasUnequippedItem(1) && Items.HasUnequippedItem(2) && Items.HasEquippedItem(20203));
}

TEST_F(InventoryEquipTest, ATwoHandedWeaponIsInBothHands) {
    Items.UpdateCharacterMetascore(Brand); // isn't calculated when the village is loaded
    const int32_t metascore = Brand.Metascore;
    // Only the left hand is named here, yet the next check finds the axe in the right hand too.
    Items.EquipItem(Brand, AddItem(1, 6), LeftWeapon, /*needSave*/ true);
    EXPECT_EQ(GetWornItem(Brand, RightWeapon), 1);
    EXPECT_GT(Brand.Metascore, metascore);
    // Destroying a worn item brings the default axe back to both hands. The only event is "no 1",
    // without a "Brand lacks 1" before it.
    Items.DestroyItem(1);
    EXPECT_EQ(Brand.Metascore, metascore);
    EXPECT_EQ(GetWornItem(Brand, RightWeapon), 20219);
    EXPECT_EQ(GetWornItem(Brand, LeftWeapon), 20219);
    EXPECT_THAT(Events, ElementsAre("Brand has 1", "no 1"));
}

TEST_F(InventoryEquipTest, SwappingKeepsDefaultItems) {
    CharacterDesc& hakon = *Village.VillageController->Arsenal().Characters()[20106]; // a swordsman like Orm
    Items.EquipItem(Orm, AddItem(1, 1), RightWeapon, /*needSave*/ true);
    Items.SwapItems(Orm, hakon, RightWeapon, RightWeapon, /*needSave*/ true);
    // Orm gets his own default sword back, not Hakon's. Default items stay with their heroes, and
    // only item 1 changes hands.
    EXPECT_EQ(GetWornItem(Orm, RightWeapon), 20203);
    EXPECT_EQ(GetWornItem(hakon, RightWeapon), 1);
}

TEST_F(InventoryEquipTest, AnUnknownItemChangesNothing) {
    EXPECT_THROW(AddItem(0, 1), base::Exception);
    // This item was never added to the inventory, so it can't be put on.
    EXPECT_THROW(Items.EquipItem(Orm, EquipmentItemDesc(), Helmet, /*needSave*/ true), base::Exception);
    EXPECT_THROW(Items.DestroyItem(7), base::Exception);
    EXPECT_EQ(GetWornItem(Orm, Helmet), 20202);
    // The failing calls must throw before they report anything, or listeners would show a change
    // that never took place.
    EXPECT_TRUE(Events.empty());
}

TEST_F(InventoryEquipTest, ItemsThatTheHostHasLostAreReplacedByDefaults) {
    VillageSessionDesc saved;
    // Takes a copy of the current state, which the loops below change before it is loaded again.
    Items.Pack(saved);
    // Brand's left hand is emptied in the default list as well as in the worn one, so 20219 can
    // only come from the axe that is still listed for the right hand.
    for (auto& equipment : saved.PlayerCharactersDefaultEquipment)
        if (equipment.CharacterID == Brand.DBID) equipment.LeftWeaponID = 0;
    for (auto& equipment : saved.PlayerCharactersEquipment) {
        if (equipment.CharacterID == Brand.DBID) equipment.LeftWeaponID = 0;
        // No item has the ID 7, so Orm must fall back to his default helmet.
        if (equipment.CharacterID == Orm.DBID) equipment.HelmetID = 7;
    }
    // The village has already initialised the inventory, so the old state has to go before the
    // changed one is loaded.
    Items.DeInit();
    Items.Init(saved);
    EXPECT_EQ(GetWornItem(Brand, LeftWeapon), 20219);
    EXPECT_EQ(GetWornItem(Orm, Helmet), 20202);
}

TEST_F(InventoryEquipTest, ASlotIsReservedForAnItemThatTheHostSends) {
    // With a single slot, one reservation is enough to fill the inventory.
    Village.Environment->ChangeBalance(&BalanceManager::GeneralSettings,
                                       [](auto& settings) { settings.EquipmentSlotsCount = 1; });
    EXPECT_TRUE(Items.HasAvailableSlot());
    // The item doesn't exist yet, but its slot is taken from now on, so nothing else can use it
    // before the item arrives.
    Village.VillageController->CreateItemInSmithy({}, /*processID*/ 0);
    EXPECT_FALSE(Items.HasAvailableSlot());
    EquipmentItemDesc item;
    item.DBID = 1;
    // The item takes over the reserved slot: unequipped items go from 0 to 1, and reservations
    // from 1 to 0. Otherwise, it would count twice.
    Items.AddUnequippedItemToInventory(item, /*usesReservedSlot*/ true);
    EXPECT_EQ(Items.UnequippedItemsCount(), 1);
    EXPECT_EQ(Items.ReservedSlots(), 0);
}

TEST_F(InventoryEquipTest, ADismissedHeroTakesTheirItemsAlong) {
    // Counted before item 1 is added. Adding it makes itemCount + 1, and dismissing Brand removes
    // four items, which leaves itemCount - 3.
    const size_t itemCount = Items.EquipmentItems().size();
    Items.EquipItem(Brand, AddItem(1, 6), RightWeapon, /*needSave*/ true);
    Items.DestroyCharacterEquipment(Brand.DBID);
    EXPECT_EQ(Items.EquipmentItems().size(), itemCount - 3); // the hero's default helmet, armour and axe
    EXPECT_FALSE(Items.HasItem(1));
    EXPECT_FALSE(Items.IsDefaultItem(20219));
}

/// The locket holds the glyphs for battles: by default, five each of the types 101, 104 and 107.
TEST_F(InventoryEquipTest, TheLocketShowsTheRemainingGlyphs) {
    InventoryJunk& junk = *Village.VillageController->InventoryJunk;
    EXPECT_EQ(Items.LocketGlyphs()[0]->Count(), 5);
    junk.AddGlyphs(Items.LocketGlyphs()[0]->BalanceID(), 1);
    EXPECT_EQ(Items.LocketGlyphs()[0]->Count(), 6) << "a new glyph is in the locket immediately";
    // Brings the count back to 5, from which the battle below subtracts.
    junk.RemoveGlyphs(Items.LocketGlyphs()[0]->BalanceID(), 1);
    VillageActionBattleUsedData used;
    // The player has fewer glyphs of type 104, and none of type 110.
    used.UsedGlyphs = {{.Count = 2, .BalanceID = 101}, {.Count = 9, .BalanceID = 104}, {.Count = 1, .BalanceID = 110}};
    // Of type 101, 5 - 2 = 3 remain. The 9 of type 104 exceed the 5 in stock, so that type runs
    // out and its locket slot becomes empty. Type 110 is passed over without an exception.
    Village.ProcessAction({20001, base::Make<VillageActionBattleUsedData>(used)}); // the player's account
    EXPECT_EQ(Items.LocketGlyphs()[0]->Count(), 3);
    EXPECT_FALSE(Items.LocketGlyphs()[1]);
    EXPECT_EQ(junk.Glyphs().size(), 2);
    // Empties the last slot by hand, while the middle one is empty because its glyphs ran out.
    // Both must be packed as NoEffect.
    Items.SetLocketGlyph(2, nullptr);
    const LocketDesc locket = Items.GetLocketDesc();
    EXPECT_EQ(static_cast<int32_t>(locket.Slot1Type), 101);
    EXPECT_EQ(locket.Slot2Type, NoEffect);
    EXPECT_EQ(locket.Slot3Type, NoEffect);
    // The slots are numbered from 0 to 2.
    EXPECT_THROW(Items.SetLocketGlyph(3, nullptr), base::ArgumentOutOfRangeException);
}

}
