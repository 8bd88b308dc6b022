/*
 * Removes entries from the balance and checks what becomes of the things in a village that depend
 * on them. Each Possession pairs a way to remove an entry with a way to look for the dependent
 * thing. The test loads the same village with the complete balance, then with the reduced one,
 * packs it, and loads the result with the complete balance again. The thing must be hidden in
 * between, but not be lost from the packed village.
 */
#include "game/data/kinds/EffectTypes.h"
#include "servers/village/HostVillage.h"
#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/trade/KnorrStoreControllerBase.h"
#include "village/trade/PersonalOffersController.h"

#include <gtest/gtest.h>

namespace {

using ZR_Core::Managers::BalanceManager;

/// Something that the player owns, and the balance entry that it needs.
struct Possession {
    const char* Name;
    // These are plain function pointers, so the lambdas in the table can't capture anything. They
    // rely on the constants below, or load the stored village again.
    void (*LoseEntry)(TestEnvironment& environment);
    bool (*IsPresent)(const VillageController& village);
};

constexpr int32_t Card = 4711, Armour = 4712, Episode = 2;
constexpr auto Glyph = CharacterEffectType::Life01;
constexpr auto Offer = PersonalOfferType::IAPPackWeekend;

// Returns the last matching recipe, or 0 if there is none. It searches the current balance, so it
// must be called before the recipe is removed.
int32_t FindArmourRecipe() {
    int32_t found = 0;
    for (const auto& [id, recipe] : Balance().CraftingRecipes)
        if (recipe->ItemType == EquipmentItemType::Chest) found = id;
    return found;
}

/// Returns a village with all of the possessions that the test checks.
VillageSessionDesc MakeCompleteVillage() {
    VillageSessionDesc village = TestVillage::LoadStored();
    village.VillageDesc.OpenedComicEpisodes = {1, Episode};
    village.VillageDesc.Glyphs = {{3, int32_t(Glyph)}};
    const auto offer = base::Make<ZR_Core::PersonalOfferProgressDesc>();
    offer->OfferType = Offer;
    // The offer can't expire during the test, so if it is missing, that is due to the balance.
    offer->FinishTime = base::DateTime::MaxValue;
    village.VillageDesc.PersonalOffersDesc.CurrentOffers = {offer};
    village.PlayerCards.PlayerCards = {
        CardsHelper::CreateCard(Card, Balance().CardsSettings[0]->ID, CardQuality::Ordinary)};
    const auto armour = base::Make<EquipmentItemDesc>();
    // The first hero wears the armour: the item and the hero's chest slot get the same ID.
    armour->DBID = village.PlayerCharactersEquipment[0].ChestID = Armour;
    armour->BalanceID = FindArmourRecipe();
    village.PlayerCharactersEquipmentItems.Add(armour);
    return village;
}

// Table is a pointer to a member of the balance manager, so one template serves tables with
// different types of keys.
template <auto Table> void RemoveEntry(TestEnvironment& environment, auto key) {
    environment.ChangeBalance(Table, [=](auto& table) { table.Remove(key); });
}

TEST(LostEntries, HideDependentItemsUntilTheyAreRestored) {
    using Village = const VillageController&;
    const Possession possessions[] = {
        {"a card",
         [](auto& environment) {
             // The ID has to be read first. After the removal, the first element would be a
             // different card.
             const int32_t id = Balance().CardsSettings[0]->ID;
             const auto remove = [id](auto& cards) {
                 cards.RemoveAll([id](const auto& card) { return card->ID == id; });
             };
             environment.ChangeBalance(&BalanceManager::CardsSettings, remove);
             // The cards are also grouped by quality, and the card must vanish from both tables,
             // or it could still be found in one.
             environment.ChangeBalance(&BalanceManager::CardsSettingsByQuality, [=](auto& cards) {
                 for (auto& [quality, ofQuality] : cards) remove(ofQuality);
             });
         },
         [](Village village) { return village.Session.CardsController().PlayerCards().ContainsKey(Card); }},
        {"a story", [](auto& environment) { RemoveEntry<&BalanceManager::CharacterEpisodes>(environment, Episode); },
         [](Village village) { return village.IsComicEpisodeOpened(Episode); }},
        {"an offer", [](auto& environment) { RemoveEntry<&BalanceManager::PersonalOffers>(environment, Offer); },
         [](Village village) { return bool(village.PersonalOffersController->TryGetPersonalOffer(Offer)); }},
        {"a glyph",
         [](auto& environment) {
             environment.ChangeBalance(&BalanceManager::GlyphTypes,
                                       [](auto& types) { types[GlyphActivity::Active].Remove(Glyph); });
         },
         [](Village village) { return village.InventoryJunk->Glyphs().ContainsKey(Glyph); }},
        {"armour", [](auto& environment) { RemoveEntry<&BalanceManager::AllRecipes>(environment, FindArmourRecipe()); },
         [](Village village) {
             // The armour counts as present in either collection, so it must be missing from both
             // to be hidden.
             return village.InventoryEquip->Inventory().ContainsKey(Armour) ||
                    village.InventoryEquip->EquipmentItems().ContainsKey(Armour);
         }},
        {"a hero",
         [](auto& environment) {
             RemoveEntry<&BalanceManager::Characters>(environment, TestVillage::LoadStored().Characters[0].Type);
         },
         [](Village village) {
             // Loads the stored village again to get the ID of the hero whose type was removed.
             return village.Arsenal().Characters().ContainsKey(TestVillage::LoadStored().Characters[0].DBID);
         }},
    };
    const auto loadVillage = [](const VillageSessionDesc& village) {
        // The first new ID is 1,000,001, far from those of the card and the armour above.
        const auto newId = [id = 1'000'000]() mutable { return ++id; };
        const auto seasonRank = [](auto, int32_t) { return 0; };
        return base::Make<GameServers::HostVillage>(village, GameServers::HostVillageData(), newId, seasonRank);
    };
    for (const Possession& possession : possessions) {
        SCOPED_TRACE(possession.Name);
        VillageSessionDesc savedVillage;
        {
            // The reduced balance lasts until the end of this block. Only the packed village is
            // taken out of it.
            TestEnvironment environment;
            const VillageSessionDesc completeVillage = MakeCompleteVillage();
            // Without this check, a thing that was missing from the start would seem to be hidden
            // correctly.
            EXPECT_TRUE(possession.IsPresent(*loadVillage(completeVillage)->VillageController));
            possession.LoseEntry(environment);
            const auto changedVillage = loadVillage(completeVillage);
            // The regular update runs before packing, so it too has to cope with the missing entry
            // and mustn't discard what depends on it.
            changedVillage->Tick();
            EXPECT_FALSE(possession.IsPresent(*changedVillage->VillageController));
            savedVillage = changedVillage->Packed();
        }
        const TestEnvironment environment; // has the complete balance again
        EXPECT_TRUE(possession.IsPresent(*loadVillage(savedVillage)->VillageController));
    }
}

}
