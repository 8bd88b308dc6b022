/*
 * Applies, draws, buys and stores cards in a test village. The fixture gives the player a card,
 * has a bonus generated for it and applies both together with the player's choice, if the card
 * needs one. The tests then look at the heroes, the inventories or the active cards. Purchases
 * take another path: the store is filled first, and each purchase pays the current price and hands
 * over a card that the caller has created.
 */
#include "base/RecordJson.h"
#include "village/TestVillage.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"

namespace {

using namespace std::chrono_literals;
using enum CardQuality;
using testing::ElementsAre;
using testing::Pair;
using ZR_Core::Managers::BalanceManager;

// The cards' IDs in the balance.
constexpr int32_t Materials = 1, Item = 2, Dice = 3, Experience = 4, Valor = 5;

struct CardsTest : testing::Test {
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    CardsControllerBase& Cards = Village.CardsController();
    // Counts up with each card, so IDs are unique within a test and start from 1. Tests that
    // compare lists of active cards rely on this.
    int32_t LastID = 0;

    int32_t AddCard(int32_t settingsID, CardQuality quality = Ordinary) {
        Cards.AddCardToPlayer(CardsHelper::CreateCard(++LastID, settingsID, quality));
        return LastID;
    }
    // Cards such as materials need no choice and get null.
    void UseCard(int32_t id, const CardDataForApply* choice = nullptr) {
        const CardDesc& card = Cards.GetPlayerCardByID(id);
        // The bonus is a temporary object that lives until the end of this statement, which is
        // long enough for ApplyCard.
        Cards.ApplyCard(card, CardsHelper::GenerateBonus(card).Get(), choice);
    }
    void UseExperienceCard(CardQuality quality, int32_t hero) {
        // Each kind of card expects its own type of choice. ApplyCard throws if it gets that of
        // another kind.
        const auto choice = base::Make<FastExpirienceCardDataForApply>();
        choice->CharacterDBID = hero;
        UseCard(AddCard(Experience, quality), choice.Get());
    }
    void UseValorCard(int32_t hero) {
        const auto choice = base::Make<ValorCardDataForApply>();
        choice->CharacterID = hero;
        UseCard(AddCard(Valor), choice.Get());
    }
    BXList<int32_t> GetActiveCards() const {
        return Cards.ActiveCards().Values().ConvertAll([](auto& card) { return card->ID; });
    }
};

TEST_F(CardsTest, GiveGoods) {
    // Makes sure that the inventory has room for the item created below.
    Village.Environment->ChangeBalance(&BalanceManager::GeneralSettings,
                                       [](auto& settings) { settings.EquipmentSlotsCount = 100; });
    const int32_t slots = Owner.InventoryEquip->AvailableSlots();
    BXList<EquipmentItemDesc> createdItems;
    Owner.EventItemCreated += [&](const EquipmentItemDesc& item, bool) { createdItems.Add(item); };
    UseCard(AddCard(Materials));
    // New players have 40.
    const int32_t addedWood = Owner.InventoryJunk->GetMaterial(MaterialType::Wood, MaterialQuality::Trash).Count - 40;
    // The amount isn't fixed, so the test accepts a range.
    EXPECT_TRUE(20 <= addedWood && addedWood <= 40) << addedWood;
    UseCard(AddCard(Item, Legendary));
    ASSERT_EQ(createdItems.Count(), 1);
    // The quality of the card decides the material: a legendary one gives a brilliant item.
    EXPECT_EQ(createdItems[0].MainMaterial, MaterialQuality::Brilliant);
    EXPECT_EQ(Owner.InventoryEquip->AvailableSlots(), slots - 1);
    // Both cards were used up by applying them.
    EXPECT_TRUE(Cards.PlayerCards().empty());
}

/// Even the cheapest cards must not bring a hero's initial items.
TEST_F(CardsTest, MoreExpensiveOnesBringBetterItems) {
    for (const auto& kind : BalanceManager::Instance().CardsSettings) {
        // Settings of other types would make the cast below throw.
        if (kind->Type() != CardType::SomeEquipment) continue;
        int32_t best = 0;
        for (const CardQuality quality : {Ordinary, Special, Legendary}) {
            const auto& settings = dynamic_cast<const EquipmentCardSettings&>(*kind->Qualities[quality]);
            // Items are drawn at random, so a single draw would prove little.
            for (int32_t draw = 0; draw < 20; ++draw) {
                const EquipmentItemDesc item = CardsHelper::GetEquipmentItemDesc(settings, quality);
                EXPECT_FALSE(BalanceManager::Instance().AllRecipes[item.BalanceID]->DefaultItem);
                EXPECT_GT(item.GetStatModifier(), best) << kind->ID;
            }
            // One item of this quality sets the bar for the 20 draws of the next one: each special
            // item must beat an ordinary one, and each legendary item a special one.
            best = CardsHelper::GetEquipmentItemDesc(settings, quality).GetStatModifier();
        }
    }
}

TEST_F(CardsTest, ABetterCardReplacesTheActiveOneOfTheSameHero) {
    UseExperienceCard(Ordinary, 20101); // card 1
    UseExperienceCard(Ordinary, 20102); // card 2
    // This card is for another hero, so it survives when card 3 replaces card 1.
    UseExperienceCard(Special, 20101);  // card 3
    EXPECT_THAT(GetActiveCards(), ElementsAre(2, 3));
    UseExperienceCard(Ordinary, 20101); // card 4, which doesn't replace the better one
    EXPECT_THAT(GetActiveCards(), ElementsAre(2, 3, 4));
    // The lookup takes the quality into account and finds card 4, although the better card 3 is
    // active for the same hero.
    EXPECT_EQ(Cards.TryGetActiveCardByType(Experience, Ordinary, 20101)->ID, 4);
    // The special card belongs to hero 20101, so there is none for 20102.
    EXPECT_FALSE(Cards.TryGetActiveCardByType(Experience, Special, 20102));
    Village.AdvanceTime(2h); // the last moment still counts
    EXPECT_THAT(GetActiveCards(), ElementsAre(2, 3, 4));
    // Ordinary cards last two hours, so one second later cards 2 and 4 are gone. The special card
    // lasts longer.
    Village.AdvanceTime(1s);
    EXPECT_THAT(GetActiveCards(), ElementsAre(3));
}

TEST_F(CardsTest, TheLevelOfTheDrakkarLimitsValor) {
    CharacterDesc& hero = *Owner.Arsenal().Characters()[20101];
    const int32_t maximum = BalanceManager::Instance().GetCharacterMaxValorByDrakar(Owner.Drakkar().Level());
    // Each pair holds the valor before and after. A card adds 200, but not beyond the maximum:
    // from 10 below it, only 10 are added. Valor that is already above the maximum stays as it is
    // and isn't cut.
    const int32_t cases[][2] = {
        {150, 350}, {maximum - 10, maximum}, {maximum, maximum}, {maximum + 500, maximum + 500}};
    for (const auto& [before, after] : cases) {
        hero.Valor = before;
        UseValorCard(hero.DBID);
        EXPECT_EQ(hero.Valor, after) << before;
    }
}

TEST_F(CardsTest, BetterDiceReplaceEarlierOnes) {
    Arsenal& arsenal = Owner.Arsenal();
    arsenal.AddCharacterLevelUp({20101, /*Level*/ 2, 3, 3, 3, 3}); // all four dice show 3
    RethrowDiceCardDataForApply choice;
    choice.ThrowMode = ThrowMode::Damage;
    choice.CharacterID = 20101;
    choice.Level = 2;
    // The choice is valid because the hero has stored dice for level 2.
    ASSERT_EQ(CardsHelper::GetApplyError(Village, &choice), ApplyCardError::NoError);
    const CardDesc& card = Cards.GetPlayerCardByID(AddCard(Dice));
    const auto bonus = CardsHelper::GenerateBonus(card);
    // The bonus of a dice card has this type, so the cast needs no check.
    auto& dice = static_cast<RethrowDiceCardBonusData&>(*bonus);
    while (dice.DamageDiceValue != 6) CardsHelper::ThrowDice(dice, choice.ThrowMode);
    // Only the die of the chosen mode is thrown, so the others still hold 0.
    EXPECT_EQ(dice.HealthDiceValue, 0);
    const int32_t damage = arsenal.Characters()[20101]->DamageIncrement;
    Cards.ApplyCard(card, bonus.Get(), &choice);
    // The 6 replaces the stored 3, so the hero gains the difference.
    EXPECT_EQ(arsenal.Characters()[20101]->DamageIncrement, damage + 3);
}

TEST_F(CardsTest, InvalidChoicesDoNotUseUpTheCard) {
    const int32_t id = AddCard(Valor);
    const auto bonus = CardsHelper::GenerateBonus(Cards.GetPlayerCardByID(id));
    // This choice belongs to experience cards, while the card is one for valor. The loop tries it
    // and then null.
    const FastExpirienceCardDataForApply choiceForAnotherCard;
    for (const CardDataForApply* choice : {static_cast<const CardDataForApply*>(&choiceForAnotherCard), {}})
        EXPECT_THROW(Cards.ApplyCard(Cards.GetPlayerCardByID(id), bonus.Get(), choice), base::ArgumentException);
    // The choice has the right type but names no hero of the player.
    const ValorCardDataForApply choiceWithoutHero;
    EXPECT_THROW(Cards.ApplyCard(Cards.GetPlayerCardByID(id), bonus.Get(), &choiceWithoutHero),
                 base::KeyNotFoundException);
    // An empty card has no known type to apply.
    EXPECT_THROW(Cards.ApplyCard({}, nullptr, nullptr), base::NotImplementedException);
    // The card is still there, so ApplyCard must check the choice before it removes the card.
    EXPECT_TRUE(Cards.PlayerCards().ContainsKey(id));
}

TEST_F(CardsTest, ChoicesAreChecked) {
    // The lambda keeps the concrete type of the choice, and its copy lives until the check is
    // done.
    const auto getError = [&]<class T>(T choice) { return CardsHelper::GetApplyError(Village, &choice); };
    const auto makeNameChoice = [](std::string name) {
        RenameCardDataForApply choice;
        choice.NewName = std::move(name);
        return choice;
    };
    // An empty choice names no hero and gets the general error.
    EXPECT_EQ(getError(ValorCardDataForApply()), ApplyCardError::CommonError);
    EXPECT_EQ(getError(RethrowDiceCardDataForApply()), ApplyCardError::CommonError);
    EXPECT_EQ(getError(makeNameChoice("Astrid")), ApplyCardError::NoError);
    // This name is well formed but reserved as the default, so it has an error of its own.
    EXPECT_EQ(getError(makeNameChoice("Player")), ApplyCardError::CannotSetDefaultName);
    EXPECT_EQ(getError(makeNameChoice("?")), ApplyCardError::WrongPlayerName);
}

TEST_F(CardsTest, EachCopyIsMoreExpensive) {
    Village.Environment->ChangeBalance(&BalanceManager::KnorrStoreBalanceDesc, [](auto& store) {
        for (const CardQuality quality : {Special, Legendary}) {
            store.CardsBalanceDesc.CardMaxBoughtCountByQuality.Set(quality, 3);
            // Each copy already bought adds half of the base price. The third copy thus costs 1 +
            // 2 * 0.5 = 2 times as much as the first.
            store.CardsBalanceDesc.CardCostMultiplierSettings.Set(quality, 0.5f);
        }
    });
    EXPECT_EQ(VillageStoreCard({Materials, Special, 1}).SilverCost(), 2 * 1200); // the last of three copies
    // The last number is the count of copies left. With nine left of three, the count of bought
    // ones would be negative, so the price stays at its base instead of falling below it.
    EXPECT_EQ(VillageStoreCard({Materials, Special, 9}).SilverCost(), 1200)
        << "a stored card may have more copies than the balance allows now";
    Owner.ChangeResourceCount(ResourceType::Premium, 800, ResourceChangeReason::Clan); // the player now has 1000
    // The last argument is the number of paid refreshes, which raises the cost of the next one.
    Cards.UpdateStoreCards({VillageStoreCard(Materials, Legendary).Desc()}, {}, 2);
    // The reference stays in use across the purchases and shows the new price after each.
    const VillageStoreCard& card = *Cards.StoreCards().begin()->Value;
    EXPECT_EQ(card.ID(), 5 << 16 | 3); // its type and quality
    // The base price is 75. The second copy costs 112.5, rounded down, and the third 150.
    for (const int32_t gold : {75, 112, 150}) {
        EXPECT_EQ(card.PremiumCost(), gold);
        Cards.BuyCard(card.ID(), CardsHelper::CreateCard(++LastID, Materials, Legendary), CardCostType::Premium);
    }
    EXPECT_EQ(Owner.Gold(), 1000 - 75 - 112 - 150);
    // Nothing is left to buy, and the price stays at that of the last copy.
    EXPECT_EQ(card.PremiumCost(), 150);
    EXPECT_THROW(Cards.BuyCard(card.ID(), {}, CardCostType::Premium), base::InvalidOperationException);
    // A purchase needs a definite way to pay. The mode is checked before the stock, since the card
    // is sold out here as well.
    EXPECT_THROW(Cards.BuyCard(card.ID(), {}, CardCostType::PremiumOrSilver), base::ArgumentException);
    // The two failed purchases took no gold.
    EXPECT_EQ(Owner.Gold(), 663);
    EXPECT_EQ(Cards.RefreshCost(), 200 + 2 * 200); // after two paid refreshes
}

TEST_F(CardsTest, BothCurrenciesMayBeMissing) {
    Cards.UpdateStoreCards({VillageStoreCard(Materials, Special).Desc()}, {}, 0); // 20 gold or 1200 silver
    // Returns the sum of 1 for missing gold and 2 for missing silver.
    const auto getRefusal = [&](int32_t gold, int32_t silver, CardCostType mode) {
        // Adds the difference, which may be negative, so that the player has exactly the wanted
        // amount.
        Owner.ChangeResourceCount(ResourceType::Premium, gold - Owner.Gold(), ResourceChangeReason::Clan);
        Owner.ChangeResourceCount(ResourceType::Silver, silver - Owner.Silver(), ResourceChangeReason::Clan);
        return static_cast<int32_t>(Cards.IsBuyCardAllowed(Cards.StoreCards().begin()->Key, mode));
    };
    EXPECT_EQ(getRefusal(20, 1200, CardCostType::PremiumAndSilver), 0);
    EXPECT_EQ(getRefusal(19, 1200, CardCostType::PremiumAndSilver), 1);
    EXPECT_EQ(getRefusal(20, 1199, CardCostType::PremiumAndSilver), 2);
    // Both shortages are reported together: 1 + 2.
    EXPECT_EQ(getRefusal(19, 1199, CardCostType::PremiumAndSilver), 3);
    // Missing silver doesn't matter when the player pays with gold.
    EXPECT_EQ(getRefusal(20, 0, CardCostType::Premium), 0);
    EXPECT_THROW(getRefusal(20, 0, CardCostType::PremiumOrSilver), base::ArgumentException);
}

TEST_F(CardsTest, RandomCardsAreOfDifferentTypes) {
    // The map is sorted by card type, so the expected pairs below follow the order of the enum.
    const auto countTypes = [](const BXDictionary<CardQuality, int32_t>& wanted, int32_t maxOfOneType) {
        std::map<CardType, int32_t> types;
        for (const auto& card : CardsHelper::GetRandomCards(wanted, maxOfOneType))
            types[BalanceManager::Instance().GetCardSettings(card.SettingsID)->Type()]++;
        return types;
    };
    // Three cards with at most one of a type must have three types.
    EXPECT_EQ(countTypes({{Ordinary, 3}}, 1).size(), 3);
    // 24 cards are wanted, but five types with two cards each allow only 10. The limit holds
    // across the qualities, and the rest is left out without an error.
    EXPECT_THAT(countTypes({{Ordinary, 4}, {Special, 20}}, 2),
                ElementsAre(Pair(CardType::Material, 2), Pair(CardType::SomeEquipment, 2),
                            Pair(CardType::RethrowDice, 2), Pair(CardType::FastExpirience, 2),
                            Pair(CardType::AddValor, 2)));
    // A limit of zero must end the drawing at once with no cards.
    EXPECT_TRUE(countTypes({{Ordinary, 3}}, 0).empty());
}

TEST_F(CardsTest, AStoredVillageKeepsAllCards) {
    // With the calls below, the village has an active card, an unused one and one in the store, so
    // that each collection is stored.
    UseExperienceCard(Special, 20101);
    AddCard(Materials, Legendary);
    // Card 4711 isn't in the balance, so the store skips it.
    Cards.UpdateStoreCards({{.SettingsID = 4711}, VillageStoreCard(Dice, Special).Desc()}, GameTime().AddHours(3), 5);
    const TestVillage another(Village.Save());
    // Equal texts show that loading and saving again loses nothing.
    EXPECT_EQ(base::RecordText(another.Save()), base::RecordText(Village.Save()));
    // Seven hours are more than a special card lasts. Expired cards are removed by the update, so
    // the other village still lists its own.
    Village.AdvanceTime(7h); // updates only this village
    EXPECT_TRUE(Cards.ActiveCards().empty());
    EXPECT_EQ(another.CardsController().ActiveCards().size(), 1);
    EXPECT_EQ(another.CardsController().StoreCards().size(), 1);
}

}
