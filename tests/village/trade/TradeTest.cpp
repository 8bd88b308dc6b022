/*
 * Plays through trading in a test village: exchanging crafting currencies, discounts on heroes, a
 * trader's equipment and personal offers. Each test builds its own village, acts through a
 * controller or a balance change and compares the resulting prices, errors and dates with fixed
 * values. Within a test the steps share that village, so the order of rows and calls matters:
 * currencies spent by one row are missing in the next, and a viewed offer keeps lowering prices
 * until it is deregistered.
 */
#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"
#include "village/trade/KnorrEquipmentControllerBase.h"
#include "village/trade/KnorrStoreControllerBase.h"
#include "village/trade/PersonalOffersController.h"
#include "village/trade/StoreController.h"

namespace {

using namespace std::chrono_literals;
using enum CraftingCurrencyType;
using testing::ElementsAre;
using ZR_Core::Managers::BalanceManager;

// The references point into Village, so it must stay the first member: members are initialized in
// the order of their declaration.
struct TradeTest : testing::Test {
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    StoreController& Store = *Owner.StoreController;
    PersonalOffersController& Offers = *Owner.PersonalOffersController;
};

// ---- Exchange

TEST_F(TradeTest, GoodsAreExchangedAtTheRateOfTheBalance) {
    // The rows build on each other. WoodCommon starts at 40, of which 12 are taken although 10
    // would give the same 2 MetalRare. The last two rows therefore expect 28 WoodCommon, and the
    // last one the 4 RuneRare left by the fifth.
    const struct {
        int32_t Amount;
        CraftingCurrencyType From, To;
        ExchangeResult Result;
        int32_t FromLeft, ToNow;
    } cases[] = {
        {12, WoodCommon, MetalRare, ExchangeResult::Ok, 28, 12}, // 5 to 1: 2 are added to 10, the rest is lost
        {4, RuneCommon, RuneRare, ExchangeResult::TooSmallAmount, 12, 3},
        {-5, RuneCommon, RuneRare, ExchangeResult::TooSmallAmount, 12, 3},
        {15, RuneCommon, RuneRare, ExchangeResult::NotEnoughResource, 12, 3},
        {5, RuneCommon, RuneRare, ExchangeResult::Ok, 7, 4},
        {5, MetalLegendary, MetalRare, ExchangeResult::NotEnoughResource, 0, 12},
        {5, WoodCommon, WoodCommon, ExchangeResult::CannotExchangeSameResources, 28, 28},
        {5, WoodCommon, RuneRare, ExchangeResult::RateNotFound, 28, 4},
    };
    for (const auto& [amount, from, to, result, fromLeft, toNow] : cases) {
        SCOPED_TRACE(base::EnumText(from) + " to " + base::EnumText(to) + ", " + base::ToText(amount));
        EXPECT_EQ(Village.Exchange(amount, from, to), result);
        // Balances are compared after refused exchanges too, as those must leave both currencies
        // untouched.
        EXPECT_EQ(Village.GetCraftingCurrency(from), fromLeft);
        EXPECT_EQ(Village.GetCraftingCurrency(to), toNow);
    }
    // A value that names no currency must raise an exception instead of passing for a balance of
    // 0.
    EXPECT_THROW(Village.GetCraftingCurrency(static_cast<CraftingCurrencyType>(12)), base::ArgumentOutOfRangeException);
}

// ---- Prices

TEST_F(TradeTest, DiscountedPricesAreRoundedUpToMultiplesOfFive) {
    // Columns are cost, percent and expected price. Rounding applies even without a discount (101
    // becomes 105) and comes after the deduction: 999 less 30 percent is 699.3, hence 700, and
    // half of 7 is 3.5, hence 5. A discount of 100 percent gives 0, not 5.
    const int32_t cases[][3] = {{100, 0, 100}, {101, 0, 105}, {999, 30, 700}, {10, 100, 0}, {7, 50, 5}};
    for (const auto& [cost, percent, price] : cases)
        EXPECT_EQ(StoreController::GetCostWithDiscountPercent(cost, percent), price) << cost << ", " << percent;
}

TEST_F(TradeTest, TheFirstCurrentDiscountOfAHeroCounts) {
    Village.Environment->ChangeBalance(&BalanceManager::CharactersDiscounts, [](auto& discounts) {
        const base::DateTime now = GameTime();
        const auto makeDiscount = [&](double days, int32_t percent) {
            return ZR_Core::MakeRecord(CharactersDiscountDesc{.StartDate = now.AddDays(days),
                                                              .EndDate = now.AddDays(days + 1),
                                                              .Characters = {{PremiumCharacterType::Gunnar, percent}}});
        };
        // Relative to now, the periods in days are -1 to 0, 0 to 1, -0.5 to 0.5 and 1 to 2. The
        // first has just ended and the last is still to come. Of the two that are running, the one
        // listed first wins, though the other began earlier and is larger.
        discounts = {makeDiscount(-1, 90), makeDiscount(0, 20), makeDiscount(-0.5, 40), makeDiscount(1, 80)};
    });
    EXPECT_EQ(Store.GetCharacterCostWithDiscount(PremiumCharacterType::Gunnar, 1000), 800);
    // Rurik has no discount, so his price isn't rounded either: 1001 stays 1001 rather than
    // becoming 1005.
    EXPECT_EQ(Store.GetCharacterCostWithDiscount(PremiumCharacterType::Rurik, 1001), 1001);
    EXPECT_FALSE(Store.IsCharacterHasDiscount(PremiumCharacterType::Rurik));
}

TEST_F(TradeTest, EquipmentNeedsMoneyAndRoom) {
    const KnorrEquipmentControllerBase& trader = *Village.KnorrStoreController->KnorrEquipmentController;
    // The discounted price is the one that has to be paid: the village can afford 5000 but not
    // 5001, and the 9000 plays no part.
    KnorrStoreSectionSlotDesc<> offer{.Price = 9000, .DiscountPrice = 5000};
    EXPECT_EQ(trader.CanBuy(offer), BuyFromKnorrError::NoError);
    offer.DiscountPrice++;
    EXPECT_EQ(trader.CanBuy(offer), BuyFromKnorrError::NotEnoughResources);
    while (Owner.InventoryEquip->HasAvailableSlot()) Owner.InventoryEquip->ReserveSlot();
    EXPECT_EQ(trader.CanBuy(offer), BuyFromKnorrError::NoSlotsAvailable)
        << "reported before the missing silver, so that nobody buys silver in vain";
    // The offer is still too expensive and the inventory still full, so this shows that an earlier
    // purchase is reported ahead of both.
    offer.Bought = true;
    EXPECT_EQ(trader.CanBuy(offer), BuyFromKnorrError::AlreadyBought);
    EXPECT_EQ(trader.CanRefresh(ResourceType::Premium, 201), RefreshKnorrAssortmentError::NotEnoughResources);
}

// ---- Personal offers

TEST_F(TradeTest, AnOfferAppliesOnceThePlayerHasSeenIt) {
    constexpr auto Rurik = PersonalOfferType::PremiumCharacterRurik; // a discount of 20 percent
    // Asks the store anew on each call, so the same expression shows the price before and after a
    // change to the offers.
    const auto price = [&](bool withOffers) { return Store.GetStoreDescCost(Rurik, 1000, withOffers); };
    // Registering alone doesn't lower the price; the offer has to be marked as viewed first.
    Offers.RegisterOffer(Rurik, GameTime().AddHours(1), "");
    EXPECT_EQ(price(true), 1000);
    Offers.SetPersonalOfferViewed(Rurik);
    EXPECT_EQ(price(true), 800);
    EXPECT_EQ(price(false), 1000);

    // The second village is built from the saved state of the first, which must include that the
    // offer has been viewed, or the price would be 1000 again.
    TestVillage another(Village.Save());
    EXPECT_EQ(another.VillageController->StoreController->GetStoreDescCost(Rurik, 1000, /*withOffers*/ true), 800);
    Offers.DeregisterOffer(Rurik, /*hasBeenUsed*/ true);
    EXPECT_EQ(price(true), 1000);
    // The villages don't share their offers.
    EXPECT_TRUE(another.VillageController->PersonalOffersController->IsPersonalOfferExists(Rurik));
}

TEST_F(TradeTest, HeroesOfAnEarlyAccessPackAreRememberedOnceThePlayerHasSeenIt) {
    Village.Environment->ChangeBalance(&BalanceManager::GeneralSettings, [](auto& settings) {
        settings.EarlyAccessPackCharacters = {PremiumCharacterType::Rurik, PremiumCharacterType::Witch};
    });
    // Gold500 runs first, while no heroes have been recorded, to show that an ordinary offer adds
    // none. Both early access offers refer to the same two heroes, so the count stays 2 after the
    // second one instead of growing to 4.
    for (const auto type : {PersonalOfferType::Gold500, PersonalOfferType::IAPEarlyAccessCharacter,
                            PersonalOfferType::IAPEarlyAccessCharacterAndSlot}) {
        Offers.RegisterOffer(type, GameTime().AddHours(1), "");
        Offers.SetPersonalOfferViewed(type);
        EXPECT_EQ(Offers.EarlyAccessCharacterTypesViewed().Count(), type == PersonalOfferType::Gold500 ? 0 : 2);
    }
}

TEST_F(TradeTest, SubscribersAreNotifiedOfEachOffer) {
    BXList<std::string> notifications;
    // The handlers are kept in variables because StopCollection takes the same two as
    // StartCollection.
    const Handler<PersonalOfferProgressDesc&, const std::string&> add = [&](const auto& offer, const auto& rule) {
        notifications.Add("+" + base::EnumText(offer.OfferType) + rule);
    };
    // The pointer is null when the offer to be removed doesn't exist, so it is checked before its
    // type is read.
    const Handler<PersonalOfferProgressDesc*, bool> remove = [&](const auto* offer, bool isUsed) {
        notifications.Add("-" + (offer ? base::EnumText(offer->OfferType) : "") + (isUsed ? " used" : ""));
    };
    // This offer ended an hour ago but remains registered: it is reported to new subscribers and
    // can still be deregistered as used.
    Offers.RegisterOffer(PersonalOfferType::Gold500, GameTime().AddHours(-1), "");
    Offers.StartCollection(add, remove);
    // The rule's text begins with a blank because the handler appends it directly to the offer's
    // name.
    Offers.RegisterOffer(PersonalOfferType::IAPPack1, GameTime().AddHours(1), " AfterTutorial");
    EXPECT_EQ(Offers.TryGetPersonalOffer(/*isViewedByPlayer*/ false)->OfferType,
              PersonalOfferType::IAPPack1); // the first one has expired
    EXPECT_TRUE(Offers.IsPersonalOfferExists(PersonalOfferCategory::IAP));
    Offers.DeregisterOffer(PersonalOfferType::Gold500, /*hasBeenUsed*/ true);
    Offers.DeregisterOffer(PersonalOfferType::Gold500, /*hasBeenUsed*/ false); // no longer exists: reported as "-"
    Offers.StopCollection(add, remove);
    // Subscribers also get the current offers: as added when they start, and as removed when they stop.
    EXPECT_THAT(notifications, ElementsAre("+Gold500", "+IAPPack1 AfterTutorial", "-Gold500 used", "-", "-IAPPack1"));
    EXPECT_THROW(Offers.RegisterOffer(PersonalOfferType::None, {}, ""), base::Exception);
}

/// Weekend offers start on Fridays at 18:00 local time. The times below are in UTC.
TEST_F(TradeTest, WeekendOffersStartInThePlayersTimeZone) {
    // At an offset of 3 hours, 18:00 is 15:00 UTC. A search from 16:00 UTC on that Friday comes an
    // hour too late and gives the next week, while one from 14:00 gives the same day. West of UTC
    // the start can fall on Saturday in UTC: 18:00 at -8 hours is 02:00.
    const struct {
        base::TimeSpan Offset;
        const char *From, *Start;
    } cases[] = {
        {3h, "2026-03-18 10:00", "2026-03-20 15:00"}, // a Wednesday
        {3h, "2026-03-20 16:00", "2026-03-27 15:00"},          {3h, "2026-03-20 14:00", "2026-03-20 15:00"},
        {-8h, "2026-03-21 00:30", "2026-03-21 02:00"}, // it is still Friday there
        {-5h - 30min, "2026-03-18 10:00", "2026-03-20 23:30"},
    };
    for (const auto& [offset, from, start] : cases) {
        // The offset must be set before the update, which derives the start from it.
        Village.PlayerDesc.TimeZoneOffset = offset;
        Offers.UpdateNextWeekendOfferStartTime(base::DateTime::Parse(from));
        EXPECT_EQ(Offers.NextWeekendOfferStartTime(), base::DateTime::Parse(start)) << from;
    }
    // Registering the weekend's offer moves the next start on by a week. The offset is still the
    // -5:30 of the last row, hence 23:30.
    Offers.RegisterOffer(PersonalOfferType::IAPPackWeekend, base::DateTime::Parse("2026-03-22 20:00"), "");
    EXPECT_EQ(Offers.NextWeekendOfferStartTime(), base::DateTime::Parse("2026-03-27 23:30"));
    Village.PlayerDesc.TimeZoneOffset += 1h; // summer time has begun
    // The stored start is adapted to the new offset of -4:30, at which 18:00 is 22:30 UTC.
    Offers.ClampFutureDates(base::DateTime::Parse("2026-03-25 10:00"));
    EXPECT_EQ(Offers.NextWeekendOfferStartTime(), base::DateTime::Parse("2026-03-27 22:30"));

    // Players who travel on a Friday still get one offer.
    Village.PlayerDesc.TimeZoneOffset = 1h;
    // It is already 21:00 local time, three hours after the start. The start is nevertheless set
    // to this Friday, 17:00 UTC, and not to the next one, so the player doesn't miss the offer.
    Offers.ClampFutureDates(base::DateTime::Parse("2026-03-27 20:00"));
    EXPECT_EQ(Offers.NextWeekendOfferStartTime(), base::DateTime::Parse("2026-03-27 17:00"));
    Offers.RegisterOffer(PersonalOfferType::IAPPackWeekend, base::DateTime::Parse("2026-03-29 20:00"), "");
    Village.PlayerDesc.TimeZoneOffset = -8h;
    // After the flight west it is 13:00 on the same Friday, and 18:00 is yet to come. As this
    // week's offer has been registered, the start must remain in the following week: Friday, April
    // 3 at 18:00, which is 02:00 UTC on April 4.
    Offers.ClampFutureDates(base::DateTime::Parse("2026-03-27 21:00"));
    EXPECT_EQ(Offers.NextWeekendOfferStartTime(), base::DateTime::Parse("2026-04-04 02:00"));
}

}
