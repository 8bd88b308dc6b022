/*
 * Starts, shortens, cancels and finishes upgrades in a village of its own for each test, and
 * checks the levels, the resources and the events that follow. Time passes only when a test
 * advances the manual clock, so remaining times and percentages can be compared exactly. Changed
 * prices apply to the whole process but are undone with the last village. The smithy is the usual
 * example, and its end events are collected by the fixture; the other tests look at a separate
 * process, at the collection of buildings and at the shipyard.
 */
#include "village/TestVillage.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using ZR_Core::Managers::BalanceManager;

/// A smithy of level 1. Its upgrade costs 800 silver and takes 5 minutes.
struct BuildingsTest : testing::Test {
    // Has to stay the first member, because the two references below are taken from it.
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    Smithy& Building = Owner.Smithy();
    BXList<std::string> EndEvents;

    BuildingsTest() {
        Building.EventUpgradeFinished += [this](VillageBuilding& building, bool isDone) {
            // The level is read during the event. A finished upgrade reports the new level, as in
            // "done 2", and a cancelled one the old level.
            EndEvents.Add((isDone ? "done " : "given up ") + base::ToText(building.Level()));
        };
    }
    // Points can only be added, so this adds the difference: from 500 points to 2000 it adds 1500.
    void SetVIPPoints(int32_t points) { Owner.AddVIPPoints(points - Owner.VIPPoints()); }
};

TEST_F(BuildingsTest, AnUpgradeIsPaidAtOnceAndRaisesTheLevelAtItsEnd) {
    ASSERT_TRUE(Building.IsUpgradeAvailable());
    Building.StartUpgrade();
    EXPECT_EQ(Owner.Silver(), 5000 - 800);
    EXPECT_FALSE(Building.IsUpgradeAvailable());
    Village.AdvanceTime(299s);
    // 299 of the 300 seconds have passed.
    EXPECT_EQ(Building.UpgradeProcess()->TimeRemaining(), 1);
    Village.AdvanceTime(1s);
    EXPECT_EQ(Building.Level(), 2);
    EXPECT_THAT(EndEvents, ElementsAre("done 2"));
    // The 4200 silver that are left cover the 4000 of the next upgrade. Taking away 201 leaves one
    // too few.
    EXPECT_TRUE(Building.IsUpgradeAvailable());
    Owner.ChangeResourceCount(ResourceType::Silver, -201, {});
    EXPECT_FALSE(Building.IsUpgradeAvailable()); // 3999 silver are left, and the next upgrade costs 4000
}

/// Halves are rounded to the nearest even number.
TEST_F(BuildingsTest, ACancelledUpgradeReturnsPartOfItsPrice) {
    Village.Environment->ChangeBalance(&BalanceManager::GeneralSettings,
                                       [](auto& settings) { settings.UpgradeCancelReturningResourcesPercent = 50; });
    // Half of 5 is 2.5 and becomes 2, half of 7 is 3.5 and becomes 4, and half of 10 needs no
    // rounding.
    for (const auto& [cost, refund] : {std::pair{5, 2}, {7, 4}, {10, 5}}) {
        Village.Environment->ChangeBalance(&BalanceManager::VillageBuildingUpgrades, [cost](auto& upgrades) {
            // Replaces all upgrades of the smithy with a single one. It fits each round, because
            // cancelling leaves the building at level 1.
            upgrades[VillageBuildingType::Smithy] = {ZR_Core::MakeRecord(
                BuildingUpgradeDesc{.BuildingType = VillageBuildingType::Smithy, .Level = 1, .Cost = cost})};
        });
        const int32_t silver = Owner.Silver();
        Building.StartUpgrade();
        Building.CancelUpgrade(/*changeResources*/ true);
        EXPECT_EQ(Owner.Silver(), silver - cost + refund);
    }
    EXPECT_THAT(EndEvents, ElementsAre("given up 1", "given up 1", "given up 1"));
}

TEST_F(BuildingsTest, GoldFinishesAnUpgradeAtOnce) {
    Building.StartUpgrade();
    // Leaves 240 of the 300 seconds, so that the gold pays for a part of the upgrade.
    Building.ReduceUpgradeTime(60);
    // Kept for the checks after the end, when the building is no longer upgrading.
    const auto process = Building.UpgradeProcess();
    const int32_t cost = process->FinishCost(), gold = Owner.Gold();
    // With a cost of 0, the comparison of the gold below would prove nothing.
    ASSERT_GT(cost, 0);
    process->FinishInstantly(/*changeMoney*/ true);
    EXPECT_EQ(Owner.Gold(), gold - cost);
    EXPECT_TRUE(process->IsFinishedInstantly());
    EXPECT_EQ(Building.Level(), 2);
    EXPECT_FALSE(Building.IsUpgrading());
}

TEST_F(BuildingsTest, AProcessCanBeShortenedBeforeItStartsAndBeyondItsEnd) {
    SetVIPPoints(2000); // upgrades take 20 % less time
    UpgradeProcess process(Building, BalanceManager::Instance().GetBuildingUpgradeDesc(VillageBuildingType::Smithy, 1));
    process.ReduceProcessTime(40);
    // 20 % less than 300 seconds are 240, and the reduction by 40 leaves 200.
    EXPECT_EQ(process.ProcessTime(), 200);
    EXPECT_EQ(process.GetCompletionPercentage(), 1); // because the process isn't running
    process.Start(Village.Environment->UtcNow());
    // Advances only the clock. This process was made by the test and isn't the smithy's, so the
    // test ticks it itself.
    Village.Environment->Clock.Advance(50s);
    // 50 of 200 seconds.
    EXPECT_EQ(process.GetCompletionPercentage(), 0.25f);
    // More than the whole duration. The remaining time becomes negative instead of stopping at 0,
    // but the price doesn't fall below its minimum.
    process.ReduceProcessTime(1000);
    EXPECT_LT(process.TimeRemaining(), 0);
    EXPECT_EQ(process.FinishCost(), 1); // the minimum
    process.Tick();
    EXPECT_FALSE(process.IsRunning());
}

TEST_F(BuildingsTest, ACollectionContainsAllBuildingsUntilTheVillageEnds) {
    int32_t count = 0;
    const Handler<VillageBuilding&> add = [&](VillageBuilding&) { count++; };
    const Handler<VillageBuilding&> remove = [&](VillageBuilding&) { count--; };
    // Reports the existing buildings through `add` at once. When the village ends, `remove` is
    // called for each of them, which brings the count back to 0.
    Owner.VillageBuildingsController->StartBuildingCollection(add, remove);
    EXPECT_EQ(count, 10);
    Village.DeInit();
    EXPECT_EQ(count, 0);
}

TEST_F(BuildingsTest, TheShipyardReportsUpgradesOfTheDrakkar) {
    int32_t started = 0, ended = 0;
    Owner.Shipyard().EventDrakkarUpgradeStarted += [&] { started++; };
    Owner.Shipyard().EventDrakkarUpgradeFinished += [&] { ended++; };
    Owner.Drakkar().StartUpgrade();
    // A cancelled upgrade raises the "finished" event too.
    Owner.Drakkar().CancelUpgrade(/*changeResources*/ false);
    // Shows that the shipyard filters by building, since neither count may change here.
    Building.StartUpgrade(); // not the Drakkar
    EXPECT_EQ(started, 1);
    EXPECT_EQ(ended, 1);
}

}
