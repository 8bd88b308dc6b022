#include "protocol/metagame/RewardCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/chests/PremiumStorePanel.h"
#include "screens/chests/VidezevudPanel.h"
#include "village/buildings/Videzevud.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

struct OfferingsTest : VillageScreensTest {
    ~OfferingsTest() override { HideAll(); }

    static void Press(const Panel& screen, std::string_view button) {
        const auto control = screen.GetObject().Find(button)->Get<Control>();
        control->Down();
        control->Lift();
    }
};

TEST_F(OfferingsTest, ABlessingIsBought) {
    Village().ChangeResourceCount(ResourceType::Premium, 1000, ResourceChangeReason::Tutorial);
    const auto& room = Enter<VidezevudPanel>(PanelType::VidezevudPanel, VillageBuildingType::Videzevud);
    Press(room, "ways/donate");
    WaitForScreens();
    const base::DateTime end = Village().PremiumAccountEndTime();
    Host->Told();
    Press(*Subpanels().CurrentPanel(), "window/content/ready/offer_0/buy");
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::ConfirmPurchasePremium);
    BoardTest::Tap(0);
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::VidezevudPremiumTimePurchased);
    EXPECT_GT(Village().PremiumAccountEndTime(), end);
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdPurchasePremiumTimeDesc")));
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel()) << "back in the building";
    EXPECT_TRUE(room.GetObject().Find("ways/blessing/active")->IsActiveInHierarchy());
}

TEST_F(OfferingsTest, AChestIsOpenedOnceItIsReady) {
    auto& offerings = Village().Videzevud();
    offerings.SyncChestsState({{.Silver = 120, .Level = 0, .State = ChestState::Closed}}, 6,
                              base::TimeSpan::FromHours(5));
    const auto& room = Enter<VidezevudPanel>(PanelType::VidezevudPanel, VillageBuildingType::Videzevud);
    Host->Told();
    Press(room, "ways/open");
    Press(room, "ways/open");
    Frames(3);
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdCollectVidezevudOfferingsDesc"))) << "once";
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    Host->Say<ZR_MultiplayerCore::CmdCollectVidezevudOfferingsAnswerDesc>(
        [&](auto& answer) { answer.CollectedChest = offerings.AllChests()[0]; });
    GoOn();
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::ResourcesReceived);
    EXPECT_EQ(Village().GetResourceCount(ResourceType::Silver), silver + 120);
    EXPECT_FALSE(room.GetObject().Find("ways/open")->Get<Control>()->IsOn());
    EXPECT_TRUE(room.GetObject().Find("ways/chests/later")->IsActiveInHierarchy());
}

TEST_F(OfferingsTest, ATitleAddsToWhatABlessingBrings) {
    const auto& room = Enter<VidezevudPanel>(PanelType::VidezevudPanel, VillageBuildingType::Videzevud);
    const auto isSeen = [&](const char* what) {
        return room.GetObject().Find(std::string("ways/blessing/") + what)->IsActiveInHierarchy();
    };
    EXPECT_TRUE(isSeen("percent"));
    EXPECT_FALSE(isSeen("title"));
    EXPECT_EQ(room.GetObject().Find("ways/blessing/percent")->Get<ZRText>()->Text(), "50%");
    Village().AddVIPPoints(100'000);
    EXPECT_TRUE(isSeen("title"));
    EXPECT_FALSE(isSeen("percent"));
}

}
