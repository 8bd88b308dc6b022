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
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/popups/OfferBoards.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/screens/PanelType.h"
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
    MessagesControllerTest() {
        UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera());
        UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera());
        const auto season = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetSeasonAnswerDesc>();
        season->NewSeasonViewed = true;
        season->BattlePassCommandDesc.SeasonID = 1;
        season->LeagueCommandDesc.Trophies = 640;
        PlayersSeason().Refresh(*season);
        Session->PlayerDesc.DailyRewardsDesc.RewardsTaken = Session->PlayerDesc.DailyRewardsDesc.DaysPassed;
        Village().PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 60);
        Seen().LeagueLastWitnessed = Seen().LeagueChangeNotified = League();
        for (const auto& [id, task] : Session->TaskController->NotificationTask()) task->Progress.CurrentScore = 0;
        UIManager::MessagesController()->Init();
        EXPECT_EQ(Next(), "");
        Host->Told();
    }
    ~MessagesControllerTest() override {
        UIManager::MessagesController()->DeInit();
        UIManager::VillageOverlayUpperContainer.Free();
        UIManager::VillageHeader.Free();
    }
    static MiscSettings& Seen() { return Profile::Instance().MiscSettings; }
    int32_t League() const { return Session->LeagueController().LeagueNumber(); }

    /// Returns the next message, or an empty text.
    std::string Next() {
        UIManager::MessagesController()->TryShowAnyMessage();
        Frames(3);
        Wait();
        WaitForScreens();
        return Boards().CurrentMessage() ? base::EnumText(Board().MessageType()) : "";
    }
    std::string After(int32_t button) {
        Tap(button);
        Wait();
        return Next();
    }
    void Give(int32_t id, ReasonType reason, const char* reward) {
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

TEST_F(MessagesControllerTest, OneThingFollowsTheOther) {
    PlayersSeason().NewSeasonViewed = false;
    Village().BlessingStarted = true;
    EXPECT_EQ(Next(), "LeagueStart");
    EXPECT_EQ(Next(), "LeagueStart") << "he is still looking at it";
    EXPECT_EQ(After(0), "BlessingAction");
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdViewNewSeasonDesc")));
    EXPECT_EQ(After(0), "");

    Enter(PanelType::SmithPanel, VillageBuildingType::Smithy);
    Village().BlessingStarted = true;
    EXPECT_EQ(Next(), "") << "he is at the smith's";
}

TEST_F(MessagesControllerTest, TheGiftOfADayIsTakenOnce) {
    auto& daily = Session->PlayerDesc.DailyRewardsDesc;
    daily.DaysPassed = 1;
    daily.RewardsTaken = 0;
    const int32_t silver = Village().Silver();
    EXPECT_EQ(Next(), "DailyRewards");
    Tap(0);
    Tap(0);
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdTakeDailyRewardDesc {\"Day\":1")));
    Host->Say<ZR_MultiplayerCore::CmdTakeDailyRewardAnswerDesc>([](auto& answer) {
        answer.RewardApplyDesc.SetType(RewardType::ChangeResourceCount);
        static_cast<ResourceRewardApplyDesc&>(*answer.RewardApplyDesc.ApplyDesc).ResourceCount = 200;
    });
    WaitForScreens();
    EXPECT_EQ(Village().Silver(), silver + 200);
    EXPECT_EQ(daily.RewardsTaken, 1);
    EXPECT_EQ(Next(), "");

    daily.DaysPassed = 2;
    EXPECT_EQ(Next(), "DailyRewards");
    Host->Leave();
    Tap(0);
    Wait();
    EXPECT_EQ(daily.RewardsTaken, 1);
    EXPECT_EQ(Next(), "DailyRewards") << "he can press again";
}

TEST_F(MessagesControllerTest, WhoHasReadThatAHeroCostsLessPaysLessAndFindsHim) {
    const std::pair<PersonalOfferType, CharacterType> heroes[] = {
        {PersonalOfferType::PremiumCharacterRurik, CharacterType::Rurik},
        {PersonalOfferType::PremiumCharacterEogan, CharacterType::Eogan}}; // who has no story
    for (const auto& [offer, hero] : heroes) {
        const auto price = [&] { return Village().GreatHall().GetPrice(hero, 1, true, true); };
        const int32_t before = price();
        Village().PersonalOffersController->RegisterOffer(offer, World->Clock.UtcNow().AddHours(1), "");
        EXPECT_EQ(Next(), "PersonalOfferCreated");
        EXPECT_LT(price(), before);
        EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdViewPersonalOfferDesc")));
        EXPECT_EQ(After(1), "");
    }
    Enter(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
    for (const auto& [offer, hero] : heroes) {
        const auto again = base::Make<PersonalOfferProgressDesc>();
        again->OfferType = offer;
        const auto answer = [&](int32_t button) {
            bool isAnswered = false;
            ShowOfferMessage({again}, [&] { isAnswered = true; });
            Wait();
            EXPECT_EQ(Board().GetObject().FindBelow("player")->Get<ZRText>()->Text(), Session->PlayerName());
            TakePicture("Offer" + base::EnumText(offer));
            Tap(button);
            Wait();
            EXPECT_TRUE(isAnswered);
        };
        answer(1);
        answer(0);
        WaitForScreens();
        ASSERT_TRUE(VillageSubpanels::Current());
        EXPECT_TRUE(VillageSubpanels::Current()->GetCurrentSubpanel(PanelSide::Right));
        TakePicture("Offered" + base::EnumText(hero));
        HideAll();
    }
}

TEST_F(MessagesControllerTest, BonusesComeInGroupsAndAreAcceptedTogether) {
    Give(1, ReasonType::NewYear, Silver);
    Give(2, ReasonType::Other, Silver);
    Give(3, ReasonType::NewYear, Silver);
    Give(4, ReasonType::Other,
         R"({ "Type": "ThrowDicesAttempt", "BalanceDesc": { "AddThrowDicesAttemptsCount": 3 } })");
    EXPECT_EQ(Next(), "UniqueBonusRewardReceived");
    EXPECT_EQ(After(0), "BonusRewards");
    EXPECT_NE(Board().Title(), "Happy new year!");
    EXPECT_EQ(After(0), "BonusRewards");
    EXPECT_EQ(Board().Title(), "Happy new year!");
    EXPECT_THAT(Host->Told(), IsEmpty());
    const int32_t silver = Village().Silver();
    EXPECT_EQ(After(0), "");
    EXPECT_EQ(Village().Silver(), silver + 150);
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdAcceptBonusesDesc {\"Bonuses\":[1,2,3,4]}")));
}

/// A season or a day ends while the player looks at the village.
TEST_F(MessagesControllerTest, HeHearsAtOnceOfWhatIsLeftToHim) {
    EXPECT_EQ(Next(), "");
    Host->Say<ZR_MultiplayerCore::CmdGenerateVidezevudOfferingsAnswerDesc>([](auto& message) {
        BonusTransmitterDesc& bonus = message.Bonuses.Add({});
        bonus.ID = 1;
        dynamic_cast<ZR_Core::ChangeResourceCountRewardDesc&>(*bonus.BalanceDesc).ResourceCount = 70;
    });
    Wait();
    Frames(3);
    WaitForScreens();
    ASSERT_TRUE(Boards().CurrentMessage());
    EXPECT_EQ(Board().MessageType(), UIMessageBoardType::BonusRewards);
    const int32_t silver = Village().Silver();
    EXPECT_EQ(After(0), "");
    EXPECT_EQ(Village().Silver(), silver + 70);
}

TEST_F(MessagesControllerTest, ABonusThatIsWrongHoldsNobodyUp) {
    Give(1, ReasonType::CompensationTrophies, R"({ "Type": "VIPPoints", "BalanceDesc": { "Count": 0 } })");
    Village().BlessingStarted = true;
    EXPECT_EQ(Next(), "BlessingAction");
    Session->ReceivedBonuses.Clear();
    After(0);
    Give(2, ReasonType::CompensationTrophies, Silver);
    Give(3, ReasonType::Other, Silver);
    EXPECT_EQ(Next(), "LeagueReset");
    EXPECT_EQ(After(0), "BonusRewards");
    EXPECT_THAT(Session->ReceivedBonuses.Keys(), ElementsAre(3));
}

TEST_F(MessagesControllerTest, AVictoryIsPaidAndMayLeadToAnotherLeague) {
    Seen().LeagueLastWitnessed = Seen().LeagueChangeNotified = League() + 1;
    PlayerBattleRewardDesc result;
    result.IsWon = true;
    result.BattleReward.Silver = 30;
    result.BattleReward.Trophies = 5;
    result.LeagueReward = {.LeagueNumber = 9, .Silver = 70};
    const int32_t silver = Village().Silver();
    Session->BattleResults.push_back(result);
    EXPECT_EQ(Next(), "");
    auto& overlay = *VillageOverlayUpperContainer::Current();
    StepUntil([&] { return !overlay.IsNextPanelLoading(); });
    EXPECT_THAT(Session->BattleResults, IsEmpty());
    EXPECT_EQ(Session->LeagueController().Trophies(), 635) << "as they were before";
    VillageScreensTest::Tap(*overlay.CurrentPanel(), "window/bottom/close");
    StepUntil([&] { return !overlay.IsNextPanelLoading(); });
    EXPECT_EQ(Next(), "LeagueChanged");
    EXPECT_EQ(Village().Silver(), silver + 30);
    EXPECT_EQ(Session->LeagueController().Trophies(), 640);
    EXPECT_EQ(After(1), "") << "he looks at what the league gives";
    ASSERT_TRUE(overlay.CurrentPanel());
    TakePicture("LeagueBonusPanel");
    VillageScreensTest::Tap(*overlay.CurrentPanel(), "window/close");
    EXPECT_EQ(Next(), "LeagueReward");
    EXPECT_EQ(After(0), "BlessingAction");
    EXPECT_EQ(Village().Silver(), silver + 100);
}

TEST_F(MessagesControllerTest, OnlyARiseInTheLeaguesIsTold) {
    struct Case {
        int32_t Witnessed, Notified;
        bool IsTold;
    };
    const int32_t league = League();
    for (const Case& at : {Case{league + 2, league + 2, true}, {league + 2, league, false}, {league - 1, 0, false}}) {
        Seen().LeagueLastWitnessed = at.Witnessed;
        Seen().LeagueChangeNotified = at.Notified;
        EXPECT_EQ(Next(), at.IsTold ? "LeagueChanged" : "") << at.Witnessed;
        if (at.IsTold) After(0);
        const bool hasFallen = at.Witnessed < league; // and there is no message when the player comes back
        EXPECT_EQ(Seen().LeagueLastWitnessed, hasFallen ? at.Witnessed : league);
        EXPECT_EQ(Seen().LeagueChangeNotified, hasFallen ? at.Notified : league);
    }
}

TEST_F(MessagesControllerTest, WhoWinsIsAskedHowHeLikesTheGame) {
    Seen().WinsInRowCount = 100;
    EXPECT_EQ(Next(), "RateUs");
    EXPECT_EQ(Seen().WinsInRowCount, 0);
    EXPECT_EQ(After(2), "");
    Seen().WinsInRowCount = 100;
    EXPECT_EQ(Next(), "") << "he has said later";
    World->Clock.Advance(std::chrono::days(30));
    EXPECT_EQ(Next(), "RateUs");
    EXPECT_EQ(After(1), "");
    World->Clock.Advance(std::chrono::days(30));
    Seen().WinsInRowCount = 100;
    EXPECT_EQ(Next(), "") << "he has said never";
}

TEST_F(MessagesControllerTest, NewsAreShownOnceAndATitleIsConfirmed) {
    Session->NewsModel->UpdateNews({base::FromJson<NewsLocalizedDesc>(R"({ "ID": 7, "NewsType": "MessageBoard",
        "NewsContent": { "Header": "{0}", "Body": "All is well." } })")},
                                   {}, {});
    EXPECT_EQ(Next(), "NewsShow");
    EXPECT_EQ(Board().Title(), "{0}");
    EXPECT_EQ(After(1), "");

    Village().AddVIPPoints(1'000'000);
    EXPECT_EQ(Next(), "VIPStatusChanged");
    EXPECT_THAT(Host->Told(),
                testing::Contains(HasSubstr("CmdBuyRingDesc {\"RingType\":\"KonungDefault\""))); // immediately
    Boards().HideAllButEnd(); // a battle was found, and then cancelled
    Wait();
    EXPECT_EQ(Next(), "VIPStatusChanged");
    EXPECT_EQ(After(0), "");
    EXPECT_THAT(Host->Told(), testing::Contains(HasSubstr("CmdConfirmChangeVIPStatusDesc")));
}

}
