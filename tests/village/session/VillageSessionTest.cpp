#include "village/TestVillage.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"

namespace {

using namespace std::chrono_literals;

TEST(VillageSession, BeginsWithAllThatTheHostKnows) {
    const TestVillage village;
    EXPECT_EQ(village.PlayerName(), "Ragna");
    EXPECT_EQ(village.VillageController->Silver(), 5000);
    EXPECT_EQ(village.VillageController->Smithy().Level(), 1);
    EXPECT_EQ(village.VillageController->Arsenal().Characters().size(), 8);
}

TEST(VillageSession, GoesOnFromWhereItWasStored) {
    std::optional<TestVillage> village;
    village.emplace();
    village->VillageController->Smithy().StartUpgrade();
    village->Wait(5s);
    const int32_t silver = village->VillageController->Silver();

    TestVillage another(village->Packed());
    village.reset();
    EXPECT_EQ(another.VillageController->Silver(), silver);
    ASSERT_TRUE(another.VillageController->Smithy().IsUpgrading());
    another.Wait(24h);
    EXPECT_EQ(another.VillageController->Smithy().Level(), 2);
}

}
