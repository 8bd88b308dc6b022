/*
 * Checks how the village's controller books money, points, hero slots and rewards. The fixture
 * builds a village for each test and then subscribes to both currency events, so that each change
 * of silver or gold becomes one line of text. Comparing the lines checks the amounts, the reasons
 * and their order at once. Tests that need other prices or limits change the balance through the
 * village's environment, and those that need another past edit a stored session and load a further
 * village from it.
 */
#include "village/buildings/VillageController.h"

#include "game/data/kinds/Arenas.h"
#include "village/TestVillage.h"
#include "village/items/InventoryJunk.h"
#include "village/session/SeasonControllers.h"

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using ZR_Core::Managers::BalanceManager;

struct VillageControllerTest : testing::Test {
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    BXList<std::string> Changes; // of silver and gold
    static constexpr bool ShipSlot = true, RaidSlot = false;

    // The village is complete before the handlers are added, so money booked while it loads isn't
    // in the list.
    VillageControllerTest() {
        const auto log = [this](const char* currency) {
            // The handler outlives the call of log, so it holds its own copy of the currency's
            // name.
            return [=, this](int32_t, int32_t delta, const ResourceChangedDetailedInfo& info) {
                Changes.Add(base::Format("{0} {1} {2} [{3}] [{4}]", currency, delta, info.Reason, info.SourceID,
                                         info.SourceDetails));
            };
        };
        Owner.EventSilverChanged += log("silver");
        Owner.EventGoldChanged += log("gold");
    }
};

/// The player has 5000 silver and 200 gold, and 1000 silver cost 20 gold.
TEST_F(VillageControllerTest, GoldCanReplaceSilver) {
    EXPECT_TRUE(Owner.HasResourceCount(ResourceType::Premium, 200));
    EXPECT_FALSE(Owner.HasResourceCount(ResourceType::Premium, 201));
    EXPECT_FALSE(Owner.HasResourceCount(ResourceType::Silver, 6000));
    // 6000 silver cost 120 gold, which the player has. 14000 would cost 280, too much for 200
    // gold, although the missing 9000 alone would cost 180.
    EXPECT_TRUE(Owner.HasEnoughtResourceOrEquivalentPremium(ResourceType::Silver, 6000));
    EXPECT_FALSE(Owner.HasEnoughtResourceOrEquivalentPremium(ResourceType::Premium, 201));
    // The gold would cover the missing 9000 silver, but it has to cover the full price.
    EXPECT_FALSE(Owner.HasEnoughtResourceOrEquivalentPremium(ResourceType::Silver, 14000));
}

TEST_F(VillageControllerTest, EachChangeOfACurrencyHasAReason) {
    // A change by zero succeeds and still raises the event, as the first line of the list shows.
    EXPECT_TRUE(Owner.ChangeResourceCount(ResourceType::Silver, 0, ResourceChangeReason::IAP, "a", "b"));
    const auto unknownCurrency = static_cast<ResourceType>(2);
    // An unknown currency is refused without an event and counts as zero.
    EXPECT_FALSE(Owner.ChangeResourceCount(unknownCurrency, 5, ResourceChangeReason::IAP));
    EXPECT_EQ(Owner.GetResourceCount(unknownCurrency), 0);
    // The player already has 200 gold, so a plain sum would exceed the range. The total stops at
    // the maximum, while the event reports the full amount of the gift.
    Owner.ChangeResourceCountClient(ResourceType::Premium, std::numeric_limits<int32_t>::max(),
                                    ResourceChangeReason::Clan);
    EXPECT_EQ(Owner.Gold(), std::numeric_limits<int32_t>::max()); // a gift mustn't overflow
    EXPECT_THAT(Changes, ElementsAre("silver 0 IAP [a] [b]", "gold 2147483647 Clan [] []"));
}

TEST_F(VillageControllerTest, PointsRaiseTheLevel) {
    BXList<int32_t> levels;
    Owner.EventLevelChanged += [&](int32_t level) { levels.Add(level); };
    // 199 points stay below the threshold and raise no event. The next one makes 200 and brings
    // level 2.
    Owner.AddBattlePoints(199);
    Owner.AddBattlePoints(1);
    EXPECT_THAT(levels, ElementsAre(2));
    EXPECT_EQ(Village.PlayerDesc.BattlePoints, 200);
}

TEST_F(VillageControllerTest, EachHeroSlotCostsMore) {
    Village.Environment->ChangeBalance(&BalanceManager::GeneralSettings, [](auto& settings) {
        settings.AdditionalCharacterSlotResourceType = ResourceType::Premium;
        // The first slot costs 10 and the second 10 + 5. The loop ends at the maximum of two, as
        // the 200 gold would pay for more. The last part of each logged line counts the slots
        // bought before.
        settings.AdditionalDrakkarSlotCost = 10;
        settings.AdditionalDrakkarSlotCostIncrement = 5;
        settings.MaxAdditionalDrakkarSlotCount = 2;
        settings.MaxAdditionalRaidCharacterSlotCount = 0;
    });
    while (Owner.CanAddCharacterSlot(ShipSlot)) Owner.BuyAdditionalCharacterSlot(ShipSlot);
    EXPECT_THAT(Changes, ElementsAre("gold -10 BuyCharacterDrakkarSlot [Drakkar] [0]",
                                     "gold -15 BuyCharacterDrakkarSlot [Drakkar] [1]"));
}

TEST_F(VillageControllerTest, RaidSlotsAreSoldOnceRaidsAreOpen) {
    EXPECT_TRUE(Owner.CanAddCharacterSlot(RaidSlot));
    VillageSessionDesc stored = Village.Save();
    stored.TasksDesc = {}; // the tasks before the lesson about raids are still open
    const int32_t raidLesson = Rules().RequiredTutorialPackageIDForRaid;
    // Back on its first screen, the lesson counts as unfinished when the second village loads.
    // This locks the raid slots but not those on the ship.
    for (auto& lesson : stored.TutorialData)
        if (lesson.PackageID == raidLesson)
            lesson.CurrentScreenID = BalanceManager::Instance().TutorialPackageDescs[raidLesson]->StartScreenID;
    const TestVillage villageBeforeRaids(stored);
    EXPECT_FALSE(villageBeforeRaids.VillageController->CanAddCharacterSlot(RaidSlot));
    EXPECT_TRUE(villageBeforeRaids.VillageController->CanAddCharacterSlot(ShipSlot));
}

TEST_F(VillageControllerTest, TheRaidRewardIsAddedBeforeTheBattleReward) {
    PlayerBattleRewardDesc reward;
    reward.ArenaType = ArenaType::Trollheim;
    reward.RaidReward.BattleReward.Silver = 7;
    // The silver and its premium bonus are booked as a single change of 120. The gold of the
    // raid's reward is booked too, though it is 0.
    reward.BattleReward = {.Silver = 100,
                           .PremiumBonusSilver = 20,
                           .Gold = 3,
                           .Trophies = 10,
                           .Materials = {{MaterialType::Wood, MaterialQuality::Trash, 2}}};
    int32_t changesBeforeEnd = 0;
    // Remembers how many changes had been booked when the event came. Four means that subscribers
    // already see the final amounts.
    Owner.EventBattleEnded += [&](const PlayerBattleRewardDesc&) { changesBeforeEnd = Changes.Count(); };
    Owner.ApplyBattleReward(reward, /*battleId*/ 12, /*updateVidezevud*/ false);
    EXPECT_THAT(Changes,
                ElementsAre("gold 0 BattleReward [12] [Trollheim]", "silver 7 BattleReward [12] [Trollheim]",
                            "gold 3 BattleReward [12] [Trollheim]", "silver 120 BattleReward [12] [Trollheim]"));
    EXPECT_EQ(changesBeforeEnd, 4);
    // 10 trophies and 2 pieces of wood more than before.
    EXPECT_EQ(Village.LeagueController().Trophies(), 160);
    EXPECT_EQ(Owner.InventoryJunk->GetMaterial(MaterialType::Wood, MaterialQuality::Trash).Count, 42);

    Owner.ApplyLeagueReward({.LeagueNumber = 0, .Silver = 50}, {}); // newcomers get no bonus
    // This is the fifth change; the reward for league 0 above adds none.
    Owner.ApplyLeagueReward({.LeagueNumber = 1, .Silver = 50}, {});
    EXPECT_EQ(Changes.Count(), 5);
    EXPECT_EQ(Changes.Last(), "silver 50 BattleRewardLeague [] []");
}

TEST_F(VillageControllerTest, PlayersWhoReturnAfterDaysReceiveABlessing) {
    for (const auto& [days, isOffered] : {std::pair{6, false}, {7, true}}) {
        VillageSessionDesc desc = TestVillage::LoadStored();
        // Moves the last login into the past before the village loads, since the offer is decided
        // on loading. Six days are too few, seven are enough.
        desc.PrevLastLogin = Village.Environment->UtcNow().AddDays(-days);
        TestVillage village(desc);
        VillageController& owner = *village.VillageController;
        EXPECT_EQ(owner.FreeBlessingShouldBeStartedAfterBattle, isOffered) << days;
        // The time of the battle decides, not the time at which its reward arrives. A battle from
        // yesterday leaves the blessing waiting for the next one.
        owner.ApplyBattleReward({.When = village.Environment->UtcNow().AddDays(-1)}, {}, /*updateVidezevud*/ false);
        EXPECT_FALSE(owner.IsPremiumAccount()) << "this battle was over before the player returned";
        // A battle that ends now starts the blessing, which shows as a premium account, but only
        // if it was offered.
        owner.ApplyBattleReward({.When = village.Environment->UtcNow()}, {}, /*updateVidezevud*/ false);
        EXPECT_EQ(owner.IsPremiumAccount(), isOffered);
    }
}

}
