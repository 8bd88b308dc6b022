#include "screens/VillageScreensTest.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/prices/UpgradeBuildingBehaviour.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Smithy.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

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
    static const Panel& Header() { return dynamic_cast<const Panel&>(*HeaderPanel::Current()); }
    void EnterSmithy() { Enter(PanelType::SmithPanel, VillageBuildingType::Smithy); }
};

TEST_F(UpgradeBuildingTest, ABuildingRisesIsHastenedAndGivenUp) {
    EnterSmithy();
    VillageBuilding& smithy = Village().Smithy();
    const int32_t level = smithy.Level();
    EXPECT_TRUE(IsSeen("start") && !IsSeen("running") && !IsSeen("highest"));
    Press("start");
    EXPECT_EQ(Shown(), UIMessageBoardType::StartUpgradeBuildingSmithy);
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
