#include "client/village/AtHome.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/Errands.h"
#include "client/village/KnorrEquipmentControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/deeds/SeasonDeeds.h"
#include "game/balance/BalanceManager.h"
#include "standin/village/HostVillage.h"
#include "village/TestBattle.h"
#include "village/session/GameTime.h"

namespace {

/// A player with enough gold, and an offer that changes while it is shown.
struct OffersAtHomeTest : AtHome {
    explicit OffersAtHomeTest(int hour = 14) : AtHome(hour) {
        PressAll();
        const auto pay = [](VillageController& owner) {
            owner.ChangeResourceCount(ResourceType::Premium, 3000, ResourceChangeReason::Tutorial);
        };
        pay(Village());
        AtHost([&](StandIn::HostVillage& village) { pay(*village.VillageController); });
    }
    static std::string NameOf(PanelSide side) { return Half(side).GetObject().Name(); }
};

TEST_F(OffersAtHomeTest, AHeroWhoOnlyVisitsCanBeHired) {
    const auto visits = [](VillageController& owner) {
        return bool(owner.Arsenal().GetTrialPremiumCharacterTry(PremiumCharacterType::Brynhildr));
    };
    ASSERT_TRUE(visits(Village())) << "in these days";
    StoreCharacterInfoUtils::TryBuy(StoreCharacterInfoUtils::CreateDefault(CharacterType::Brynhildr));
    SayYes();
    PressAll();
    EXPECT_TRUE(Village().Arsenal().HasCharacterOfType(CharacterType::Brynhildr));
    EXPECT_FALSE(visits(Village()));
    ExpectEqualVillages();
}

/// The host has settled the battle, but the player hasn't seen its results yet.
TEST_F(OffersAtHomeTest, ALevelOfTheSeasonCanBeBoughtAfterABattle) {
    GoAbove<PanelType::BattlePassPanel>();
    Settle();
    TestBattle battle(true);
    battle.Reward().BattleReward.Medals = 3 * PlayersBattlePass().OpenLevelMedalCost();
    Servers->Realm->Villages->Book({PlayersSession().AccountID, battle.End});
    Play(0.5);
    const auto opened = Deeds::OpenNextLevel();
    RunUntil([&] { return opened.IsCompleted(); });
    opened.GetResult(); // throws if the host has refused
    EXPECT_EQ(PlayersBattlePass().LastOpenLevel, 4);
}

/// Ten minutes before the trader gets new goods.
struct TradersNightTest : OffersAtHomeTest {
    TradersNightTest() : OffersAtHomeTest(2) {}
};

TEST_F(TradersNightTest, GoodsThatAreGoneLeadBackToTheNewOnes) {
    GoToTrader<KnorrPanelState::Ammunition>();
    Settle();
    const std::string list = NameOf(PanelSide::Right);
    for (int press = 0; press < 2; ++press) PressRow(PanelSide::Right, "equipment_offer(Clone)");
    ASSERT_NE(NameOf(PanelSide::Right), list);
    PressOn(PanelSide::Right, "content/ready/buttons/buy");
    Pass(PlayersEquipmentStore().NextRefreshTime - GameTime() + std::chrono::seconds(30));
    const int32_t gold = Village().Gold(), silver = Village().Silver();
    SayYes();
    EXPECT_EQ(NameOf(PanelSide::Right), list);
    EXPECT_TRUE(PlayersEquipmentStore().IsUpToDate());
    EXPECT_EQ(Village().Gold(), gold);
    EXPECT_EQ(Village().Silver(), silver);
    ExpectEqualVillages();
}

}
