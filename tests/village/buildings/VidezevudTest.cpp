/*
 * Checks the daily chests of the Videzevud and the premium time that it sells. A chest goes from
 * Locked to Closed when the player has enough points, and from Closed to Opened by OpenChest; its
 * contents are paid out separately by CollectChestContent. Deliveries and the end of the premium
 * time depend on the clock, so the tests move it to the exact second and one second beyond. Other
 * tests change the league, the finished tutorials or the saved session and check which chests may
 * still change.
 */
#include "village/buildings/Videzevud.h"

#include "village/TestVillage.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/VillageController.h"
#include "village/session/SeasonControllers.h"
#include "village/session/TutorialController.h"

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using ZR_Core::Managers::BalanceManager;

/// Three chests a day, for 1, 3 and 6 victories. Each contains 10 silver, multiplied by the number of the league.
struct VidezevudTest : testing::Test {
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    Videzevud& Building = Owner.Videzevud();

    VidezevudTest() {
        Village.Environment->ChangeBalance(&BalanceManager::GeneralSettings, [](auto& settings) {
            // The settings apply to every league, since the player's league depends on the test
            // village. The gold equals the index of the chest, which tells the three apart.
            settings.MaxChestsCount = 3;
            settings.ChestsUpdateTime = 240; // minutes after midnight
            settings.PointsForOpenChests = {1, 3, 6};
            for (auto& [league, chests] : settings.ChestsDesc) {
                chests.Clear();
                for (int32_t i = 0; i < 3; ++i)
                    chests.Add({.MaterialSacks = 2, .RuneSacks = 1, .Silver = 10 * league, .Gold = i});
            }
        });
        // The village was created with the previous balance. Its chests have to be generated again
        // to follow these settings.
        Building.TimeForGenerateNewChests();
    }
    BXList<ChestState> GetChestStates() const {
        return Building.AllChests().ConvertAll([](const VidezevudChest& chest) { return chest.State; });
    }
};

TEST_F(VidezevudTest, NewChestsArriveEachDayAtTheSameTime) {
    // The delivery is at 240 / 60 = 4 o'clock. Exactly at that time the next one is already a day
    // away. The times must ascend, because the clock is moved by the difference to the current
    // time.
    for (const auto& [now, nextDelivery] : {std::pair{"2025-03-01T03:00:00Z", "2025-03-01T04:00:00Z"},
                                            {"2025-03-01T04:00:00Z", "2025-03-02T04:00:00Z"},
                                            {"2025-03-02T05:00:00Z", "2025-03-03T04:00:00Z"}}) {
        // Gives the player points first, so that the 0 below proves that a delivery resets them.
        Building.AddChestOpenPoints(6);
        Village.AdvanceTime(base::DateTime::Parse(now) - Village.Environment->UtcNow());
        Building.TimeForGenerateNewChests();
        EXPECT_EQ(Building.VidezevudOfferingsFinishTime(), base::DateTime::Parse(nextDelivery)) << now;
        EXPECT_EQ(Building.CountOpenPoints(), 0);
    }
    // The clock stands at 05:00, so 23 hours lead exactly to the next delivery. The old chests,
    // unlocked by 6 points, are still there at that moment and are replaced a second later.
    Building.AddChestOpenPoints(6);
    Village.AdvanceTime(23h);
    EXPECT_TRUE(Building.HasClosedChests());
    Village.AdvanceTime(1s);
    EXPECT_FALSE(Building.HasClosedChests()); // the new chests are still locked
}

TEST_F(VidezevudTest, VictoriesUnlockOneChestAfterAnother) {
    using enum ChestState;
    // Three points reach the limits 1 and 3 but not 6, which leaves 6 - 3 = 3 to go. Levels are
    // counted from 0.
    Building.AddChestOpenPoints(3);
    EXPECT_THAT(GetChestStates(), ElementsAre(Closed, Closed, Locked));
    EXPECT_EQ(Building.PointsUntilNextUnlocked(), 3);
    EXPECT_EQ(Building.GetFirstReadyForOpenElseLastChest().Level, 0);

    const int32_t silver = Owner.Silver(), gold = Owner.Gold();
    // Unlocked chests can be opened in any order, here the second before the first.
    Building.OpenChest(1);
    Building.CollectChestContent(Building.AllChests()[1]);
    EXPECT_EQ(Owner.Silver(), silver + 10 * Village.LeagueController().LeagueNumber());
    EXPECT_EQ(Owner.Gold(), gold + 1);
    EXPECT_EQ(Owner.Knorr().MaterialsSackCount(), 2);
    EXPECT_EQ(Owner.Knorr().RunesSackCount(), 1);
    EXPECT_THROW(Building.OpenChest(3), base::InvalidOperationException); // there are only 0, 1 and 2

    // The 3 saved points and 3 new ones make 6 and unlock the last chest. Chest 1 has to be
    // remembered as opened, otherwise the chests wouldn't count as collected after 0 and 2.
    TestVillage nextSession(Village.Save());
    nextSession.VillageController->Videzevud().AddChestOpenPoints(3);
    nextSession.VillageController->Videzevud().OpenChest(0);
    nextSession.VillageController->Videzevud().OpenChest(2);
    EXPECT_TRUE(nextSession.VillageController->Videzevud().IsAllChestsCollected());
    // With no chest left to open, the last one is returned, and the missing points are 0.
    EXPECT_EQ(nextSession.VillageController->Videzevud().GetFirstReadyForOpenElseLastChest().Level, 2);
    EXPECT_EQ(nextSession.VillageController->Videzevud().PointsUntilNextUnlocked(), 0);
}

TEST_F(VidezevudTest, AnotherLeagueDoesNotRefillOpenedChests) {
    using enum ChestState;
    Building.SubscribeOnEvents();
    Building.AddChestOpenPoints(3);
    Building.OpenChest(1);
    const int32_t oldLeague = Building.AllChests()[0].League;
    Owner.AddPlayerStatistics(StatisticsActionType::TotalBattles, 1000); // so that the player isn't a newcomer any more
    Owner.AddBattlePoints(1);                                            // then the building checks the league
    // The unopened chests are adapted to the new league and keep their states. The opened one
    // keeps its old league.
    const auto leagues = Building.AllChests().ConvertAll([](const VidezevudChest& chest) { return chest.League; });
    const int32_t newLeague = Village.LeagueController().LeagueNumber();
    ASSERT_NE(oldLeague, newLeague);
    EXPECT_THAT(leagues, ElementsAre(newLeague, oldLeague, newLeague));
    EXPECT_THAT(GetChestStates(), ElementsAre(Closed, Opened, Locked)); // an opened chest must not pay twice
}

TEST_F(VidezevudTest, OpeningTheSmithyAddsSacksToUnopenedChests) {
    // A kind of sack that can't be generated is left out, although the balance provides 2 material
    // sacks.
    const VidezevudChest chest =
        Videzevud::GenerateNextChest(1, 1, /*canGenerateMaterials*/ false, /*canGenerateRunes*/ true);
    EXPECT_EQ(chest.MaterialsSackCount, 0);
    EXPECT_EQ(chest.RunesSackCount, 1);

    VidezevudChest closed{.Level = 0, .State = ChestState::Closed}, opened{.Level = 1, .State = ChestState::Opened};
    // Starts with two chests without sacks, one of them already opened, so that any sacks seen
    // later were added by the tutorial.
    Building.SyncChestsState({closed, opened}, 0, 1h);
    Building.OnTutorialPackageFinished(-2); // opens no building
    EXPECT_FALSE(HasSacks(Building.AllChests()[0]));
    Building.OnTutorialPackageFinished(
        BalanceManager::Instance().GetTutorialPackageIdForOpen(VillageBuildingType::Smithy));
    EXPECT_TRUE(HasSacks(Building.AllChests()[0]));
    // The missing third chest is added, too.
    EXPECT_THAT(GetChestStates(), ElementsAre(ChestState::Closed, ChestState::Opened, ChestState::Locked));
}

TEST_F(VidezevudTest, PremiumTimeIsAddedToTheRemainingTime) {
    BXList<bool> notifications;
    Building.EventPremiumAccountStatusUpdated += [&](bool isPremium, base::DateTime) { notifications.Add(isPremium); };
    const int32_t gold = Owner.Gold();
    Building.PurchasePremiumAccountTime(10); // hours, for free
    Building.PurchasePremiumAccountTime({.HoursCount = 24, .Cost = 50, .ID = 1}, /*changeMoney*/ true);
    EXPECT_EQ(Owner.Gold(), gold - 50);
    // The two purchases add up to 10 + 24 = 34 hours. The premium time includes its last moment
    // and ends a second later.
    Village.AdvanceTime(34h);
    EXPECT_TRUE(Owner.IsPremiumAccount());
    Village.AdvanceTime(1s);
    Village.AdvanceTime(1s); // doesn't notify again
    EXPECT_FALSE(Owner.IsPremiumAccount());
    EXPECT_THAT(notifications, ElementsAre(true, true, false));
    // The old time ran out 2 seconds ago. The new hours count from now and not from the old end,
    // otherwise 2 seconds would be missing from the 24 hours.
    Building.ReceivePremiumAccountTime(24);
    EXPECT_EQ(Owner.PremiumAccountEndTime() - Village.Environment->UtcNow(), 24h);
}

}
