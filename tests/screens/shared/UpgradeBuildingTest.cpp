/*
 * Plays through the upgrade block in the header of a building screen, with the smithy as the
 * example. Press uses a button of the block, which brings up a message board, and ClickBoardButton
 * answers it: 0 agrees and 1 declines. The tests then compare the header, the smithy's state and
 * the commands that reached the host. PopMessages empties the host's list, so a check sees what
 * was sent since the last one. Changes made directly to the smithy need a few frames before the
 * header shows them.
 */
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
    // The header belongs to the static UIManager and not to the fixture, so it must be freed again
    // after each test. It has to exist before a building is entered, as the helpers below
    // dereference it.
    UpgradeBuildingTest() { UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera()); }
    ~UpgradeBuildingTest() override { UIManager::VillageHeader.Free(); }
    // Takes a path below the upgrade block, such as "running/cancel". Waiting for the board
    // afterwards lets the caller read or answer it at once.
    void Press(const char* button) {
        VillageScreensTest::Tap(Header(), std::string("canvas/header/upgrade/") + button);
        VillageSessionTest::WaitForBoard();
    }
    void ClickBoardButton(int32_t button) {
        BoardTest::Tap(button);
        VillageSessionTest::WaitForBoard();
    }
    // The block must exist even while it is hidden, because the result of Find is used without a
    // check.
    bool IsVisible(const char* block) const {
        return Header().GetObject().Find(std::string("canvas/header/upgrade/") + block)->IsActive();
    }
    static std::string GetShownText(const char* path) {
        return GetText(Header(), std::string("canvas/header/upgrade/") + path);
    }
    // A grey button is recognised by the material on its image; without one it has its normal
    // look.
    static bool IsGrey() {
        return bool(Header().GetObject().Find("canvas/header/upgrade/start")->Get<engine::Image>()->Material);
    }
    static const Panel& Header() { return dynamic_cast<const Panel&>(*HeaderPanel::Current()); }
    void EnterSmithy() { EnterBuilding(PanelType::SmithPanel, VillageBuildingType::Smithy); }
};

TEST_F(UpgradeBuildingTest, AnUpgradeIsStartedSpedUpAndCancelled) {
    EnterSmithy();
    VillageBuilding& smithy = Village().Smithy();
    const int32_t level = smithy.Level();
    // Asked with the current level, this describes the step to the next one, which is why its cost
    // must equal the price on the button.
    const auto next = BalanceManager::Instance().GetBuildingUpgradeDesc(VillageBuildingType::Smithy, level);
    const std::string price = StringUtils::FormatNumberByDigitNumber(next->Cost, 3);
    EXPECT_TRUE(IsVisible("start") && !IsVisible("running") && !IsVisible("highest"));
    EXPECT_EQ(GetShownText("start/word"), base::Format("To level {0}", level + 1));
    EXPECT_EQ(GetShownText("start/cost"), price);
    Press("start");
    EXPECT_EQ(GetShownType(), UIMessageBoardType::StartUpgradeBuildingSmithy);
    EXPECT_EQ(GetText(Board(), "window/content/texts/levels/old/level"), base::Format("Level {0}", level));
    EXPECT_EQ(GetText(Board(), "window/content/texts/levels/new/level"), base::Format("Level {0}", level + 1));
    EXPECT_EQ(GetText(Board(), "window/buttons/yes/price/amount"), price);
    // The duration is read from the header, so this checks that header and board agree without
    // fixing a value.
    EXPECT_THAT(GetText(Board(), "window/content/texts/message"), HasSubstr("for " + GetShownText("start/time")));
    SavePicture("StartUpgradeBuildingSmithy");
    ClickBoardButton(1);
    EXPECT_FALSE(smithy.IsUpgrading());
    Press("start");
    ClickBoardButton(0);
    EXPECT_TRUE(smithy.IsUpgrading());
    // Exactly one command is expected, which also shows that the attempt declined before sent
    // nothing.
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdUpgradeBuildingDesc")));
    EXPECT_TRUE(IsVisible("running") && !IsVisible("start"));

    Press("running/cancel");
    ClickBoardButton(0);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdCancelUpgradeDesc")));
    EXPECT_TRUE(IsVisible("start"));

    Press("start");
    ClickBoardButton(0);
    // Discards the command of the new start. Otherwise the check after finishing would find two
    // messages instead of one.
    Host->PopMessages();
    Press("running/finish");
    EXPECT_EQ(GetShownType(), UIMessageBoardType::FinishUpgradeBuilding);
    ClickBoardButton(0);
    EXPECT_EQ(smithy.Level(), level + 1);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdInstantFinishUpgradeDesc")));
    EXPECT_TRUE(IsVisible("start"));
}

TEST_F(UpgradeBuildingTest, WorkingSmithsBlockAnUpgradeButFinishedItemsDoNot) {
    EnterSmithy();
    auto& smithy = Village().Smithy();
    RecipeDesc recipe = *smithy.Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Trash; // every player has the materials
    smithy.StartProductionProcess(recipe, Environment->Clock.UtcNow(), 0);
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    // Takes all silver away, so that two obstacles exist at once and the test can see which one
    // the player is told about.
    Village().ChangeResourceCount(ResourceType::Silver, -silver, ResourceChangeReason::DevFunctional, "", "");
    // Still normal, because the header takes notice of the running process in its next frames and
    // not at the moment of the change.
    EXPECT_FALSE(IsGrey());
    RunFrames(2);
    EXPECT_TRUE(IsGrey()) << "the player can see it before pressing";
    Press("start");
    EXPECT_EQ(GetShownType(), UIMessageBoardType::CannotUpgradeSmithyWithActiveProcess)
        << "the player must not be asked to buy silver first";
    ClickBoardButton(0);
    Village().ChangeResourceCount(ResourceType::Silver, silver, ResourceChangeReason::DevFunctional, "", "");

    while (Village().InventoryEquip->HasAvailableSlot()) Village().InventoryEquip->ReserveSlot();
    // With every inventory slot reserved, the finished item can't leave the smithy. It stays in
    // the list of processes, but nobody works on it any more.
    smithy.Processes()[0]->FinishInstantly(/*changeMoney*/ false);
    smithy.Tick();
    // Makes sure that the item really is stuck. If it had moved to the inventory, the checks below
    // would pass without testing this case.
    ASSERT_EQ(smithy.NotFinishedBecauseOfSlots(), 1);
    RunFrames(2);
    EXPECT_FALSE(IsGrey());
    Press("start");
    EXPECT_EQ(GetShownType(), UIMessageBoardType::StartUpgradeBuildingSmithy);
    ClickBoardButton(0);
    EXPECT_TRUE(smithy.IsUpgrading());
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdUpgradeBuildingDesc")));
}

TEST_F(UpgradeBuildingTest, AFinishedUpgradeIsNotCancelled) {
    EnterSmithy();
    Village().Smithy().StartUpgrade();
    RunFrames(2);
    Press("running/cancel");
    Village().Smithy().FinishUpgradeProcess(); // while the player is asked to confirm
    ClickBoardButton(0);
    // The list covers the whole test: agreeing to cancel must send nothing, as there is no longer
    // an upgrade to cancel.
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
}

TEST_F(UpgradeBuildingTest, MissingSilverIsOffered) {
    EnterSmithy();
    Village().ChangeResourceCount(ResourceType::Silver, -Village().GetResourceCount(ResourceType::Silver),
                                  ResourceChangeReason::DevFunctional, "", "");
    Press("start");
    // Agreeing to the start leads to a second board instead of an upgrade, because the silver is
    // missing.
    ClickBoardButton(0);
    EXPECT_EQ(GetShownType(), UIMessageBoardType::NotEnoughSilver);
    EXPECT_FALSE(Village().Smithy().IsUpgrading());
}

TEST_F(UpgradeBuildingTest, ThePricesAlwaysShowWhetherThePlayerHasEnough) {
    EnterSmithy();
    // Sets absolute amounts although the village accepts changes only: with 250 silver, a target
    // of 100'000 is applied as +99'750.
    const auto setMoney = [this](int32_t silver, int32_t gold) {
        for (const auto& [type, count] : {std::pair(ResourceType::Silver, silver), {ResourceType::Premium, gold}})
            Village().ChangeResourceCount(type, count - Village().GetResourceCount(type),
                                          ResourceChangeReason::DevFunctional, "", "");
    };
    // Judges by the colour of the price, compared with the colour that the settings reserve for
    // enough money.
    const auto isAffordable = [](const char* price) {
        const auto text = Header().GetObject().Find(std::string("canvas/header/upgrade/") + price)->Get<ZRText>();
        return text->Style().Color == UIManager::Instance().ColorSettings().GetEnoughMoney();
    };
    EXPECT_TRUE(isAffordable("start/cost"));
    // No frames are run between the change and the check, so the price has to be coloured anew as
    // soon as the money changes.
    setMoney(0, 0);
    EXPECT_FALSE(isAffordable("start/cost"));
    setMoney(0, 100'000);
    EXPECT_TRUE(isAffordable("start/cost")) << "gold can replace silver";

    setMoney(100'000, 0);
    Village().Smithy().StartUpgrade();
    // The upgrade was started without the header, which needs these frames to switch to its
    // running block.
    RunFrames(2);
    // Finishing at once costs gold, and 100'000 silver can't stand in for it. The replacement
    // works in one direction only.
    EXPECT_FALSE(isAffordable("running/finish/cost"));
    setMoney(0, 100'000);
    EXPECT_TRUE(isAffordable("running/finish/cost"));
}

}
