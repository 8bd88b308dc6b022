/*
 * These tests load a small fixed set of adverts into a village and check what watching them and
 * collecting their rewards does to the player's goods, running work and remaining limits. The
 * Validate methods only report why a step isn't possible, while the Watch, Collect and Apply
 * methods change the state. An advert is watched first and its reward collected afterwards, and
 * the expected numbers follow from the counts and rewards in the JSON below.
 */
#include "base/RecordJson.h"
#include "village/TestVillage.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryJunk.h"
#include "village/trade/AdsController.h"
#include "village/trade/AdvertisementReward.h"

namespace {

using ZR_Core::Analytics::AdvertisementRewardDetails;

// The second advert of the streak is empty and so starts out unavailable. The silver advert names
// no ResourceType for its 50, which the store test expects to be read as silver.
const char* const Adverts = R"({
    "DailySpeedUpsCount": 2, "InterBattleSpeedUsCount": 1, "DailyExtraLeagueRewards": 3,
    "StreakAds": [
        {"Available": true,
         "Rewards": [{"Type": "ChangeResourceCount", "BalanceDesc": {"ResourceType": "Premium", "ResourceCount": 7}}]},
        {}
    ],
    "OfferAd": {"Available": true},
    "IapAds": [
        {"Type": "Silver", "Available": true,
         "Rewards": [{"Type": "ChangeResourceCount", "BalanceDesc": {"ResourceCount": 50}}, {"Type": "Blessing"}]}
    ]
})";

struct AdsTest : testing::Test {
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    AdsController& Ads = *Village.AdsController;
    // Each test gets a new fixture, so the limits used up in one test are back at their starting
    // values in the next.
    AdsTest() { Ads.SetDesc(base::FromJson<AdsDesc>(Adverts)); }
};

TEST_F(AdsTest, EachAdvertOfAStreakUnlocksTheNext) {
    const auto& streak = Ads.Desc().StreakAds;
    EXPECT_EQ(Ads.ValidateAdToWatch(*streak[1]), AdsController::WatchAdError::NotAvailable);
    EXPECT_EQ(Ads.ValidateAdToCollectReward(*streak[0]), AdsController::CollectAdRewardError::NotViewed);
    // This session is made from a save before any advert is watched. The last check makes sure
    // that watching here leaves its adverts untouched.
    const TestVillage anotherSession(Village.Save());
    Ads.WatchAdStreak(1); // the first advert: this counts from 1
    Ads.CollectAdStreakReward(1);
    EXPECT_EQ(Owner.Gold(), 207); // 200 before
    EXPECT_EQ(Ads.ValidateAdToWatch(*streak[0]), AdsController::WatchAdError::AlreadyViewed);
    EXPECT_EQ(Ads.ValidateAdToCollectReward(*streak[0]), AdsController::CollectAdRewardError::AlreadyCollected);
    EXPECT_EQ(Ads.ValidateAdToWatch(*streak[1]), AdsController::WatchAdError::None);
    Ads.WatchAdStreak(2);
    // The streak has two adverts and counts from 1, so 0 and 3 are the nearest numbers outside it.
    for (const int32_t index : {0, 3}) EXPECT_THROW(Ads.WatchAdStreak(index), base::ArgumentOutOfRangeException);
    EXPECT_FALSE(anotherSession.AdsController->Desc().StreakAds[0]->Viewed) << "each session has its own adverts";
}

TEST_F(AdsTest, TheStoreHasAdverts) {
    EXPECT_TRUE(Ads.HasNotViewIapOfType(IapAdType::Silver));
    // This marks the store's adverts as seen, which isn't the same as watching them; that takes
    // WatchAdIap below.
    Ads.ViewIap();
    EXPECT_FALSE(Ads.HasNotViewIapOfType(IapAdType::Silver));
    Ads.WatchAdIap(IapAdType::Card); // there is no such advert
    const AdvertisementRewardDetails reward(*Ads.GetIapOfType(IapAdType::Silver));
    EXPECT_EQ(base::RecordText(reward),
              base::RecordText(base::FromJson<AdvertisementRewardDetails>(R"({"Silver":50})"))); // without the blessing
    Ads.WatchAdIap(IapAdType::Silver);
    // A watched advert stays in the store until its reward is collected.
    EXPECT_TRUE(Ads.HasIapOfType(IapAdType::Silver));
    EXPECT_TRUE(Ads.GetNotCollectedIapOfType(IapAdType::Silver)->Viewed);
}

TEST_F(AdsTest, BeginnersGetNoOffer) {
    // The limit is read from the balance, so the test still fits when that number changes. One
    // battle fewer gives no offer, and the exact number does.
    const int32_t battles = AdsController::BalanceDesc().MinBattlesToShowOfferAd;
    Owner.AddPlayerStatistics(StatisticsActionType::TotalBattles, battles - 1);
    EXPECT_FALSE(Ads.GetAdOffer());
    Owner.AddPlayerStatistics(StatisticsActionType::TotalBattles, 1);
    EXPECT_TRUE(Ads.GetAdOffer());
    Ads.WatchAdOffer();
    Ads.CollectAdOfferReward();
    EXPECT_FALSE(Ads.GetAdOffer());
}

TEST_F(AdsTest, AnAdvertShortensWork) {
    // The recipe is copied so that its material can be changed for this test alone.
    RecipeDesc recipe = *Owner.Smithy().Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Trash; // every player has the materials
    Owner.Smithy().StartProductionProcess(recipe, Village.Environment->UtcNow(), 0);
    Owner.Shrine().StartUpgrade();
    const VillageProcess& forging = *Owner.Smithy().TryGetProcessByIndex(0);
    const VillageProcess& upgrade = *Owner.Shrine().UpgradeProcess();
    // The end times are stored as values, because the references above follow the processes and
    // will show the shortened times.
    const base::DateTime forgingEnd = forging.FinishTime(), upgradeEnd = upgrade.FinishTime();
    const auto& reductions = AdsController::BalanceDesc().SpeedUpProcess;
    Ads.ApplyUpgradeSpeedUp(VillageBuildingType::Shrine);
    EXPECT_EQ((upgradeEnd - upgrade.FinishTime()).TotalSeconds(), reductions.UpgradeBonus);
    // One advert uses up the single one allowed between battles and lowers the daily count from 2
    // to 1, so the limit between battles is the one reported.
    EXPECT_EQ(Ads.ValidateSpeedUp(), AdsController::SpeedUpError::OutOfInterBattleAds);
    EXPECT_THROW(Ads.ApplyProcessSpeedUp(VillageBuildingType::Shrine, 0), base::ArgumentOutOfRangeException);
    // The shrine has no process 0, and the failed call above must not cost an advert.
    EXPECT_EQ(Ads.Desc().DailySpeedUpsCount, 1);
    Ads.ApplyProcessSpeedUp(VillageBuildingType::Smithy, 0); // only ValidateSpeedUp checks the limits
    EXPECT_EQ((forgingEnd - forging.FinishTime()).TotalSeconds(), reductions.EquipmentCraftBonus);
    // Now the daily adverts are used up as well, and that limit is reported first.
    EXPECT_EQ(Ads.ValidateSpeedUp(), AdsController::SpeedUpError::OutOfDailyAds);
}

TEST_F(AdsTest, AnAdvertRaisesTheRewardOfALeague) {
    // The last number of a material or rune is its extra amount. The second rune has none and must
    // add nothing.
    const LeagueRewardDesc reward{.Silver = 9,
                                  .ExtraSilver = 30,
                                  .Materials = {{MaterialType::Wood, MaterialQuality::Trash, 5, 2}},
                                  .Runes = {{RuneType::Special, 4, 1}, {RuneType::Special, 4, {}}}};
    Ads.TakeExtraLeagueReward(reward); // adds only the extra amounts: 30 silver, 2 wood, 1 rune
    // The player had 5000 silver. The plain 9 isn't paid here, only the extra 30.
    EXPECT_EQ(Owner.Silver(), 5030);
    EXPECT_EQ(Owner.InventoryJunk->GetMaterial(MaterialType::Wood, MaterialQuality::Trash).Count, 42);
    EXPECT_EQ(Owner.InventoryJunk->GetRune(RuneType::Special)->Count, 4);
    EXPECT_EQ(Ads.Desc().DailyExtraLeagueRewards, 2);
}

}
