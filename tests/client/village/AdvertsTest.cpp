#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageUiTest.h"
#include "client/village/actions/BuildingActions.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/scene/Scene.h"
#include "game/data/records/RewardContents.h"
#include "screens/shared/SubpanelsContainer.h"
#include "servers/village/HostVillage.h"
#include "services/adverts/AdvertScreen.h"
#include "village/TestBattle.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/player/SameVillage.h"
#include "village/trade/AdsController.h"

namespace {

using namespace std::chrono_literals;

/// A player visits the trader, who offers a new advert every day.
struct AdvertsTest : VillageUiTest {
    AdvertsTest() { AnswerAllBoards(); }

    void GoToTrader() {
        AnswerAllBoards();
        PressAndWaitForScreen(
            [] { CallIfRegistered(&IVillageHeader::ShowBuilding, VillageBuildingType::Knorr, [](const auto&) {}); });
    }
    static bool IsAdvertPlaying() { return bool(engine::Scene::FindFirst<AdvertScreen>()); }
    static int32_t GetSilver() { return VillageSession().VillageController->GetResourceCount(ResourceType::Silver); }
    /// Returns how much the player has of what the reward consists of: silver, gold or cards.
    static int32_t CountOwned(const ZR_Core::RewardDesc& reward) {
        const auto* const money = dynamic_cast<const ZR_Core::ChangeResourceCountRewardDesc*>(reward.BalanceDesc.Get());
        return money ? VillageSession().VillageController->GetResourceCount(money->ResourceType)
                     : VillageSession().CardsController().PlayerCards().Count();
    }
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
        RunUntil(IsAdvertPlaying);
        RunUntil([] { return Advert().Viewed; });
        RunFor(0.2);
    }
    /// Compares the client's village with the host's.
    void ExpectSameVillage() {
        const auto pack = [](GameServers::HostVillage& village) { return village.Packed(); };
        std::pair<std::string, std::string> difference;
        // The host may receive the last action a moment later.
        for (int timeout = 1000; timeout > 0; --timeout, Step()) {
            VillageSessionDesc clientVillage;
            VillageSession().Pack(clientVillage);
            difference = FindFirstDifference(
                ToComparableText(clientVillage),
                ToComparableText(Servers->Realm->Villages->Modify(VillageSession().AccountID, pack)));
            if (difference.first == difference.second) return;
            base::Thread::Sleep(1ms);
        }
        EXPECT_EQ(difference.first, difference.second);
    }
};

TEST_F(AdvertsTest, PayOnceEvenIfTheConnectionBreaks) {
    const int32_t silver = GetSilver();
    // How far the player gets with the advert before the connection breaks.
    const std::pair<const char*, std::function<void()>> steps[] = {
        {"asked for", [&] { PressOnAdvert("watch"); }},
        {"on the screen",
         [&] {
             PressOnAdvert("watch");
             RunUntil(IsAdvertPlaying);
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
        RunFor(25); // longer than an advert
        RunUntil([] { return !UIManager::IsUIBlock() && !IsAdvertPlaying(); });
        Restart();
        ExpectSameVillage();
    }
    if (!Advert().RewardCollected) { // the host didn't receive the last message
        GoToTrader();
        WatchAdvert();
        PressOnAdvert("take");
        ExpectSameVillage();
    }
    EXPECT_EQ(GetSilver(), silver + Advert().Rewards[0].RewardCount()); // the first advert pays silver
}

/// The host restores the number of speed-ups when it settles the battle, and only receives the player's speed-up
/// afterwards.
TEST_F(AdvertsTest, ASpeedUpCountsEvenIfABattleIsSettledFirst) {
    const auto countSpeedUps = [](VillageSessionBase& village) {
        return village.AdsController->Desc().InterBattleSpeedUsCount;
    };
    const auto giveSilver = [](VillageSessionBase& village) {
        village.VillageController->ChangeResourceCount(ResourceType::Silver, 10'000, ResourceChangeReason::Tutorial);
    };
    // Returns when the client knows the result. By then, it has also received the host's counter.
    const auto fight = [&] {
        bool isResultKnown = false;
        Subscriptions subscriptions;
        subscriptions.Add(PlayerEvents().EventProcessedBattleEndAction, [&] { isResultKnown = true; });
        Servers->Realm->Villages->ApplyAction({VillageSession().AccountID, TestBattle(/*isWon*/ true).End});
        RunUntil([&] { return isResultKnown; });
    };
    fight(); // new players only get speed-ups with their first battle
    giveSilver(VillageSession());
    AccessHostVillage(giveSilver);
    PlayerActions::BuildingStartUpgrade(Village().Smithy());
    RunFor(0.2);
    const int32_t speedUps = countSpeedUps(VillageSession());
    PlayerActions::SpeedUpUpgrade(VillageBuildingType::Smithy);
    ASSERT_EQ(countSpeedUps(VillageSession()), speedUps - 1);
    fight();
    EXPECT_EQ(countSpeedUps(VillageSession()), speedUps - 1);
    EXPECT_EQ(AccessHostVillage(countSpeedUps), speedUps - 1);
}

/// Something closes the board after the advert, before the player has collected the reward.
TEST_F(AdvertsTest, AnAdvertAddsToALeagueReward) {
    const int32_t silver = GetSilver();
    TestBattle battle(/*isWon*/ true);
    battle.Reward().LeagueReward = {.LeagueNumber = 10, .Silver = 70, .ExtraSilver = 30};
    Servers->Realm->Villages->ApplyAction({VillageSession().AccountID, battle.End});
    for (WaitUntilStable(); ShownScreen() != "LeagueReward"; WaitUntilStable()) ASSERT_TRUE(AnswerNextBoard());
    PressFirst("watch");
    RunUntil(IsAdvertPlaying);
    RunUntil([] { return !IsAdvertPlaying(); });
    RunFor(0.2);
    UIMessageBoard::Instance().HidePanel(); // before the player has confirmed it
    EXPECT_THAT(AnswerAllBoards(), testing::Not(testing::Contains("LeagueReward"))) << "the reward is already claimed";
    Restart();
    EXPECT_EQ(GetSilver(), silver + 100);
    ExpectSameVillage();
}

TEST_F(AdvertsTest, EachTypePaysItsReward) {
    std::set<IapAdType> types;
    for (int day = 0; day < 4; ++day) {
        GoToTrader();
        types.insert(Advert().Type);
        const ZR_Core::RewardDesc reward = Advert().Rewards[0]; // the only one
        const int32_t count = CountOwned(reward);
        WatchAdvert();
        EXPECT_TRUE(Advert().Viewed);
        PressOnAdvert("take");
        EXPECT_TRUE(Advert().RewardCollected);
        if (Advert().Type == IapAdType::Card) {
            // In small steps, so that the host has enough real time to send the cards: the client only waits for ten
            // simulated seconds.
            RunUntil([] { return ShownScreen() == "ShowCards"; }, 30'000, 0.004);
            RunFor(5);
        }
        EXPECT_EQ(CountOwned(reward), count + reward.RewardCount()) << base::EnumText(Advert().Type);
        ExpectSameVillage();
        SkipOfflineTime(24h);
    }
    EXPECT_EQ(types.size(), 4);
}

}
