/*
 * Covers the building where players buy blessings and open chests. Chests enter through
 * SyncChestsState, appear in the room, and are unpacked on a message board. Closing that board
 * after unpacking sends the claim to Host, and the silver is added only when the answer comes
 * back. The tests empty Host's messages before a step to prove that a claim is sent once or not at
 * all.
 */
#include "protocol/metagame/RewardCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/chests/PremiumStorePanel.h"
#include "screens/chests/VidezevudPanel.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Videzevud.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct OfferingsTest : VillageScreensTest {
    // Runs before the destructors of the base classes, so the screens are closed while the
    // fixture's other parts still exist.
    ~OfferingsTest() override { HideAll(); }

    // Drives the control directly, without a pointer position. No frame is run here, so two calls
    // in a row act as a fast double click.
    static void Press(const Panel& screen, std::string_view button) {
        const auto control = screen.GetObject().Find(button)->Get<Control>();
        control->Down();
        control->ClickAndRelease();
    }
    /// Adds three chests. The first can be opened, and the others are locked.
    void AddChests() const {
        // Only the first chest gets a state, and the others keep the default one. The five hours
        // matter to the clock test, whose first step of six hours goes past them.
        Village().Videzevud().SyncChestsState({{.Silver = 120, .Level = 0, .State = ChestState::Closed},
                                               {.MaterialsSackCount = 1, .Silver = 150, .Level = 1},
                                               {.Silver = 200, .Gold = 5, .Level = 2}},
                                              /*countPoints*/ 1, base::TimeSpan::FromHours(5));
    }
    /// Opens the given chest, or the one that is already shown, and returns the number of its cards.
    int32_t OpenAndCountCards(std::optional<VidezevudChest> chest) {
        if (chest) {
            // A board left from the previous chest has to go first, or the cards of the old chest
            // could be counted.
            if (Boards().CurrentMessage()) Hide();
            Boards().ShowMessage(UIMessageBoardType::ChestReward, {.Args = {*chest}});
            WaitForBoard();
        }
        const auto& board = Board().GetObject();
        Press(Board(), "window/open");
        // The buttons appear when the unpacking is over, so the cards are complete by then.
        StepUntil([&] { return board.Find("window/buttons")->IsActive(); });
        RunFrames(3);
        return board.GetAllInChildren<UnpackedResourceCard>().Count();
    }
    /// Returns the amounts on the visible cards, by picture.
    static std::map<std::string, int32_t> ReadCardCounts() {
        std::map<std::string, int32_t> content;
        for (const auto& card : Board().GetObject().GetAllInChildren<UnpackedResourceCard>()) {
            std::string count = card->GetObject().Find("face/count")->Get<ZRText>()->Text(); // "×1 000"
            // Removes the sign and the separator byte by byte, so "×1 000" becomes "1000". A label
            // without digits would make std::stoi throw.
            std::erase_if(count, [](char letter) { return letter < '0' || letter > '9'; });
            // Adds up cards with the same picture, since silver or gold can be spread over several
            // of them.
            content[card->GetObject().Find("face/picture")->Get<engine::Image>()->Sprite->Name()] += std::stoi(count);
        }
        return content;
    }
};

TEST_F(OfferingsTest, ABlessingIsBought) {
    Village().ChangeResourceCount(ResourceType::Premium, 1000, ResourceChangeReason::Tutorial);
    const auto& room = EnterBuilding<VidezevudPanel>(PanelType::VidezevudPanel, VillageBuildingType::Videzevud);
    Press(room, "ways/donate");
    WaitForScreens();
    // Taken before the purchase, because the check is only that the end moves further away, not by
    // how much.
    const base::DateTime end = Village().PremiumAccountEndTime();
    Host->PopMessages();
    Press(*Subpanels().CurrentPanel(), "window/content/ready/offer_0/buy");
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ConfirmPurchasePremium);
    // Confirms the purchase, and only then may the command be sent and the second board appear.
    BoardTest::Tap(0);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::VidezevudPremiumTimePurchased);
    EXPECT_GT(Village().PremiumAccountEndTime(), end);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdPurchasePremiumTimeDesc")));
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel()) << "the player is back in the building";
    EXPECT_TRUE(room.GetObject().Find("ways/blessing/active")->IsActiveInHierarchy());
}

TEST_F(OfferingsTest, AChestIsOpenedOnceItIsReady) {
    AddChests();
    const auto& room = EnterBuilding<VidezevudPanel>(PanelType::VidezevudPanel, VillageBuildingType::Videzevud);
    SavePicture("chests");
    Host->PopMessages();
    Press(room, "ways/open");
    Press(room, "ways/open"); // a double click
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ChestReward);
    // A single Hide must be enough after the double click. If two boards had been opened, the
    // input would still be blocked below.
    Hide();
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "closing the board mustn't claim the chest";
    EXPECT_TRUE(IsInputFree());

    Press(room, "ways/open");
    WaitForBoard();
    EXPECT_EQ(OpenAndCountCards(std::nullopt), 3); // the silver, on three cards
    BoardTest::Tap(0);
    RunPendingWork();
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdCollectVidezevudOfferingsDesc")))
        << "the chest must only be claimed once";
    // Read after the claim was sent but before the answer, so the 120 silver must come from the
    // answer alone.
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    Host->SendToClient<ZR_MultiplayerCore::CmdCollectVidezevudOfferingsAnswerDesc>(
        [&](auto& answer) { answer.CollectedChest = Village().Videzevud().AllChests()[0]; });
    RunPendingWork();
    EXPECT_EQ(Village().GetResourceCount(ResourceType::Silver), silver + 120);
    EXPECT_FALSE(room.GetObject().Find("ways/open")->Get<Control>()->IsOn()) << "the other chests are still locked";
}

TEST_F(OfferingsTest, TheCardsOfAChestAddUpToItsContents) {
    // If possible, silver and gold are split, so that the number of cards is odd and at least 3.
    const std::pair<VidezevudChest, int32_t> chests[] = {
        {{.Silver = 1000}, 3},
        {{.MaterialsSackCount = 2, .Silver = 1000}, 3},
        {{.Gold = 1}, 1},
        {{.Silver = 2}, 2},
        {{.MaterialsSackCount = 2, .RunesSackCount = 1, .Silver = 1000, .Gold = 5, .Level = 7}, 5},
        {{}, 0},
    };
    // A chest with two kinds of bags, silver and gold needs four cards, and one split makes it
    // five. Silver and one kind of bag make two, so the silver is split once to reach three. Two
    // pieces of silver can fill only two cards, and a single gold piece only one.
    for (const auto& [chest, cards] : chests) {
        EXPECT_EQ(OpenAndCountCards(chest), cards) << base::RecordText(chest);
        std::map<std::string, int32_t> content{{"materials_bags", chest.MaterialsSackCount},
                                               {"runes_bags", chest.RunesSackCount},
                                               {"returned_money_silver", chest.Silver},
                                               {"returned_money_premium", chest.Gold}};
        // Nothing is shown for an amount of zero, so such entries would never match. For the empty
        // chest both maps are empty.
        std::erase_if(content, [](const auto& entry) { return entry.second == 0; });
        EXPECT_EQ(ReadCardCounts(), content);
    }
}

/// A new day with new chests begins while the player looks into a chest.
TEST_F(OfferingsTest, AnExpiredChestIsNotClaimed) {
    AddChests();
    const auto& room = EnterBuilding<VidezevudPanel>(PanelType::VidezevudPanel, VillageBuildingType::Videzevud);
    Press(room, "ways/open");
    WaitForBoard();
    Host->PopMessages();
    // Replaces the chests while the board still shows one of the old ones.
    Village().Videzevud().SyncChestsState({{.Silver = 300, .Level = 0}}, /*countPoints*/ 0,
                                          base::TimeSpan::FromHours(24));
    // The old chest can still be unpacked, but closing its board must send no claim, as that would
    // concern a chest that no longer exists.
    OpenAndCountCards(std::nullopt);
    BoardTest::Tap(0);
    RunPendingWork();
    WaitForBoard();
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(room.GetObject().GetAllInChildren<VidezevudChestItem>().Count(), 1);
}

TEST_F(OfferingsTest, AClockChangeSendsAtMostOneRequest) {
    AddChests();
    const auto& room = EnterBuilding<VidezevudPanel>(PanelType::VidezevudPanel, VillageBuildingType::Videzevud);
    Host->PopMessages();
    // The steps go past the end of the chests, a month further, and back again: 6 + 720 - 720 - 6
    // = 0 hours, so the clock ends where it began.
    for (const int32_t hours : {6, 30 * 24, -30 * 24, -6}) {
        Environment->Clock.Advance(base::TimeSpan::FromHours(hours));
        RunFrames(60);
        // The request is never answered here. Sending it again in every frame would give up to 60
        // messages instead of one.
        EXPECT_LE(Host->PopMessages().size(), 1u) << hours;
        EXPECT_EQ(room.GetObject().GetAllInChildren<VidezevudChestItem>().Count(), 3) << hours;
        EXPECT_TRUE(IsInputFree());
    }
}

TEST_F(OfferingsTest, ATitleIncreasesTheBonusOfABlessing) {
    const auto& room = EnterBuilding<VidezevudPanel>(PanelType::VidezevudPanel, VillageBuildingType::Videzevud);
    const auto isShown = [&](const char* what) {
        return room.GetObject().Find(std::string("ways/blessing/") + what)->IsActiveInHierarchy();
    };
    EXPECT_TRUE(isShown("gain/percent"));
    EXPECT_FALSE(isShown("title"));
    EXPECT_EQ(GetText(room, "ways/blessing/gain/percent"), "50%");
    // These points earn a title that adds 25% to the usual 50%. The total of 75% has its own
    // label, and the plain one is hidden, so only one of the two is visible at a time.
    Village().AddVIPPoints(100'000);
    EXPECT_TRUE(isShown("title"));
    EXPECT_FALSE(isShown("gain/percent"));
    EXPECT_EQ(GetText(room, "ways/blessing/gain/percent_title"), "75%");
    EXPECT_THAT(GetText(room, "ways/blessing/title"), HasSubstr("25%"));
}

}
