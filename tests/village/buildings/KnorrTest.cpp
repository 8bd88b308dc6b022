/*
 * Runs the Knorr inside a complete village and checks what the player pays, owns and is allowed to
 * do. A typical test changes a balance table through Village.Environment, calls the building, and
 * then reads the result from the building or from Owner, which holds the silver and gold. Balance
 * changes also reach villages that are created later. That is why a second TestVillage can stand
 * for another login, and one built from the result of Save() shows what survives storage.
 */
#include "village/buildings/Knorr.h"

#include "core/diagnostics/Assert.h"
#include "game/data/kinds/PlayerLooks.h"
#include "village/TestVillage.h"
#include "village/buildings/ResourceConverter.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryJunk.h"

namespace {

using testing::ElementsAre;
using ZR_Core::Managers::BalanceManager;

// Owner and Building refer to objects inside Village. Members are initialized in the order of
// their declaration, so Village must stay first.
struct KnorrTest : testing::Test {
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    Knorr& Building = Owner.Knorr();

    // Replaces the whole StoreSettings. Fields that a test doesn't name fall back to their
    // defaults instead of keeping the values of an earlier call.
    void AdjustStore(StoreSettingsDesc store) {
        Village.Environment->ChangeBalance(&BalanceManager::GeneralSettings,
                                           [&](auto& settings) { settings.StoreSettings = store; });
    }
};

TEST_F(KnorrTest, SacksAreSoldInSeveralSizes) {
    // Three material sacks cost 40 silver together. The five rune sacks cost 201 gold, one more
    // than the player has, so that the refusal below can only come from the price limit being
    // passed by one.
    AdjustStore({.MaterialSacks = {{ResourceType::Silver, SackStoreType::Small, 3, 40}},
                 .RuneSacks = {{ResourceType::Premium, SackStoreType::Large, 5, 201}}});
    TestVillage shopper; // the store sets its prices at the login
    Knorr& knorr = shopper.VillageController->Knorr();
    ASSERT_TRUE(knorr.IsBuyResourcesSacksAllowed(CraftingResourceType::Material, SackStoreType::Small));
    knorr.BuyResourcesSacks(CraftingResourceType::Material, SackStoreType::Small);
    // Owner belongs to the first village, where nothing was bought. Its silver therefore still
    // shows what the shopper had before paying.
    EXPECT_EQ(shopper.VillageController->Silver(), Owner.Silver() - 40);
    EXPECT_EQ(knorr.MaterialsSackCount(), 3);
    // The player has 200 gold.
    EXPECT_FALSE(knorr.IsBuyResourcesSacksAllowed(CraftingResourceType::Rune, SackStoreType::Large));
    EXPECT_FALSE(knorr.IsBuyResourcesSacksAllowed(CraftingResourceType::Undefined, SackStoreType::Large));
    // The shopper has 3 sacks, so 3 is the highest count that can be unpacked. A negative count
    // gets a plain refusal here, whereas the unpacking itself throws.
    EXPECT_TRUE(knorr.IsUnpackResourcesSacksAllowed(CraftingResourceType::Material, 3));
    EXPECT_FALSE(knorr.IsUnpackResourcesSacksAllowed(CraftingResourceType::Material, 4));
    EXPECT_FALSE(knorr.IsUnpackResourcesSacksAllowed(CraftingResourceType::Material, -1));
}

TEST_F(KnorrTest, TheBalanceDecidesTheContentsOfSacks) {
    // Both numbers of each pair are equal, which makes the random contents predictable. A material
    // sack has 3 ordinary and 1 brilliant material, and trash fills the remaining 10 - 3 - 1 = 6
    // places. Two sacks give 6, 2 and 12.
    AdjustStore({.MaterialsInSack = 10,
                 .OrdinaryMaterialsCount = {3, 3},
                 .BrilliantMaterialsCount = {1, 1},
                 .RunesInSack = 3,
                 .SpecialRunesCount = {2, 2}});
    Building.SetMaterialsSackCount(5);
    Building.SetRunesSackCount(5);
    const auto materials = Building.UnpackMaterialsSacks(2);
    BXDictionary<MaterialQuality, int32_t> counts;
    // Adds up the counts by quality, so that it doesn't matter which types of material were drawn
    // or in which order they are listed.
    for (const MaterialDesc& material : materials) counts.GetOrAdd(material.Quality) += material.Count;
    EXPECT_EQ(counts,
              (BXDictionary<MaterialQuality, int32_t>{
                  {MaterialQuality::Brilliant, 2}, {MaterialQuality::Ordinary, 6}, {MaterialQuality::Trash, 12}}));
    EXPECT_EQ(Building.MaterialsSackCount(), 3);

    // Each call uses up two sacks. With 2 special runes among 3, two sacks hold 2 * 2 = 4 special
    // and 2 * 1 = 2 ordinary runes.
    const auto openTwoRuneSacks = [this] {
        return Building.UnpackRunesSacks(2).ConvertAll([](const RuneDesc& rune) { return rune.Count; });
    };
    EXPECT_THAT(openTwoRuneSacks(), ElementsAre(4, 2)) << "special runes, then ordinary ones";
    EXPECT_EQ(Building.RunesSackCount(), 3);
    // The 2 special runes exceed the sack size of 1. The rest would be 1 - 2 = -1, and such a rest
    // must not show up as an entry for ordinary runes.
    AdjustStore({.RunesInSack = 1, .SpecialRunesCount = {2, 2}});
    EXPECT_THAT(openTwoRuneSacks(), ElementsAre(4)) << "only special runes, since they already fill the sack";
    EXPECT_THROW(Building.UnpackRunesSacks(-1), BX::Core::AssertionException);
}

TEST_F(KnorrTest, PlayersKeepTheirRingsAndFigureheads) {
    // Offers the same ring under two titles, which is what makes it appear twice after a login.
    Village.Environment->ChangeBalance(&BalanceManager::VIPRings, [](auto& rings) {
        const VIPRingDesc ring{.RingType = VIPRingType::StiresmanDefault, .Cost = 30};
        for (const VIPStatus status : {VIPStatus::Stiresman, VIPStatus::Jarl})
            rings.Set(status, ZR_Core::MakeRecord(VIPRingBalanceDesc{.VIPStatus = status, .VIPRings = {ring}}));
    });
    // AddRing is free and BuyRing takes the cost from the gold: 200 - 30 = 170. Wearing a ring
    // costs nothing.
    Building.AddRing({.RingType = VIPRingType::BrynhildrRing});
    Building.BuyRing({.RingType = VIPRingType::StiresmanDefault, .Cost = 30});
    Building.SetCurrentRing({.RingType = VIPRingType::BrynhildrRing});
    EXPECT_EQ(Owner.Gold(), 170);
    EXPECT_THAT(Building.OwnedRingTypes(), ElementsAre(VIPRingType::StiresmanDefault, VIPRingType::BrynhildrRing));
    const auto head = BalanceManager::Instance().DrakkarHeads[1];
    Building.BuyDrakkarHead(head, /*needSave*/ true);

    // After a login, a ring that belongs to two titles exists twice. Further logins don't duplicate it.
    TestVillage nextSession(TestVillage(Village.Save()).Save());
    const Knorr& knorr = nextSession.VillageController->Knorr();
    EXPECT_THAT(knorr.OwnedRingTypes(),
                ElementsAre(VIPRingType::StiresmanDefault, VIPRingType::StiresmanDefault, VIPRingType::BrynhildrRing));
    EXPECT_EQ(knorr.CurrentRingType(), VIPRingType::BrynhildrRing);
    EXPECT_TRUE(knorr.IsHeadOwned(*head));

    // Items that are temporarily missing in the balance must be kept too.
    const VillageSessionDesc stored = Village.Save();
    Village.Environment->ChangeBalance(&BalanceManager::VIPRings, [](auto& rings) { rings.Clear(); });
    Village.Environment->ChangeBalance(&BalanceManager::DrakkarHeads, [](auto& heads) { heads.Clear(); });
    // Loads the village without the tables and saves it again. The stored lists must come through
    // unchanged by the lookup, with the ring listed once and not once for each title.
    const KnorrDesc reloaded = TestVillage(stored).Save().VillageDesc.KnorrDesc;
    EXPECT_THAT(reloaded.OwnedRingTypes, ElementsAre(VIPRingType::BrynhildrRing, VIPRingType::StiresmanDefault));
    EXPECT_THAT(reloaded.OwnedHeadTypes, ElementsAre(DrakkarHeadType{}, head->Type)); // every player has the first one
}

TEST_F(KnorrTest, FigureheadsNeedABetterShipAndRingsATitle) {
    Knorr::NotAllowedToBuyHeadReason headRefusal{};
    Knorr::NotAllowedToBuyRingReason ringRefusal{};
    DrakkarHeadBalanceDesc head;
    head.MinDrakkarLevel = 2;
    // The ship of the test village has level 1, so a required level of 2 is refused and 1 is
    // accepted.
    EXPECT_FALSE(Building.IsBuyDrakkarHeadAllowed(head, headRefusal));
    EXPECT_EQ(headRefusal, Knorr::NotAllowedToBuyHeadReason::DrakkarLevelTooLow);
    head.MinDrakkarLevel = 1;
    EXPECT_TRUE(Building.IsBuyDrakkarHeadAllowed(head, headRefusal));
    head.Cost = Owner.Silver() + 1;
    EXPECT_FALSE(Building.IsBuyDrakkarHeadAllowed(head, headRefusal));
    EXPECT_EQ(headRefusal, Knorr::NotAllowedToBuyHeadReason::NotEnoughMoney);

    // A price equal to the player's 200 gold is still affordable. The last case costs nothing,
    // which leaves the title as the sole obstacle.
    EXPECT_TRUE(Building.IsBuyRingAllowed(VIPStatus::Karl, {.Cost = 200}, ringRefusal));
    EXPECT_FALSE(Building.IsBuyRingAllowed(VIPStatus::Karl, {.Cost = 201}, ringRefusal));
    EXPECT_EQ(ringRefusal, Knorr::NotAllowedToBuyRingReason::NotEnoughMoney);
    EXPECT_FALSE(Building.IsBuyRingAllowed(VIPStatus::Konung, {}, ringRefusal));
    EXPECT_EQ(ringRefusal, Knorr::NotAllowedToBuyRingReason::VIPStatusTooLow);
}

TEST_F(KnorrTest, GoldBecomesSilver) {
    Village.Environment->ChangeBalance(&BalanceManager::ResourceConversionRates, [](auto& rates) {
        rates = {
            {ResourceConversionPair::SilverForGold,
             ZR_Core::MakeRecord(ResourceConversionRateDesc{.PiecewiseLinearDesc = {.Points = {{0, 0}, {1000, 15}}}})}};
    });
    // Both events write to one list, so the order of the entries proves that the gold is taken
    // before the silver is added. The rate in them is 8 / 500, from the rounded price and not from
    // 7.5.
    BXList<std::string> changes;
    const auto log = [&](int32_t, int32_t delta, const ResourceChangedDetailedInfo& info) {
        changes.Add(base::Format("{0} {1} {2} {3}", delta, info.Reason, info.SourceID, info.SourceDetails));
    };
    Owner.EventGoldChanged += log;
    Owner.EventSilverChanged += log;
    // 500 silver cost 7.5 gold, rounded up to 8. That is 0.016 gold for each silver.
    EXPECT_EQ(Owner.ResourceConverter->ConvertResource(ResourceConversionPair::SilverForGold, "a", 500), 8);
    EXPECT_THAT(changes, ElementsAre("-8 Converter a 0.016", "500 Converter a 0.016"));
    EXPECT_THROW(Owner.ResourceConverter->ConvertResource(ResourceConversionPair::Undefined, "a", 500),
                 base::NotImplementedException);
}

}
