#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageSessionClient.h"
#include "engine/text/MarkedText.h"
#include "protocol/metagame/RatingCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/popups/CompleteProcessPopupContainer.h"
#include "village/buildings/VillageBuildingsController.h"

namespace {

using State = CompleteProcessPopup::State;
using Popup = engine::Handle<CompleteProcessPopup>;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Includes the header, below which the pop-ups appear.
struct CompleteProcessPopupTest : VillageScreensTest {
    CompleteProcessPopupTest() {
        for (const auto& left : Waiting()) News.Deregister(left);
        UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera());
        Frames(2);
    }
    ~CompleteProcessPopupTest() override {
        UIManager::VillageHeader.Free();
        EXPECT_THAT(Errors, IsEmpty());
    }
    std::vector<CompleteProcessArgs::Popup> Waiting() const {
        std::vector<CompleteProcessArgs::Popup> waiting;
        const Handler<const CompleteProcessArgs::Popup&> add = [&](const auto& popup) { waiting.push_back(popup); };
        News.StartCompleteProcessCollection(add, nullptr);
        News.StopCompleteProcessCollection(add, nullptr);
        return waiting;
    }
    static std::vector<Popup> Shown() {
        std::vector<Popup> shown;
        for (const auto& popup :
             UIManager::VillageHeader.Instance()->CurrentPanel()->GetObject().GetAllBelow<CompleteProcessPopup>())
            if (popup->CurrentState() == State::Showing) shown.push_back(popup);
        return shown;
    }
    static std::string TextOf(const Popup& popup, const char* part = "text") {
        return popup->GetObject().Find("texts")->Find(part)->Get<ZRText>()->Text();
    }
    void Upgrade(VillageBuildingType type) {
        News.Register(CompleteProcessArgs::BuildingUpgrade(Village().VillageBuildingsController->GetBuilding(type)));
    }
    void Friend(const char* name, int32_t id, bool isReady) {
        News.Register(CompleteProcessArgs::FriendReadyToBattle(id, name, isReady));
    }
    /// Also advances the device's clock.
    void Pass(int frames) {
        while (frames-- > 0) {
            World->Clock.Advance(std::chrono::milliseconds(20));
            Frames(1);
        }
    }
    void Tap(const Popup& popup, const char* button) {
        const Panel& header = *UIManager::VillageHeader.Instance()->CurrentPanel();
        const Vector3f at = header.Camera()->WorldToScreen(popup->GetObject().Find(button)->Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        Frames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        Frames(3);
    }

    VillageCompleteProcessClient& News = *Session->VillageCompleteProcessClient;
};

TEST_F(CompleteProcessPopupTest, ThreeAreShownAndTheNextOnesWait) {
    Upgrade(VillageBuildingType::Smithy);
    Upgrade(VillageBuildingType::Knorr);
    News.ShowLobbyServerBecameAvailable();
    News.ShowAdError();
    News.Register(CompleteProcessArgs::VIPPointsAdded(5));
    Pass(15);
    TakePicture("Popups");
    auto shown = Shown();
    ASSERT_EQ(shown.size(), 3);
    EXPECT_EQ(Waiting().size(), 1);
    EXPECT_THAT(TextOf(shown[0]), testing::MatchesRegex("- Trader: level .\n- Smithy: level .\\."));
    EXPECT_EQ(TextOf(shown[1]), "You can fight again.");
    EXPECT_EQ(TextOf(shown[2]), "There is none now. Try again later.");

    const float third = shown[2]->GetObject().Position().Y;
    Tap(shown[1], "touch/close");
    EXPECT_EQ(shown[1]->CurrentState(), State::WaitRePosition);
    EXPECT_EQ(Waiting().size(), 1) << "until it has gone";
    Pass(30);
    EXPECT_GT(shown[2]->GetObject().Position().Y, third) << "it has moved up";
    Pass(40);
    EXPECT_THAT(Waiting(), IsEmpty());
    Pass(600);
    EXPECT_THAT(Shown(), IsEmpty());
}

TEST_F(CompleteProcessPopupTest, WhatHasTimeCoversNoButtonsOfAScreen) {
    News.Register(CompleteProcessArgs::VIPPointsAdded(5));
    Pass(15);
    EXPECT_EQ(Shown().size(), 1);
    Halves();
    Pass(70);
    EXPECT_THAT(Shown(), IsEmpty());
    News.Register(CompleteProcessArgs::VIPPointsAdded(7));
    News.ShowAdError();
    Pass(15);
    EXPECT_EQ(Shown().size(), 1) << "the answer to what he did";
    HideAll();
    Pass(15);
    EXPECT_EQ(Shown().size(), 2);
}

TEST_F(CompleteProcessPopupTest, WhatHasChangedTakesTheFormerOneAway) {
    Friend("Bo", 42, true);
    Friend("Ida", 43, true);
    Frames(2);
    ASSERT_EQ(Shown().size(), 2);
    Friend("Bo", 42, false);
    Pass(70);
    const auto shown = Shown();
    ASSERT_EQ(shown.size(), 2);
    EXPECT_THAT(TextOf(shown[0]), HasSubstr("Ida"));
    EXPECT_THAT(TextOf(shown[1]), HasSubstr("Bo isn't"));
    News.ForceQuitPopups();
    EXPECT_THAT(Shown(), IsEmpty());
}

TEST_F(CompleteProcessPopupTest, RespectIsSeenWithItsPopup) {
    Host->Say<ZR_MultiplayerCore::CmdRateInfoDesc>([](auto& message) {
        for (const int32_t sender : {1, 2})
            message.Info.Add({.SenderAccountID = sender,
                              .Type = ZR_Core::RateAccountType::LikeSupport,
                              .SenderName = "<b>P" + base::ToText(sender)});
    });
    Frames(2);
    ASSERT_EQ(Shown().size(), 1);
    EXPECT_EQ(TextOf(Shown()[0], "title"), "Thanks for your help");
    EXPECT_THAT(TextOf(Shown()[0], "result"), HasSubstr("2"));
    EXPECT_THAT(TextOf(Shown()[0]), HasSubstr(engine::MarkedText::Quote("<b>P1"))) << "a name is no tag";
    EXPECT_THAT(Host->Told(), testing::SizeIs(1));
}

TEST_F(CompleteProcessPopupTest, AnInvitationIsAnsweredOnce) {
    News.Register(CompleteProcessArgs::BattleGroupInvite(42, 7, "Bo"));
    Frames(2);
    ASSERT_EQ(Shown().size(), 1);
    Pass(15);
    TakePicture("Invitation");
    Host->Told();
    Tap(Shown()[0], "touch/yes");
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("Accept")));
    Pass(100);

    Village().BattleGroupID = 7;
    News.Register(CompleteProcessArgs::BattleGroupInvite(42, 7, "Bo"));
    Frames(2);
    ASSERT_EQ(Shown().size(), 1);
    Tap(Shown()[0], "touch/yes");
    EXPECT_THAT(Host->Told(), IsEmpty()) << "he is in that group";
    EXPECT_THAT(Shown(), IsEmpty());
}

TEST_F(CompleteProcessPopupTest, AnInvitationThatSomethingElseHasClosedComesAgain) {
    News.Register(CompleteProcessArgs::BattleGroupInvite(42, 7, "Bo"));
    Frames(2);
    ASSERT_EQ(Shown().size(), 1);
    News.ForceQuitPopups();
    EXPECT_EQ(Waiting().size(), 1) << "Bo waits for an answer";
    Pass(100);
    EXPECT_EQ(Shown().size(), 1);
}

TEST_F(CompleteProcessPopupTest, ATouchLeadsToWhatHelps) {
    const auto tell = [this] {
        News.Register(CompleteProcessArgs::Notification(CompleteProcessPopupType::NoClustersInRegion));
        Pass(2);
        return Shown().at(0);
    };
    const auto& hint = tell()->GetObject().Find("texts/more");
    EXPECT_FALSE(hint->IsActive()) << "beginners can't choose their region";
    Pass(400);
    Village().PlayerStatisticDesc.IncreaseStatisticValue(ZR_Core::StatisticsActionType::TotalBattles, 1000);
    const Popup popup = tell();
    EXPECT_TRUE(hint->IsActive());
    Tap(popup, "touch");
    WaitForScreens();
    EXPECT_TRUE(Subpanels().CurrentPanel());
    EXPECT_THAT(Shown(), IsEmpty());
}

}
