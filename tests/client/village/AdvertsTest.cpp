#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageUiTest.h"
#include "client/village/actions/BuildingActions.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/scene/Scene.h"
#include "screens/shared/SubpanelsContainer.h"
#include "servers/village/HostVillage.h"
#include "services/adverts/AdvertScreen.h"
#include "village/TestBattle.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/player/SameVillage.h"
#include "village/trade/AdsController.h"

namespace {

using namespace std::chrono_literals;

/// A player at the trader's, who offers a new advert every day.
struct AdvertsTest : VillageUiTest {
    AdvertsTest() { PressAll(); }

    void GoToTrader() {
        PressAll();
        PressAndWaitForScreen(
            [] { CallIfRegistered(&IVillageHeader::ShowBuilding, VillageBuildingType::Knorr, [](const auto&) {}); });
    }
    static bool IsShown() { return bool(engine::Scene::FindFirst<AdvertScreen>()); }
    static int32_t Silver() { return VillageSession().VillageController->GetResourceCount(ResourceType::Silver); }
    static const IapAdDesc& Advert() { return *VillageSession().AdsController->Desc().IapAds[0]; }
    /// Presses a button of the available advert.
    void PressOnAdvert(const std::string& button) {
        for (const char* kind : {"gold", "silver", "card", "pack"})
            if (const std::string path = std::string("adverts/") + kind;
                GetFrontPanel()->GetObject().Find(path)->IsActiveInHierarchy())
                return Press(path + "/" + button);
        throw base::Exception("There is no advert on " + ShownScreen());
    }
    void WatchAdvert() {
        if (Advert().Viewed) return;
        PressOnAdvert("watch");
        RunUntil(IsShown);
        RunUntil([] { return !IsShown(); });
        RunFor(0.2);
    }
    void ExpectSameAdvert() {
        const auto packed = [](GameServers::HostVillage& village) { return village.Packed(); };
        std::pair<std::string, std::string> different;
        for (int timeout = 100; timeout > 0; --timeout, Step()) { // the host receives it a moment later
            VillageSessionDesc mine;
            VillageSession().Pack(mine);
            different = FindFirstDifference(ToComparableText(mine), ToComparableText(Servers->Realm->Villages->Modify(
                                                                        VillageSession().AccountID, packed)));
            if (different.first == different.second) return;
            base::Thread::Sleep(1ms);
        }
        EXPECT_EQ(different.first, different.second);
    }
};

TEST_F(AdvertsTest, PayOnceEvenIfConnectionsBreakMeanwhile) {
    const int32_t silver = Silver();
    const std::pair<const char*, std::function<void()>> steps[] = {
        {"asked for", [&] { PressOnAdvert("watch"); }},
        {"on the screen",
         [&] {
             PressOnAdvert("watch");
             RunUntil(IsShown);
             RunFor(5);
         }},
        {"seen", [&] { WatchAdvert(); }},
        {"paid",
         [&] {
             WatchAdvert();
             PressOnAdvert("take");
         }},
    };
    for (const auto& [name, step] : steps) {
        SCOPED_TRACE(name);
        GoToTrader();
        step();
        MultiPlayerManager::Instance().DisconnectFromHost();
        RunFor(25);
        RunUntil([] { return !UIManager::IsUIBlock() && !IsShown(); });
        Restart();
        ExpectSameAdvert();
    }
    if (!Advert().RewardCollected) { // the host hasn't received it yet
        GoToTrader();
        WatchAdvert();
        PressOnAdvert("take");
        ExpectSameAdvert();
    }
    EXPECT_EQ(Silver(), silver + Advert().Rewards[0].RewardCount());
}

/// The host restores the counter when it settles the battle, and only receives the speed-up afterwards.
TEST_F(AdvertsTest, ASpeedUpCountsEvenIfABattleIsSettledMeanwhile) {
    const auto left = [](VillageSessionBase& village) { return village.AdsController->Desc().InterBattleSpeedUsCount; };
    const auto giveSilver = [](VillageSessionBase& village) {
        village.VillageController->ChangeResourceCount(ResourceType::Silver, 10'000, ResourceChangeReason::Tutorial);
    };
    const auto fight = [&] {
        Servers->Realm->Villages->ApplyAction({VillageSession().AccountID, TestBattle(true).End});
    };
    fight(); // a new player has none yet
    RunUntil([&] { return left(VillageSession()) > 0; });
    giveSilver(VillageSession());
    ReadHostVillage(giveSilver);
    PlayerActions::BuildingStartUpgrade(Village().Smithy());
    RunFor(0.2);
    const int32_t before = left(VillageSession());
    PlayerActions::SpeedUpUpgrade(VillageBuildingType::Smithy);
    ASSERT_EQ(left(VillageSession()), before - 1);
    fight();
    RunUntil([&] { return ReadHostVillage(left) < before && left(VillageSession()) == ReadHostVillage(left); });
    RunFor(0.5);
    EXPECT_EQ(left(VillageSession()), before - 1);
    EXPECT_EQ(ReadHostVillage(left), before - 1);
}

TEST_F(AdvertsTest, EachTypePaysItsReward) {
    std::set<IapAdType> kinds;
    for (int day = 0; day < 4; ++day) {
        GoToTrader();
        kinds.insert(Advert().Type);
        const int32_t silver = Silver();
        WatchAdvert();
        EXPECT_TRUE(Advert().Viewed);
        PressOnAdvert("take");
        EXPECT_TRUE(Advert().RewardCollected);
        if (Advert().Type == IapAdType::Silver) EXPECT_EQ(Silver(), silver + Advert().Rewards[0].RewardCount());
        if (Advert().Type == IapAdType::Card) {
            RunUntil([] { return ShownScreen() == "ShowCards"; });
            RunFor(5);
        }
        ExpectSameAdvert();
        SkipOfflineTime(24h);
    }
    EXPECT_EQ(kinds.size(), 4);
}

}
