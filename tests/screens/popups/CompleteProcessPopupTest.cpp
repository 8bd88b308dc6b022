/*
 * Drives the pop-ups under the village's header from registration to closing. A notification waits
 * in the session's client until the header has room and no screen or battle result holds it back;
 * PendingPopups shows that queue and GetShownPopups what is on screen. Most tests register
 * notifications, run frames and compare the two. Invitations go further, as their answers send
 * commands to the host or a request to a web service. Many steps depend on time, so the clock has
 * to advance along with the frames.
 */
#include "app/profile/Profile.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageSessionClient.h"
#include "engine/text/MarkedText.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/RatingCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/popups/CompleteProcessPopupContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "servers/Gateway.h"
#include "village/buildings/VillageBuildingsController.h"

namespace {

using State = CompleteProcessPopup::State;
using Popup = engine::Handle<CompleteProcessPopup>;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// The village's header, below which the pop-ups appear. Initially, there are none.
struct CompleteProcessPopupTest : VillageScreensTest {
    CompleteProcessPopupTest() {
        // Whatever the session had queued at its start is removed before the header exists, so
        // that tests count from zero.
        for (const auto& popup : PendingPopups()) Notifications.Deregister(popup);
        UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera());
        RunFrames(2);
    }
    ~CompleteProcessPopupTest() override {
        // The header goes first, so that errors raised while it closes are still caught by the
        // check.
        UIManager::VillageHeader.Free();
        EXPECT_THAT(Errors, IsEmpty());
    }
    std::vector<CompleteProcessArgs::Popup> PendingPopups() const {
        std::vector<CompleteProcessArgs::Popup> waiting;
        const Handler<const CompleteProcessArgs::Popup&> add = [&](const auto& popup) { waiting.push_back(popup); };
        // Waiting pop-ups are handed to the new collector during this call, and it is withdrawn
        // right after. The queue itself stays as it was, so the function can be called repeatedly.
        Notifications.StartCompleteProcessCollection(add, /*remove*/ nullptr);
        Notifications.StopCompleteProcessCollection(add, /*remove*/ nullptr);
        return waiting;
    }
    // Pop-ups that are fading out have another state and don't count, even if they can still be
    // seen.
    static std::vector<Popup> GetShownPopups() {
        std::vector<Popup> shown;
        for (const auto& popup :
             UIManager::VillageHeader.Instance()->CurrentPanel()->GetObject().GetAllInChildren<CompleteProcessPopup>())
            if (popup->CurrentState() == State::Showing) shown.push_back(popup);
        return shown;
    }
    static std::string TextOf(const Popup& popup, const char* part = "text") {
        return popup->GetObject().Find("texts")->Find(part)->Get<ZRText>()->Text();
    }
    void AddUpgradePopup(VillageBuildingType type) {
        Notifications.Register(
            CompleteProcessArgs::BuildingUpgrade(Village().VillageBuildingsController->GetBuilding(type)));
    }
    void AddFriendPopup(const char* name, int32_t id, bool isReady) {
        Notifications.Register(CompleteProcessArgs::FriendReadyToBattle(id, name, isReady));
    }
    /// Runs frames, and advances the device's clock by the same time.
    void RunFramesWithClock(int frames) {
        while (frames-- > 0) {
            // One frame is 20 ms, so 15 frames make 0.3 seconds and 600 frames make 12.
            Environment->Clock.Advance(std::chrono::milliseconds(20));
            RunFrames(1);
        }
    }
    // Hides the base class's Tap for the buttons of boards, which tests must therefore call as
    // BoardTest::Tap. The position goes through the header's camera, not the one for screens.
    void Tap(const Popup& popup, const char* button) {
        const Panel& header = *UIManager::VillageHeader.Instance()->CurrentPanel();
        const Vector3f at = header.Camera()->WorldToScreen(popup->GetObject().Find(button)->Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        RunFrames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFrames(3);
    }

    // Initialized after the base class has made the session and before the constructor's body,
    // which already uses it.
    VillageCompleteProcessClient& Notifications = *Session->VillageCompleteProcessClient;
};

// Five notifications make four pop-ups, as the upgrades share one. Three fit, so the one about Bo
// waits.
TEST_F(CompleteProcessPopupTest, ThreePopupsAreShownAndTheOthersWait) {
    AddUpgradePopup(VillageBuildingType::Smithy);
    AddUpgradePopup(VillageBuildingType::Knorr); // both upgrades share a pop-up
    Notifications.ShowLobbyServerBecameAvailable();
    Notifications.ShowAdError();
    AddFriendPopup("Bo", 42, /*isReady*/ true);
    RunFramesWithClock(15);
    SavePicture("Popups");
    auto shown = GetShownPopups();
    ASSERT_EQ(shown.size(), 3);
    EXPECT_EQ(PendingPopups().size(), 1);
    // The newer upgrade is listed first, and the Knorr is called "Trader". A plain dot accepts any
    // one-digit level; the escaped one is the full stop.
    EXPECT_THAT(TextOf(shown[0]), testing::MatchesRegex("- Trader: level .\n- Smithy: level .\\."));
    EXPECT_EQ(TextOf(shown[1]), "You can fight again.");
    EXPECT_EQ(TextOf(shown[2]), "There is none now. Try again later."); // no advert

    // Remembered before the tap; Y grows upwards, so a larger value later means that the pop-up
    // has risen.
    const float thirdPosition = shown[2]->GetObject().Position().Y;
    Tap(shown[1], "touch/close");
    EXPECT_EQ(shown[1]->CurrentState(), State::WaitRePosition); // fades out; the pop-ups below don't move yet
    EXPECT_EQ(PendingPopups().size(), 1) << "the next pop-up waits until this one has closed";
    RunFramesWithClock(30);
    EXPECT_GT(shown[2]->GetObject().Position().Y, thirdPosition) << "the pop-up has moved up";
    RunFramesWithClock(40);
    EXPECT_THAT(PendingPopups(), IsEmpty());
    // After 12 seconds without a tap, the remaining pop-ups must have closed by themselves.
    RunFramesWithClock(600);
    EXPECT_THAT(GetShownPopups(), IsEmpty());
}

TEST_F(CompleteProcessPopupTest, APopupWhoseTimeIsOverFadesOutBeforeTheOthersMoveUp) {
    Notifications.ShowAdError();
    RunFramesWithClock(15);
    const Popup popup = GetShownPopups().at(0);
    // The limit of 1000 frames, or 20 seconds, keeps a pop-up that never closes from hanging the
    // test.
    for (int timeout = 1000; popup->CurrentState() == State::Showing && timeout > 0; --timeout) RunFramesWithClock(1);
    // After another 0.2 seconds the pop-up must still hold its place, so that the others don't
    // move into it while it fades.
    RunFramesWithClock(10);
    EXPECT_EQ(popup->CurrentState(), State::WaitRePosition);
}

TEST_F(CompleteProcessPopupTest, LessUrgentPopupsDoNotCoverTheButtonsOfAScreen) {
    Notifications.Register(CompleteProcessArgs::VIPPointsAdded(5));
    RunFramesWithClock(15);
    EXPECT_EQ(GetShownPopups().size(), 1);
    GetHalves(); // opens a screen
    RunFramesWithClock(70);
    EXPECT_THAT(GetShownPopups(), IsEmpty());
    Notifications.Register(CompleteProcessArgs::VIPPointsAdded(7));
    Subpanels().ShowPanel(PanelType::DailyTasksPanel);
    // Checked after every frame, since a pop-up that appeared for a single frame would be missed
    // by one check at the end.
    while (Subpanels().IsNextPanelLoading()) {
        RunFramesWithClock(1);
        ASSERT_THAT(GetShownPopups(), IsEmpty()) << "it would flash up between two screens";
    }
    Notifications.ShowAdError();
    RunFramesWithClock(15);
    EXPECT_EQ(GetShownPopups().size(), 1) << "only the pop-up about the player's own action is shown";
    HideAll();
    RunFramesWithClock(15);
    EXPECT_EQ(GetShownPopups().size(), 1) << "a second pop-up would cover the village's signs";
    // The message about 7 points was held back, not dropped: it leaves the queue once there is
    // room.
    StepUntil([&] { return RunFramesWithClock(1), PendingPopups().empty(); });
}

TEST_F(CompleteProcessPopupTest, PopupsWaitUntilTheResultsOfABattleAreClosed) {
    UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera());
    // An unseen result is enough to hold the pop-ups back, even before its panel opens.
    PlayerBattleResults().emplace_back();
    Notifications.Register(CompleteProcessArgs::VIPPointsAdded(5));
    RunFramesWithClock(15);
    EXPECT_THAT(GetShownPopups(), IsEmpty()) << "the results are about to appear";
    auto& overlays = *VillageOverlayUpperContainer::Current();
    overlays.ShowPanel(PanelType::BattleResultsPanel);
    // With the list empty, it is the open panel alone that keeps the pop-ups waiting.
    PlayerBattleResults().clear();
    Notifications.ShowAdError();
    RunFramesWithClock(300);
    // Even the advert's error waits here, though it may appear over an ordinary screen.
    EXPECT_EQ(PendingPopups().size(), 2) << "the results hide all pop-ups";
    overlays.HideAllPanels();
    StepUntil([&] { return !overlays.IsActive(); });
    RunFramesWithClock(15);
    EXPECT_EQ(GetShownPopups().size(), 2);
    // This test created the container, and the fixture frees just the header.
    UIManager::VillageOverlayUpperContainer.Free();
}

TEST_F(CompleteProcessPopupTest, AFriendsNewStateReplacesThePreviousPopup) {
    AddFriendPopup("Bo", 42, /*isReady*/ true);
    AddFriendPopup("Ida", 43, /*isReady*/ true);
    RunFrames(2);
    ASSERT_EQ(GetShownPopups().size(), 2);
    // The account 42 ties this to Bo's first pop-up. That one closes and the new one joins at the
    // end, so Ida moves up to the first place.
    AddFriendPopup("Bo", 42, /*isReady*/ false);
    RunFramesWithClock(70);
    const auto shown = GetShownPopups();
    ASSERT_EQ(shown.size(), 2);
    EXPECT_THAT(TextOf(shown[0]), HasSubstr("Ida"));
    EXPECT_THAT(TextOf(shown[1]), HasSubstr("Bo isn't"));
    Notifications.ForceQuitPopups();
    // No frame runs in between, so a forced close takes effect at once, without fading.
    EXPECT_THAT(GetShownPopups(), IsEmpty());
}

TEST_F(CompleteProcessPopupTest, RatingsAreMarkedAsSeenWithTheirPopup) {
    Host->SendToClient<ZR_MultiplayerCore::CmdRateInfoDesc>([](auto& message) {
        for (const int32_t sender : {1, 2})
            message.Info.Add({.SenderAccountID = sender,
                              .Type = ZR_Core::RateAccountType::LikeSupport,
                              .SenderName = "<b>P" + base::ToText(sender)});
    });
    RunFrames(2);
    ASSERT_EQ(GetShownPopups().size(), 1);
    EXPECT_EQ(TextOf(GetShownPopups()[0], "title"), "Thanks for your help");
    // Both ratings are of the same kind and share one pop-up, which gives their number.
    EXPECT_THAT(TextOf(GetShownPopups()[0], "result"), HasSubstr("2"));
    EXPECT_THAT(TextOf(GetShownPopups()[0]), HasSubstr(engine::ParsedText::Escape("<b>P1")))
        << "tags in names aren't interpreted";
    EXPECT_THAT(Host->PopMessages(), testing::SizeIs(1)) << "the game marks the ratings as seen";
}

TEST_F(CompleteProcessPopupTest, AnInvitationIsAnsweredOnce) {
    Notifications.Register(CompleteProcessArgs::BattleGroupInvite(42, 7, "Bo"));
    RunFrames(2);
    ASSERT_EQ(GetShownPopups().size(), 1);
    RunFramesWithClock(15);
    SavePicture("Invitation");
    // Clears earlier commands, so that the next check sees the answer alone.
    Host->PopMessages();
    Tap(GetShownPopups()[0], "touch/yes");
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("Accept")));
    RunFramesWithClock(100);

    // The group is now the one in the invitation, 7, so accepting has nothing to send and closes
    // the pop-up at once.
    Village().BattleGroupID = 7;
    Notifications.Register(CompleteProcessArgs::BattleGroupInvite(42, 7, "Bo"));
    RunFrames(2);
    ASSERT_EQ(GetShownPopups().size(), 1);
    Tap(GetShownPopups()[0], "touch/yes");
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "the player is already in that group";
    EXPECT_THAT(GetShownPopups(), IsEmpty());
}

TEST_F(CompleteProcessPopupTest, AnInvitationIsDeclinedIfThePlayerStaysInTheirGroup) {
    // Atomic because the service may handle requests on another thread. Declared before the
    // service, so it outlives the handler that refers to it.
    std::atomic<int> declinedCount = 0;
    const GameServers::Gateway service{
        /*services*/ {}, {{"/", [&](const base::HttpRequest& request) -> Duskel::Async::Task<base::HttpResponse> {
                               // Adds 1 for a request that declines Bo's or Ann's place, account
                               // 42 and group 7, and 0 for others.
                               declinedCount += request.Url.find("reject-incoming/42/7") != std::string::npos;
                               return base::HttpResponse{.Code = 200};
                           }}}};
    const auto settings = base::Make<ServerSettings>();
    settings->ApiGatewayUrl = service.Url();
    Profile::Instance().AuthenticationSettings.ServerSettings = settings;
    // The player is in group 5 with one other member, so an invitation to group 7 means leaving it
    // and raises a question.
    ZR_Core::BattleGroupDesc group{.BattleGroupID = 5};
    for (const int32_t member : {Village().AccountID, 43}) group.Players.Add(member, {.AccountID = member});
    Session->SetBattleGroup(group);

    // Brings the invitation in as a command from the host, taps "yes" and stops at the question.
    // The messages are dropped at the end, so what follows is due to the answer. It needs the
    // previous invitation to be settled, since it taps the first pop-up shown.
    const auto acceptInvitation = [this] {
        Host->SendToClient<ZR_MultiplayerCore::CmdInviteInBattleGroupSpecificAccountDesc>([](auto& invitation) {
            invitation.InitiatorInviteAccountID = 42;
            invitation.BattleGroupID = 7;
            invitation.InitiatorInviteName = "Ann";
        });
        RunFramesWithClock(100);
        Tap(GetShownPopups().at(0), "touch/yes");
        WaitForBoard();
        EXPECT_EQ(GetShownType(), UIMessageBoardType::AcceptInviteInOtherBattleGroup);
        Host->PopMessages();
    };
    acceptInvitation();
    BoardTest::Tap(1); // "Cancel"
    StepUntil([&] { return declinedCount == 1; });
    // Once declined, the invitation is forgotten, which lets the same one arrive again below.
    EXPECT_FALSE(Session->IsHaveInviteInBattleGroup(42, 7));
    WaitForBoard();
    acceptInvitation();
    // Closing the question without an answer counts as declining, so the count goes from 1 to 2.
    Boards().HideAllExceptGameEnd(); // the group's battle begins
    StepUntil([&] { return declinedCount == 2; });
    WaitForBoard();
    acceptInvitation();
    BoardTest::Tap(0);
    RunPendingWork();
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("Accept")));
    // Accepting sends a command to the host and no further request, so the count stays at 2.
    EXPECT_EQ(declinedCount, 2);
}

// A forced close is no answer, so the invitation goes back into the queue and is shown again.
TEST_F(CompleteProcessPopupTest, AnInvitationClosedByOtherCodeReappears) {
    Notifications.Register(CompleteProcessArgs::BattleGroupInvite(42, 7, "Bo"));
    RunFrames(2);
    ASSERT_EQ(GetShownPopups().size(), 1);
    Notifications.ForceQuitPopups();
    EXPECT_EQ(PendingPopups().size(), 1) << "Bo waits for an answer";
    RunFramesWithClock(100);
    EXPECT_EQ(GetShownPopups().size(), 1);
}

TEST_F(CompleteProcessPopupTest, ATapLeadsToTheRelevantScreen) {
    const auto notify = [this] {
        Notifications.Register(CompleteProcessArgs::Notification(CompleteProcessPopupType::NoClustersInRegion));
        RunFramesWithClock(2);
        return GetShownPopups().at(0);
    };
    // Kept for both showings, to see whether the reused pop-up updates its hint.
    const auto& hint = notify()->GetObject().Find("texts/more");
    EXPECT_FALSE(hint->IsActive()) << "beginners can't choose their region";
    // Eight seconds let the first pop-up run out, so that its object is free for the next.
    RunFramesWithClock(400);
    // With 1000 battles the player no longer counts as a beginner.
    Village().PlayerStatisticDesc.IncreaseStatisticValue(ZR_Core::StatisticsActionType::TotalBattles, 1000);
    const Popup popup = notify(); // the same object, since pop-ups are reused
    EXPECT_TRUE(hint->IsActive());
    // A tap on the pop-up's body, not on a button, opens a screen and takes the pop-up away.
    Tap(popup, "touch");
    WaitForScreens();
    EXPECT_TRUE(Subpanels().CurrentPanel());
    EXPECT_THAT(GetShownPopups(), IsEmpty());
}

}
