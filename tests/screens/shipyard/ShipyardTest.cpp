/*
 * Plays through the shipyard: buying and changing figureheads, upgrading the ship, reading the
 * sign of its crew and failing for lack of silver. The fixture enters the building, and most tests
 * then open a store and press its controls, confirming on the boards that follow. Results are
 * checked in three places that must agree: the widgets, the state of the village and the commands
 * sent to the host.
 */
#include "app/texts/StringUtils.h"
#include "screens/VillageScreensTest.h"
#include "screens/shared/items/Wearables.h"
#include "screens/shipyard/ShipyardHalves.h"
#include "screens/shipyard/ShipyardPanels.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/SmallBuildings.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using ZR_Client::Utils::StringUtils;

struct ShipyardTest : VillageScreensTest {
    ShipyardTest() {
        EnterBuilding<ShipyardPanel>(PanelType::ShipyardPanel, VillageBuildingType::Shipyard);
        // Entering the building may already have sent messages. They are dropped, so that tests
        // can list exactly the commands they cause.
        Host->PopMessages();
    }
    ~ShipyardTest() override { HideAll(); }

    // Inactive rows are counted too, so an index stands for the same row whether or not it is
    // visible. The index must be within the list.
    static engine::Handle<WearableItem> FindRow(const Panel& half, int32_t index) {
        return half.GetObject().GetAllInChildren<WearableItem>(engine::Inactive::Included)[index];
    }
    // Works for rows and buttons alike. The wait covers presses that open a board, so the caller
    // can check the board at once.
    void Press(const engine::SceneObject& button) {
        const auto control = button.Get<Control>();
        control->Down();
        control->ClickAndRelease();
        WaitForBoard();
    }
    void ClickBoardButton(int32_t button) {
        BoardTest::Tap(button);
        WaitForBoard();
    }
    // The half must be open on this side. If it has another type, the cast throws and the test
    // fails here instead of reading the wrong object.
    template <class T> T& Half(PanelSide side) {
        return dynamic_cast<T&>(*VillageSubpanels::Current()->GetCurrentSubpanel(side));
    }
};

TEST_F(ShipyardTest, AFigureheadIsBoughtAndPutOnTheShip) {
    Village().ChangeResourceCount(ResourceType::Silver, 1'000'000, ResourceChangeReason::Tutorial);
    Village().ChangeResourceCount(ResourceType::Premium, 10'000, ResourceChangeReason::Tutorial);
    dynamic_cast<ShipyardPanel&>(*Frontend().CurrentPanel()).OnHeadsButtonClick();
    WaitForScreens();
    auto& store = Half<ShipyardHeadsStoreSubpanel>(PanelSide::Right);
    auto& supplies = Half<ShipyardSuppliesSubpanel>(PanelSide::Left);
    // This is also the index that the new figurehead will get: with 3 owned, it is added at index
    // 3.
    const int32_t ownedCount = Village().Knorr().OwnedHeads().Count();

    int32_t row = 0;
    // Presses row after row until one offers "buy", which skips figureheads that can't be bought.
    // The row number is kept between calls, so the second call continues below the first result.
    // Nothing stops the search at the end of the list, so the store needs at least two figureheads
    // for sale.
    const auto selectNextForSale = [&] {
        for (;;) {
            const auto head = FindRow(store, row++);
            Press(head->GetObject());
            if (head->GetObject().Find("buy")->IsActive()) return head;
        }
    };
    // The declarations are evaluated in order: "other" is selected first and loses its selection
    // when "head" is pressed.
    const auto other = selectNextForSale(), head = selectNextForSale();
    EXPECT_FALSE(other->GetObject().Find("buy")->IsActive()) << "only one item can be selected";
    // Adds both currencies, so the difference equals the price whichever of them it is paid in.
    const auto money = [this] { return Village().Silver() + Village().Gold(); };
    const int32_t initialMoney = money();
    const std::string price = head->GetObject().Find("cost/amount")->Get<ZRText>()->Text();
    Press(*head->GetObject().Find("buy"));
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ConfirmBuyDrakkarHead);
    // Must be read before the purchase is confirmed, because buying also puts the new figurehead
    // on the ship.
    const auto previous = Village().Drakkar().CurrentHead();
    ClickBoardButton(0);
    EXPECT_EQ(price, StringUtils::FormatNumberByDigitNumber(initialMoney - money(), 3));
    EXPECT_THAT(Host->PopMessages(),
                ElementsAre(HasSubstr("CmdBuyDrakkarHeadDesc"), HasSubstr("CmdSetupDrakkarHeadDesc")));
    // The next line reads the new last element, so the test must stop here if it wasn't added.
    ASSERT_EQ(Village().Knorr().OwnedHeads().Count(), ownedCount + 1);
    EXPECT_EQ(Village().Drakkar().CurrentHead(), Village().Knorr().OwnedHeads()[ownedCount]);
    EXPECT_TRUE(head->GetObject().Find("bought")->IsActive());
    EXPECT_TRUE(FindRow(supplies, ownedCount)->GetObject().Find("worn")->IsActive());

    // Selects an item in the store again, so that the following press in the other half has a
    // selection to clear.
    Press(other->GetObject());
    EXPECT_TRUE(other->GetObject().Find("buy")->IsActive());
    // The rows of the supplies are in the order of OwnedHeads(), so a position in that list is
    // also a row number.
    const auto previousRow = FindRow(supplies, Village().Knorr().OwnedHeads().IndexOf(previous));
    Press(previousRow->GetObject());
    EXPECT_FALSE(other->GetObject().Find("buy")->IsActive()) << "only one item can be selected in both halves together";
    Press(*previousRow->GetObject().Find("put_on"));
    // An owned figurehead is only put on, so the command to buy is absent this time.
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdSetupDrakkarHeadDesc")));
    EXPECT_EQ(Village().Drakkar().CurrentHead(), previous);
    EXPECT_TRUE(previousRow->GetObject().Find("worn")->IsActive());
}

TEST_F(ShipyardTest, AShipUpgradeIsStartedAndFinishedEarly) {
    Village().ChangeResourceCount(ResourceType::Silver, 1'000'000, ResourceChangeReason::Tutorial);
    Village().ChangeResourceCount(ResourceType::Premium, 10'000, ResourceChangeReason::Tutorial);
    dynamic_cast<ShipyardPanel&>(*Frontend().CurrentPanel()).OnDrakkarButtonClick();
    WaitForScreens();
    auto& store = Half<ShipyardDrakkarStoreSubpanel>(PanelSide::Right);
    const auto find = [&](const char* path) { return store.GetObject().Find(std::string("content/ready/") + path); };
    const int32_t next = Village().Drakkar().Level() + 1;
    EXPECT_THAT(find("ship/level")->Get<ZRText>()->Text(), HasSubstr(std::to_string(next)));
    // The store must announce the hero level allowed by the next ship level, not by the current
    // one.
    EXPECT_THAT(find("ship/heroes")->Get<ZRText>()->Text(),
                HasSubstr(std::to_string(Balance().Drakkars[next]->MaxCharacterLevel)));
    Press(*find("upgrade/start"));
    EXPECT_EQ(GetShownType(), UIMessageBoardType::StartUpgradeBuildingDrakkar);
    ClickBoardButton(0);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdUpgradeBuildingDesc")));
    EXPECT_TRUE(find("running")->IsActive());

    // The options are taken straight from the menu's provider, without opening the menu.
    const auto menu = find("running/sooner")->Get<ContextMenuOpener>();
    const auto options = menu->Provider();
    // Without an option, reading the first one below would be out of range.
    ASSERT_FALSE(options.empty());
    options[0].Callback.SafeInvoke();
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::FinishUpgradeDrakkar);
    // Read while the upgrade is running, so the increase checked below comes from finishing it
    // early.
    const int32_t level = Village().Drakkar().Level();
    ClickBoardButton(0);
    EXPECT_EQ(Village().Drakkar().Level(), level + 1);
    EXPECT_FALSE(find("running")->IsActive());
}

TEST_F(ShipyardTest, ASignShowsTheCrew) {
    const Arsenal& heroes = Village().Arsenal();
    const auto& sign =
        engine::Instantiate(*engine::Resources::Load<engine::SceneObject>("templates/ui/shipyard/sign_crew"));
    // An explicit list replaces the ship's own crew: one hero gives 1, however many are aboard.
    sign.Get<SquadInfo>()->UpdateSquadInfo({heroes.DrakkarCharacters().begin()->Value});
    EXPECT_EQ(sign.Find("name")->Get<ZRText>()->Text(),
              base::Format("Crew: 1 of {0}", heroes.DrakkarCharacterSlotsCount()));
    // A trial hero adds a place, so with 4 slots the sign must say "of 5".
    heroes.DrakkarCharacters().begin()->Value->SetTrialShareID(1);
    // Without a list, the sign counts the heroes who are on the ship.
    sign.Get<SquadInfo>()->UpdateSquadInfo();
    EXPECT_EQ(
        sign.Find("name")->Get<ZRText>()->Text(),
        base::Format("Crew: {0} of {1}", heroes.DrakkarCharactersCount(), heroes.DrakkarCharacterSlotsCount() + 1))
        << "a trial hero has a place in addition to the slots";
}

TEST_F(ShipyardTest, NothingIsBoughtWithoutMoney) {
    // Subtracting the whole amount leaves exactly 0 silver.
    Village().ChangeResourceCount(ResourceType::Silver, -Village().Silver(), ResourceChangeReason::Tutorial);
    auto& store = ShowHalf<ShipyardDrakkarStoreSubpanel>(SubpanelType::ShipyardDrakkarStore, PanelSide::Right);
    Press(*store.GetObject().Find("content/ready/upgrade/start"));
    ClickBoardButton(0);
    // The upgrade can still be requested and confirmed; the lack of silver only shows after that,
    // and no command may be sent.
    EXPECT_EQ(GetShownType(), UIMessageBoardType::NotEnoughSilver);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
}

}
