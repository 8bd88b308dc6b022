/*
 * Checks which message board the village shows next, and what an answer changes in the player's
 * state and in the commands sent to the host. The fixture starts with nothing waiting, so a test
 * sets up one or more reasons for a message and then asks for the boards one at a time with
 * GetNextBoard and AnswerAndGetNext. Host->PopMessages takes the commands collected so far, so a
 * check also starts the list for the next one.
 */
#include "screens/popups/MessagesController.h"

#include "app/profile/Profile.h"
#include "base/RecordJson.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/NewsModel.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/data/kinds/RewardTypes.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/popups/OfferBoards.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/screens/PanelType.h"
#include "village/cards/CardsHelper.h"
#include "village/heroes/GreatHall.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/PersonalOffersController.h"

namespace {

using namespace ZR_Core;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Initially, there are no messages.
struct MessagesControllerTest : VillageScreensTest {
    // Known reasons for a message are switched off before Init, and the header and the overlay
    // exist by then. A new kind of message that is due by default must be switched off here too,
    // or the tests would start with its board.
    MessagesControllerTest() {
        UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera());
        UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera());
        const auto season = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetSeasonAnswerDesc>();
        season->NewSeasonViewed = true;
        season->BattlePassCommandDesc.SeasonID = 1;
        // AVictoryIsRewardedAndCanLeadToAnotherLeague relies on this number: its battle brings 5
        // trophies, so it expects 640 - 5 = 635 while the results open, and 640 afterwards.
        season->LeagueCommandDesc.Trophies = 640;
        PlayerSeason().Refresh(*season);
        // A gift is due while fewer rewards are taken than days have passed; equal counts mean
        // that none is left.
        Session->PlayerDesc.DailyRewardsDesc.RewardsTaken = Session->PlayerDesc.DailyRewardsDesc.DaysPassed;
        Village().PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 60);
        // If both were higher numbers, meaning a worse league, a promotion would be announced.
        GetMiscSettings().LeagueLastWitnessed = GetMiscSettings().LeagueChangeNotified = GetLeagueNumber();
        for (const auto& [id, task] : Session->TaskController->NotificationTask()) task->Progress.CurrentScore = 0;
        UIManager::MessagesController()->Init();
        // Guards the empty start. A fatal ASSERT can't be used in a constructor, so after a
        // failure here the test body still runs, and its own failures may only be consequences.
        EXPECT_EQ(GetNextBoard(), "");
        // Drops the commands that the setup caused, because the tests compare complete lists with
        // ElementsAre.
        Host->PopMessages();
    }
    ~MessagesControllerTest() override {
        UIManager::MessagesController()->DeInit();
        UIManager::VillageOverlayUpperContainer.Free();
        UIManager::VillageHeader.Free();
    }
    static MiscSettings& GetMiscSettings() { return Profile::Instance().MiscSettings; }
    int32_t GetLeagueNumber() const { return Session->LeagueController().LeagueNumber(); }

    /// Shows the next message, and returns its type, or an empty text if there is none.
    std::string GetNextBoard() {
        // Boards and screens open over several frames, so the type is read only after the waits.
        // If a board is already open, the request doesn't replace it, and the result is the type
        // of that same board.
        UIManager::MessagesController()->TryShowAnyMessage();
        RunFrames(3);
        WaitForBoard();
        WaitForScreens();
        return Boards().CurrentMessage() ? base::EnumText(Board().MessageType()) : "";
    }
    // Taps a button by its index from 0. The wait between the tap and the next request lets the
    // answered board go away; otherwise its own type could be returned again.
    std::string AnswerAndGetNext(int32_t button) {
        Tap(button);
        WaitForBoard();
        return GetNextBoard();
    }
    // Puts a bonus straight into the session, without a message from the host. The type and the
    // amounts come from the JSON text. The id is both the key and the bonus's own ID, which
    // CmdAcceptBonusesDesc later lists.
    void AddReward(int32_t id, ReasonType reason, const char* reward) {
        BonusTransmitterDesc bonus;
        const auto desc = base::FromJson<RewardDesc>(reward);
        bonus.ID = id;
        bonus.Reason = reason;
        bonus.SetType(desc.Type());
        bonus.BalanceDesc = desc.BalanceDesc;
        Session->ReceivedBonuses.Add(id, bonus);
    }
    using BoardTest::Tap;
};

constexpr auto Silver = R"({ "Type": "ChangeResourceCount", "BalanceDesc": { "ResourceCount": 50 } })";

TEST_F(MessagesControllerTest, MessagesAreShownOneAfterAnother) {
    PlayerSeason().NewSeasonViewed = false;
    Village().BlessingStarted = true;
    EXPECT_EQ(GetNextBoard(), "LeagueStart");
    EXPECT_EQ(GetNextBoard(), "LeagueStart") << "the board is still open";
    EXPECT_EQ(AnswerAndGetNext(0), "BlessingAction");
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdViewNewSeasonDesc")));
    EXPECT_EQ(AnswerAndGetNext(0), "");

    // Inside a building the controller holds its messages back, although the blessing is due
    // again.
    EnterBuilding(PanelType::SmithPanel, VillageBuildingType::Smithy);
    Village().BlessingStarted = true;
    EXPECT_EQ(GetNextBoard(), "") << "the player is in the smithy";
}

TEST_F(MessagesControllerTest, TheGiftOfADayIsTakenOnce) {
    auto& daily = Session->PlayerDesc.DailyRewardsDesc;
    daily.DaysPassed = 1;
    daily.RewardsTaken = 0;
    const int32_t silver = Village().Silver();
    EXPECT_EQ(GetNextBoard(), "DailyRewards");
    Tap(0);
    // The second press comes before the host has answered. It must not send a second command,
    // which the one-element list below checks.
    Tap(0);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdTakeDailyRewardDesc {\"Day\":1")));
    Host->SendToClient<ZR_MultiplayerCore::CmdTakeDailyRewardAnswerDesc>([](auto& answer) {
        // SetType comes first because it decides which kind of object ApplyDesc points to, and the
        // static_cast below doesn't check this.
        answer.RewardApplyDesc.SetType(RewardType::ChangeResourceCount);
        static_cast<ResourceRewardApplyDesc&>(*answer.RewardApplyDesc.ApplyDesc).ResourceCount = 200;
    });
    WaitForScreens();
    EXPECT_EQ(Village().Silver(), silver + 200);
    EXPECT_EQ(daily.RewardsTaken, 1);
    EXPECT_EQ(GetNextBoard(), "");

    daily.DaysPassed = 2;
    EXPECT_EQ(GetNextBoard(), "DailyRewards");
    // Without a connection no answer can arrive. RewardsTaken rises with the host's answer, not
    // with the press, so it stays at 1 and the gift remains due.
    Host->CloseConnection();
    Tap(0);
    WaitForBoard();
    EXPECT_EQ(daily.RewardsTaken, 1);
    EXPECT_EQ(GetNextBoard(), "DailyRewards") << "the player can press the button again";
}

TEST_F(MessagesControllerTest, ShownOffersLowerThePriceAndLeadToTheHero) {
    // Rurik's price includes an illustrated story; Eogan's doesn't.
    const std::pair<PersonalOfferType, CharacterType> heroes[] = {
        {PersonalOfferType::PremiumCharacterRurik, CharacterType::Rurik},
        {PersonalOfferType::PremiumCharacterEogan, CharacterType::Eogan}};
    for (const auto& [offer, hero] : heroes) {
        const auto price = [&] {
            return Village().GreatHall().GetPrice(hero, /*level*/ 1, /*withDiscount*/ true, /*withPersonalOffer*/ true);
        };
        const int32_t fullPrice = price();
        Village().PersonalOffersController->RegisterOffer(offer, Environment->Clock.UtcNow().AddHours(1), "");
        EXPECT_EQ(GetNextBoard(), "PersonalOfferCreated");
        EXPECT_LT(price(), fullPrice);
        EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdViewPersonalOfferDesc")));
        EXPECT_EQ(AnswerAndGetNext(1), "");
    }
    // From here the boards are opened directly by ShowOfferMessage, without the controller, to
    // test both buttons of the message in the Great Hall.
    EnterBuilding(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
    for (const auto& [offer, hero] : heroes) {
        const auto repeatedOffer = base::Make<PersonalOfferProgressDesc>();
        repeatedOffer->OfferType = offer;
        const auto answer = [&](int32_t button) {
            // The callback writes to this local variable, so the lambda waits for the board to
            // close before it returns.
            bool isAnswered = false;
            ShowOfferMessage({repeatedOffer}, [&] { isAnswered = true; });
            WaitForBoard();
            EXPECT_EQ(Board().GetObject().FindInChildren("player")->Get<ZRText>()->Text(), Session->PlayerName());
            SavePicture("Offer" + base::EnumText(offer));
            Tap(button);
            WaitForBoard();
            EXPECT_TRUE(isAnswered);
        };
        answer(1); // closes the message
        answer(0); // opens the hero
        WaitForScreens();
        ASSERT_TRUE(VillageSubpanels::Current());
        EXPECT_TRUE(VillageSubpanels::Current()->GetCurrentSubpanel(PanelSide::Right));
        SavePicture("Offered" + base::EnumText(hero));
        HideAll();
    }
}

TEST_F(MessagesControllerTest, BonusesAreShownInGroupsAndAcceptedTogether) {
    // Four bonuses become three boards: the dice attempts (4) come alone, then the silver with the
    // reason Other (2), then the two for the New Year (1 and 3). The IDs don't decide this order.
    AddReward(1, ReasonType::NewYear, Silver);
    AddReward(2, ReasonType::Other, Silver);
    AddReward(3, ReasonType::NewYear, Silver);
    AddReward(4, ReasonType::Other,
              R"({ "Type": "ThrowDicesAttempt", "BalanceDesc": { "AddThrowDicesAttemptsCount": 3 } })");
    EXPECT_EQ(GetNextBoard(), "UniqueBonusRewardReceived");
    EXPECT_EQ(AnswerAndGetNext(0), "BonusRewards");
    EXPECT_NE(Board().Title(), "Happy new year!");
    EXPECT_EQ(AnswerAndGetNext(0), "BonusRewards");
    EXPECT_EQ(Board().Title(), "Happy new year!");
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    // Read after two boards were answered. The gain of 150 is 3 times 50, so bonus 2, whose board
    // is already gone, is also credited only with the last answer.
    const int32_t silver = Village().Silver();
    EXPECT_EQ(AnswerAndGetNext(0), "");
    EXPECT_EQ(Village().Silver(), silver + 150);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdAcceptBonusesDesc {\"Bonuses\":[1,2,3,4]}")));
}

/// The board with the bonuses only shows a closed chest and the backs of the cards.
TEST_F(MessagesControllerTest, TheContentsOfBonusesAreShown) {
    AddReward(1, ReasonType::LeaderboardReset, R"({ "Type": "Chest", "BalanceDesc": { "ChestLevel": 3 } })");
    AddReward(2, ReasonType::LeaderboardReset,
              R"({ "Type": "RandomCards", "BalanceDesc": { "Quality": "Special", "Count": 2 } })");
    EXPECT_EQ(GetNextBoard(), "BonusRewards");
    EXPECT_EQ(AnswerAndGetNext(0), "ChestReward");
    for (const int32_t id : {1, 2}) // the host sends each card separately
        Host->SendToClient<ZR_MultiplayerCore::CmdAddCardToPlayerDesc>([=](auto& message) {
            message.Cards.Add(CardsHelper::CreateCard(id, /*settings*/ id, CardQuality::Special));
        });
    Boards().HidePanel();
    EXPECT_EQ(GetNextBoard(), "ShowCards");
}

/// A season or a day ends while the player is in the village. The host sends the new bonuses together with the chests.
TEST_F(MessagesControllerTest, BonusesOfAnEndedSeasonOrDayAreShownImmediately) {
    EXPECT_EQ(GetNextBoard(), "");
    Host->SendToClient<ZR_MultiplayerCore::CmdGenerateVidezevudOfferingsAnswerDesc>([](auto& message) {
        BonusTransmitterDesc& bonus = message.Bonuses.Add({});
        bonus.ID = 1;
        // The default bonus already holds a resource reward. The cast to a reference throws
        // std::bad_cast if that ever changes.
        dynamic_cast<ZR_Core::ChangeResourceCountRewardDesc&>(*bonus.BalanceDesc).ResourceCount = 70;
    });
    // GetNextBoard isn't used here because it asks the controller for a message itself. The board
    // must appear without such a request.
    WaitForBoard();
    RunFrames(3);
    WaitForScreens();
    ASSERT_TRUE(Boards().CurrentMessage());
    EXPECT_EQ(Board().MessageType(), UIMessageBoardType::BonusRewards);
    const int32_t silver = Village().Silver();
    EXPECT_EQ(AnswerAndGetNext(0), "");
    EXPECT_EQ(Village().Silver(), silver + 70);
}

TEST_F(MessagesControllerTest, AnInvalidBonusDoesNotBlockThePlayer) {
    // Compensation for trophies must be silver.
    AddReward(1, ReasonType::CompensationTrophies, R"({ "Type": "VIPPoints", "BalanceDesc": { "Count": 0 } })");
    Village().BlessingStarted = true;
    EXPECT_EQ(GetNextBoard(), "BlessingAction");
    Session->ReceivedBonuses.Clear();
    AnswerAndGetNext(0);
    AddReward(2, ReasonType::CompensationTrophies, Silver);
    AddReward(3, ReasonType::Other, Silver);
    EXPECT_EQ(GetNextBoard(), "LeagueReset");
    EXPECT_EQ(AnswerAndGetNext(0), "BonusRewards");
    // Bonus 2 left the list when LeagueReset was answered. Bonus 3 stays until its own board,
    // which is open now, is answered.
    EXPECT_THAT(Session->ReceivedBonuses.Keys(), ElementsAre(3));
}

TEST_F(MessagesControllerTest, AVictoryIsRewardedAndCanLeadToAnotherLeague) {
    // The player has last seen a worse league: 1 is the best.
    GetMiscSettings().LeagueLastWitnessed = GetMiscSettings().LeagueChangeNotified = GetLeagueNumber() + 1;
    PlayerBattleRewardDesc result;
    result.When = Environment->Clock.UtcNow();
    result.IsWon = true;
    result.BattleReward.Silver = 30;
    result.BattleReward.Trophies = 5;
    result.LeagueReward = {.LeagueNumber = 9, .Silver = 70};
    const int32_t silver = Village().Silver();
    Session->BattleResults.push_back(result);
    // The battle's result opens a panel in the overlay, not a message board, so GetNextBoard
    // returns an empty text although something is shown.
    EXPECT_EQ(GetNextBoard(), "");
    auto& overlay = *VillageOverlayUpperContainer::Current();
    StepUntil([&] { return !overlay.IsNextPanelLoading(); });
    EXPECT_THAT(Session->BattleResults, IsEmpty());
    EXPECT_EQ(Session->LeagueController().Trophies(), 635)
        << "the results start with the trophies from before the battle";
    // The class is named because the fixture's using declaration makes a plain Tap mean the one
    // for boards.
    VillageScreensTest::Tap(*overlay.CurrentPanel(), "window/bottom/close");
    StepUntil([&] { return !overlay.IsNextPanelLoading(); });
    EXPECT_EQ(GetNextBoard(), "LeagueChanged");
    EXPECT_EQ(Village().Silver(), silver + 30);
    EXPECT_EQ(Session->LeagueController().Trophies(), 640);
    EXPECT_EQ(AnswerAndGetNext(1), "") << "the league's rewards are open";
    ASSERT_TRUE(overlay.CurrentPanel());
    SavePicture("LeagueBonusPanel");
    VillageScreensTest::Tap(*overlay.CurrentPanel(), "window/close");
    EXPECT_EQ(GetNextBoard(), "LeagueReward");
    // A board that closes without an answer doesn't use up the reward: it's offered again, and its
    // 70 silver come only with the answer below. Together with the battle's 30 this gives the
    // final 100.
    Boards().HidePanel(); // not by the player
    WaitForBoard();
    EXPECT_EQ(GetNextBoard(), "LeagueReward");
    // The blessing is a gift for players who come back after some days. It starts after their first battle.
    EXPECT_EQ(AnswerAndGetNext(0), "BlessingAction");
    EXPECT_EQ(Village().Silver(), silver + 100);
}

TEST_F(MessagesControllerTest, OnlyAPromotionInTheLeaguesIsAnnounced) {
    struct Case {
        int32_t LastSeenLeague, LastNotifiedLeague; ///< 1 is the best league
        bool IsExpected;
    };
    const int32_t league = GetLeagueNumber();
    // With the current league L, the cases are a promotion from L + 2 that wasn't announced yet,
    // the same promotion after its announcement, and a fall from the better league L - 1. In the
    // second case no board opens, but the last seen league still moves from L + 2 to L.
    for (const Case& leagueCase :
         {Case{league + 2, league + 2, true}, {league + 2, league, false}, {league - 1, 0, false}}) {
        GetMiscSettings().LeagueLastWitnessed = leagueCase.LastSeenLeague;
        GetMiscSettings().LeagueChangeNotified = leagueCase.LastNotifiedLeague;
        EXPECT_EQ(GetNextBoard(), leagueCase.IsExpected ? "LeagueChanged" : "") << leagueCase.LastSeenLeague;
        if (leagueCase.IsExpected) AnswerAndGetNext(0);
        // After a relegation, the better league is kept, so that the player's return to it isn't announced.
        const bool hasFallen = leagueCase.LastSeenLeague < league;
        EXPECT_EQ(GetMiscSettings().LeagueLastWitnessed, hasFallen ? leagueCase.LastSeenLeague : league);
        EXPECT_EQ(GetMiscSettings().LeagueChangeNotified, hasFallen ? leagueCase.LastNotifiedLeague : league);
    }
}

TEST_F(MessagesControllerTest, WinnersAreAskedToRateTheGame) {
    GetMiscSettings().WinsInRowCount = 100;
    EXPECT_EQ(GetNextBoard(), "RateUs");
    // The count starts over when the board is shown, not when it's answered, so the test has to
    // set it again below.
    EXPECT_EQ(GetMiscSettings().WinsInRowCount, 0);
    EXPECT_EQ(AnswerAndGetNext(2), "");
    GetMiscSettings().WinsInRowCount = 100;
    EXPECT_EQ(GetNextBoard(), "") << "the player chose \"Later\"";
    Environment->Clock.Advance(std::chrono::days(30));
    EXPECT_EQ(GetNextBoard(), "RateUs");
    EXPECT_EQ(AnswerAndGetNext(1), "");
    Environment->Clock.Advance(std::chrono::days(30));
    // The last board set the count to 0. Without 100 wins here, the empty result would say nothing
    // about the player's choice.
    GetMiscSettings().WinsInRowCount = 100;
    EXPECT_EQ(GetNextBoard(), "") << "the player chose \"Never\"";
}

TEST_F(MessagesControllerTest, NewsAreShownOnceAndATitleIsConfirmed) {
    Session->NewsModel->UpdateNews({base::FromJson<NewsLocalizedDesc>(R"({ "ID": 7, "NewsType": "MessageBoard",
        "NewsContent": { "Header": "{0}", "Body": "All is well." } })")},
                                   {}, {});
    EXPECT_EQ(GetNextBoard(), "NewsShow");
    EXPECT_EQ(Board().Title(), "{0}"); // braces in news are ordinary text
    EXPECT_EQ(AnswerAndGetNext(1), "");

    Village().AddVIPPoints(1'000'000);
    EXPECT_EQ(GetNextBoard(), "VIPStatusChanged");
    EXPECT_THAT(Host->PopMessages(), testing::Contains(HasSubstr("CmdBuyRingDesc {\"RingType\":\"KonungDefault\"")))
        << "the title's ring is added immediately";
    // Hiding isn't a confirmation, so the board returns; CmdConfirmChangeVIPStatusDesc is looked
    // for only after the player's own answer.
    Boards().HideAllExceptGameEnd(); // a battle was found, and then cancelled
    WaitForBoard();
    EXPECT_EQ(GetNextBoard(), "VIPStatusChanged");
    EXPECT_EQ(AnswerAndGetNext(0), "");
    EXPECT_THAT(Host->PopMessages(), testing::Contains(HasSubstr("CmdConfirmChangeVIPStatusDesc")));
}

}
