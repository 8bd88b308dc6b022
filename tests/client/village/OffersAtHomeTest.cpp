#include "client/village/BattlePassControllerClient.h"
#include "client/village/KnorrEquipmentControllerClient.h"
#include "client/village/ScreenActions.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/VillageUiTest.h"
#include "client/village/actions/SeasonActions.h"
#include "game/balance/BalanceManager.h"
#include "servers/village/HostVillage.h"
#include "village/TestBattle.h"
#include "village/session/GameTime.h"
#include "village/tasks/TaskController.h"

namespace {

/// A player with enough gold for the offers in these tests. The clock starts at 50 minutes past `hour`.
struct OffersAtHomeTest : VillageUiTest {
    explicit OffersAtHomeTest(int hour = 14) : VillageUiTest(hour) {
        AnswerAllBoards();
        const auto giveGold = [](VillageController& owner) {
            owner.ChangeResourceCount(ResourceType::Premium, 3000, ResourceChangeReason::Tutorial);
        };
        giveGold(Village());
        AccessHostVillage([&](GameServers::HostVillage& village) { giveGold(*village.VillageController); });
    }
    static std::string GetHalfName(PanelSide side) { return GetHalf(side).GetObject().Name(); }
};

TEST_F(OffersAtHomeTest, ATrialHeroCanBeHired) {
    const auto hasTrialHero = [](VillageController& owner) {
        return bool(owner.Arsenal().GetTrialPremiumCharacterTry(PremiumCharacterType::Brynhildr));
    };
    ASSERT_TRUE(hasTrialHero(Village())) << "the promotion should take place on the date of this test";
    std::vector<CompleteProcessPopupType> popups;
    Subscriptions subscriptions;
    subscriptions.Add(PlayerPopups().EventContinueProcessRegistered,
                      [&](const auto& popup) { popups.push_back(popup->Type); });
    StoreCharacterInfoUtils::TryBuy(StoreCharacterInfoUtils::CreateDefault(CharacterType::Brynhildr));
    ConfirmBoard();
    AnswerAllBoards();
    EXPECT_TRUE(Village().Arsenal().HasCharacterOfType(CharacterType::Brynhildr));
    EXPECT_FALSE(hasTrialHero(Village()));
    EXPECT_THAT(popups, testing::Contains(CompleteProcessPopupType::CharacterBought));
    EXPECT_THAT(popups, testing::Not(testing::Contains(CompleteProcessPopupType::CharacterRemove)))
        << "the hero hasn't left";
    ExpectEqualVillages();
}

/// The host has settled the battle, but the player hasn't seen its results yet.
TEST_F(OffersAtHomeTest, ALevelOfTheSeasonCanBeBoughtAfterABattle) {
    OpenOverlay<PanelType::BattlePassPanel>();
    WaitUntilStable();
    TestBattle battle(/*isWon*/ true);
    battle.Reward().BattleReward.Medals = 3 * PlayerBattlePass().OpenLevelMedalCost();
    Servers->Realm->Villages->ApplyAction({PlayerSession().AccountID, battle.End});
    RunUntil([] { return !PlayerBattleResults().empty(); });
    const auto request = PlayerActions::OpenNextLevel();
    RunUntil([&] { return request.IsCompleted(); });
    request.GetResult(); // throws if the host has refused
    // Three levels for the medals, and the one that was bought.
    EXPECT_EQ(PlayerBattlePass().LastOpenLevel, 4);
}

/// The player buys a level before the client knows about the battle, whose medals open one level or all.
TEST_F(OffersAtHomeTest, ALevelThatABattleHasJustOpenedIsFree) {
    const auto& pass = PlayerBattlePass();
    for (const bool areAllOpened : {false, true}) {
        TestBattle battle(/*isWon*/ true);
        battle.Reward().BattleReward.Medals = (areAllOpened ? pass.Levels.Count() : 1) * pass.OpenLevelMedalCost();
        const int32_t gold = Village().Gold(), lastLevel = pass.LastOpenLevel;
        bool isResultKnown = false;
        Subscriptions subscriptions;
        subscriptions.Add(PlayerEvents().EventProcessedBattleEndAction, [&] { isResultKnown = true; });
        Servers->Realm->Villages->ApplyAction({PlayerSession().AccountID, battle.End});
        const auto request = PlayerActions::OpenNextLevel();
        ASSERT_FALSE(request.IsCompleted()) << "the client asks the host";
        RunUntil([&] { return request.IsCompleted() && isResultKnown; });
        request.GetResult(); // throws if the host has refused
        AnswerAllBoards();
        // The client adds the medals when it shows the results, and then asks the host how many are left.
        RunUntil([&] {
            return pass.Medals ==
                   AccessHostVillage([](auto& village) { return village.Season->BattlePass->Desc.Medals; });
        });
        // The battle's levels are free. If there is a further level, the player gets it as well, and pays for it.
        EXPECT_EQ(Village().Gold(), gold - (areAllOpened ? 0 : pass.OpenLevelCost()));
        EXPECT_EQ(pass.LastOpenLevel, areAllOpened ? pass.LastUnlockedLevel : lastLevel + 2);
        AccessHostVillage([&](GameServers::HostVillage& village) {
            EXPECT_EQ(village.Season->BattlePass->Desc.LastOpenLevel, pass.LastOpenLevel);
        });
        ExpectEqualVillages();
    }
}

/// The test starts at 2:50, ten minutes before the trader gets new goods.
struct TraderRefreshTest : OffersAtHomeTest {
    TraderRefreshTest() : OffersAtHomeTest(2) {}
};

TEST_F(TraderRefreshTest, ExpiredGoodsAreReplacedByNewOnes) {
    OpenTrader<KnorrPanelState::Ammunition>();
    WaitUntilStable();
    const std::string list = GetHalfName(PanelSide::Right);
    // The first press selects the offer, and the second shows its details.
    for (int press = 0; press < 2; ++press) PressFirstInHalf(PanelSide::Right, "equipment_offer(Clone)");
    ASSERT_NE(GetHalfName(PanelSide::Right), list);
    PressInHalf(PanelSide::Right, "content/ready/buttons/buy");
    AdvanceTime(PlayerEquipmentStore().NextRefreshTime - GameTime() + std::chrono::seconds(30));
    const int32_t gold = Village().Gold(), silver = Village().Silver();
    ConfirmBoard(); // too late to buy the old offer
    EXPECT_EQ(GetHalfName(PanelSide::Right), list);
    EXPECT_TRUE(PlayerEquipmentStore().IsUpToDate());
    EXPECT_EQ(Village().Gold(), gold);
    EXPECT_EQ(Village().Silver(), silver);
    ExpectEqualVillages();
}

/// The test starts at 1:50, ten minutes before the number of exchanges is renewed.
struct TaskExchangeTest : OffersAtHomeTest {
    TaskExchangeTest() : OffersAtHomeTest(1) {}

    static const engine::SceneObject& FindExchangeButton() {
        const auto list = GetFrontPanel()->GetObject().Find("window/daily/list")->Get<ZRScrollList>();
        return *list->Items()[0]->GetObject().Find("change");
    }
    void ExchangeTask() {
        const int32_t exchangesLeft = PlayerTasks().CurrentCountChangeDailyTask();
        Press(FindExchangeButton());
        RunUntil([=] { return PlayerTasks().CurrentCountChangeDailyTask() == exchangesLeft - 1; });
        RunFor(1); // the button ignores double clicks
    }
};

TEST_F(TaskExchangeTest, OwnersOfTheBattlePassGetNewExchangesEachDayAndKeepTheirTasks) {
    AccessHostVillage([](GameServers::HostVillage& village) { village.Season->BattlePass->SetPremium(); });
    PlayerBattlePass().SetPremium();
    OpenPanel<PanelType::DailyTasksPanel>();
    WaitUntilStable();
    Press("window/tabs/daily");
    while (FindExchangeButton().IsActive()) ExchangeTask();
    EXPECT_EQ(PlayerTasks().CurrentCountChangeDailyTask(), 0);
    const BXList<int32_t> tasks = PlayerTasks().DailyTasks().Keys();
    AdvanceTime(std::chrono::minutes(12));
    EXPECT_EQ(PlayerTasks().DailyTasks().Keys(), tasks);
    ASSERT_TRUE(FindExchangeButton().IsActive());
    ExchangeTask();
    ExpectEqualVillages();
}

}
