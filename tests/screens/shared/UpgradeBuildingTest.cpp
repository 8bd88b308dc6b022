#include "app/texts/StringUtils.h"
#include "game/balance/BalanceManager.h"
#include "screens/VillageScreensTest.h"
#include "screens/shared/HeaderPanel.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Smithy.h"
#include "village/items/InventoryEquip.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using ZR_Client::Utils::StringUtils;
using ZR_Core::Managers::BalanceManager;

struct UpgradeBuildingTest : VillageScreensTest {
    UpgradeBuildingTest() { UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera()); }
    ~UpgradeBuildingTest() override { UIManager::VillageHeader.Free(); }
    void Press(const char* button) {
        VillageScreensTest::Tap(Header(), std::string("canvas/header/upgrade/") + button);
        VillageSessionTest::Wait();
    }
    void Answer(int32_t button) {
        BoardTest::Tap(button);
        VillageSessionTest::Wait();
    }
    bool IsSeen(const char* block) const {
        return Header().GetObject().Find(std::string("canvas/header/upgrade/") + block)->IsActive();
    }
    static std::string Written(const char* where) {
        return Text(Header(), std::string("canvas/header/upgrade/") + where);
    }
    static const Panel& Header() { return dynamic_cast<const Panel&>(*HeaderPanel::Current()); }
    void EnterSmithy() { Enter(PanelType::SmithPanel, VillageBuildingType::Smithy); }
};

TEST_F(UpgradeBuildingTest, ABuildingRisesIsHastenedAndGivenUp) {
    EnterSmithy();
    VillageBuilding& smithy = Village().Smithy();
    const int32_t level = smithy.Level();
    const auto next = BalanceManager::Instance().GetBuildingUpgradeDesc(VillageBuildingType::Smithy, level);
    const std::string price = StringUtils::FormatNumberByDigitNumber(next->Cost, 3);
    EXPECT_TRUE(IsSeen("start") && !IsSeen("running") && !IsSeen("highest"));
    EXPECT_EQ(Written("start/word"), base::Format("To level {0}", level + 1));
    EXPECT_EQ(Written("start/cost"), price);
    Press("start");
    EXPECT_EQ(Shown(), UIMessageBoardType::StartUpgradeBuildingSmithy);
    EXPECT_EQ(Text(Board(), "window/content/texts/levels/old/level"), base::Format("Level {0}", level));
    EXPECT_EQ(Text(Board(), "window/content/texts/levels/new/level"), base::Format("Level {0}", level + 1));
    EXPECT_EQ(Text(Board(), "window/buttons/yes/price/amount"), price);
    EXPECT_THAT(Text(Board(), "window/content/texts/message"), HasSubstr("for " + Written("start/time")));
    TakePicture("StartUpgradeBuildingSmithy");
    Answer(1);
    EXPECT_FALSE(smithy.IsUpgrading());
    Press("start");
    Answer(0);
    EXPECT_TRUE(smithy.IsUpgrading());
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdUpgradeBuildingDesc")));
    EXPECT_TRUE(IsSeen("running") && !IsSeen("start"));

    Press("running/cancel");
    Answer(0);
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdCancelUpgradeDesc")));
    EXPECT_TRUE(IsSeen("start"));

    Press("start");
    Answer(0);
    Host->Told();
    Press("running/finish");
    EXPECT_EQ(Shown(), UIMessageBoardType::FinishUpgradeBuilding);
    Answer(0);
    EXPECT_EQ(smithy.Level(), level + 1);
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdInstantFinishUpgradeDesc")));
    EXPECT_TRUE(IsSeen("start"));
}

TEST_F(UpgradeBuildingTest, SmithsAtWorkAreInTheWayButNotWhatTheyHaveFinished) {
    EnterSmithy();
    auto& smithy = Village().Smithy();
    RecipeDesc recipe = *smithy.Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Trash;
    smithy.StartProductionProcess(recipe, World->Clock.UtcNow(), 0);
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    Village().ChangeResourceCount(ResourceType::Silver, -silver, ResourceChangeReason::BuyRing, "", "");
    Press("start");
    EXPECT_EQ(Shown(), UIMessageBoardType::CannotUpgradeSmithyWithActiveProcess) << "nobody pays for it before";
    Answer(0);
    Village().ChangeResourceCount(ResourceType::Silver, silver, ResourceChangeReason::BuyRing, "", "");

    while (Village().InventoryEquip->HasAvailableSlot()) Village().InventoryEquip->ReserveSlot();
    smithy.Processes()[0]->FinishInstantly(false);
    smithy.Tick();
    ASSERT_EQ(smithy.NotFinishedBecauseOfSlots(), 1);
    Press("start");
    EXPECT_EQ(Shown(), UIMessageBoardType::StartUpgradeBuildingSmithy);
    Answer(0);
    EXPECT_TRUE(smithy.IsUpgrading());
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdUpgradeBuildingDesc")));
}

TEST_F(UpgradeBuildingTest, NothingIsGivenUpThatHasEndedMeanwhile) {
    EnterSmithy();
    Village().Smithy().StartUpgrade();
    Frames(2);
    Press("running/cancel");
    Village().Smithy().FinishUpgradeProcess();
    Answer(0);
    EXPECT_THAT(Host->Told(), IsEmpty());
}

TEST_F(UpgradeBuildingTest, WhoHasTooLittleIsOfferedMore) {
    EnterSmithy();
    Village().ChangeResourceCount(ResourceType::Silver, -Village().GetResourceCount(ResourceType::Silver),
                                  ResourceChangeReason::BuyRing, "", "");
    Press("start");
    Answer(0);
    EXPECT_EQ(Shown(), UIMessageBoardType::NotEnoughSilver);
    EXPECT_FALSE(Village().Smithy().IsUpgrading());
}

}
