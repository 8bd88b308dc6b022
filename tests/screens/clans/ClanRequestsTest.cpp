/*
 * Checks that the player is never stuck, whatever happens to the requests that a clan screen
 * sends. A table of actions supplies the cases: Prepare brings the game to the point before a
 * button, and Press uses it. The main test first runs an action normally to learn its requests,
 * then repeats it with one request failing or answered late, and finally closes the connection.
 * ResetClans separates the rounds, and CloseBoardsAndWait decides whether the game accepts input
 * again. Two smaller fixtures cover single cases in which an answer comes after the situation has
 * changed.
 */
#include "EnvironmentNumber.h"
#include "client/village/CommunicationControllerClient.h"
#include "protocol/metagame/ClanCommands.h"
#include "screens/PlayerMenus.h"
#include "screens/chat/ChatMessages.h"
#include "screens/chat/CommunicationsPanel.h"
#include "screens/clans/ClanInfoPanel.h"
#include "screens/clans/ClanInvites.h"
#include "screens/clans/ClanMemberListView.h"
#include "screens/clans/ClanRows.h"
#include "screens/clans/ClanScreensTest.h"
#include "ui/screens/PanelType.h"

using namespace ZR::MetagameService::Clans;

namespace {

// Declared early because the actions take the fixture as an argument, while the fixture takes an
// action as its parameter.
struct ClanRequestsTest;

/// An action that makes a screen send requests to the clan service.
struct ClanAction {
    // Becomes the last part of the test's name, so it must be unique and may only contain letters,
    // digits and underscores.
    const char* Name;
    // Runs with normal answers and isn't recorded. It is called again in each round after
    // ResetClans, so it must not rely on anything from the round before.
    void (*Prepare)(ClanRequestsTest&);
    // The requests that this sends are the ones that get replaced or delayed. Anything that isn't
    // meant to fail belongs in Prepare.
    void (*Press)(ClanRequestsTest&);
    // Delayed answers aren't tested for such an action, because Press itself would wait for the
    // answer that is being held back.
    bool WaitsForAnswers = false; ///< some answers must arrive before the next button appears
};

struct ClanRequestsTest : ClanScreensTest, testing::WithParamInterface<ClanAction> {
    // Looked up on each call, because an action can replace the panel. A panel must be open.
    const Panel& Screen() const { return *Subpanels().CurrentPanel(); }
    void PressPath(const char* path) { Tap(Screen(), path); }
    const Panel& OpenClans() { return ShowSubpanel<ClanInfoPanel>(PanelType::ClanInfoPanel); }
    static CreateClanRequest MakeClanRequest(const char* name, ClanInvitePolicyDto policy = ClanInvitePolicyDto::Open) {
        return {.Name = name, .InvitePolicy = policy, .CountryCode = "gb"};
    }

    /// Founds a clan with Bob as a member, and selects him on the clan screen.
    void LeadClan(ClanRankType bobsRank = ClanRankType::Member) {
        // The player founds the clan and so leads it. Bob joins before the screen opens, so both
        // are in the list when it appears.
        Await(PlayerClans().CreateClan(MakeClanRequest("Wolves"), {}));
        RunAsBob([](auto& clans) { return clans.JoinClan({.ClanId = PlayerClans().ClanID()}, {}); });
        // Bob is a plain member after joining, so this request is only needed for another rank.
        if (bobsRank != ClanRankType::Member) Await(PlayerClans().ChangeClanMemberRank(Bob, {bobsRank}, {}));
        WaitFor(OpenClans(), "window/members");
        TapOn(Screen(), FindBobRow());
    }
    // The player has the first row and Bob the second one. This is only valid while Bob is a
    // member, since the index isn't checked.
    const engine::SceneObject& FindBobRow() const {
        return Screen().GetObject().GetAllInChildren<ClanMemberScrollItem>()[1]->GetObject();
    }
    /// Chooses an option from Bob's menu, if it opens.
    void ChooseFromBobMenu(std::string_view beginning) {
        // The menu loads its options from the service, so pending work has to run before they can
        // be read.
        TapOn(Screen(), *FindBobRow().Find("more"));
        RunPendingWork();
        WaitForScreens();
        const auto& menu = *FindBobRow().Get<ContextMenuOpener>();
        // If the service has refused the request, the option is missing and nothing is chosen. The
        // test then goes on and checks that the player got a message or still has a screen.
        for (const auto& option : GetOptions(menu))
            if (option.starts_with(beginning)) return ChooseOption(*this, menu, option);
    }
    void FindClan(ClanInvitePolicyDto policy = ClanInvitePolicyDto::Open) {
        RunAsBob([=](auto& clans) { return clans.CreateClan(MakeClanRequest("Ravens", policy), {}); });
        WaitFor(OpenClans(), "window/create");
        PressPath("window/tabs/search");
        const auto count = [this] { return Screen().GetObject().GetAllInChildren<ClanScrollItem>().Count(); };
        StepUntil([&] { return count() > 0; }); // clans are listed before the player has searched
        WaitForScreens();
        Screen().GetObject().Find("window/search/line/name")->Get<engine::InputField>()->SetText("Ravens");
        PressPath("window/search/line/search");
        // There is exactly one result because Bob has left his clan of the round before, which
        // ended it.
        StepUntil([&] { return count() == 1; });
        WaitForScreens();
        // Only selects the row. Its button is left to OpenSearchResult, so that an action can
        // choose whether this happens before or after the recording starts.
        TapOn(Screen(), Screen().GetObject().GetInChildren<ClanScrollItem>()->GetObject());
    }
    /// Opens the list of countries, which the service sends, and closes it.
    void OpenCountryList(const char* path) {
        PressPath(path);
        WaitForScreens();
        WaitForBoard();
        // Closed here so that CloseBoardsAndWait doesn't count the list as a message to the
        // player.
        Boards().HidePanel();
    }
    void OpenSearchResult() {
        TapOn(Screen(), *Screen().GetObject().GetInChildren<ClanScrollItem>()->GetObject().Find("more"));
    }
    void ReceiveInvitation() {
        RunAsBob([](auto& clans) { return clans.CreateClan(MakeClanRequest("Ravens"), {}); });
        RunAsBob([this](auto& clans) { return clans.SendInvite({Ann}, {}); });
        // The player returns to this screen after joining.
        ScreenTemplateTest::Open("templates/scripts/ui/panels/UIVillageFrontend/ClanHallPanel");
    }
    void OpenInvitations() {
        ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel).OpenClanInvitesSubpanel();
    }
    /// Bob has asked in a chat to join the player's clan.
    void ReceiveJoinRequest() {
        // With this policy Bob's attempt to join leaves a request that the player has to decide,
        // instead of making him a member.
        Await(PlayerClans().CreateClan(MakeClanRequest("Wolves", ClanInvitePolicyDto::UseJoinRequests), {}));
        RunAsBob([](auto& clans) { return clans.JoinClan({.ClanId = PlayerClans().ClanID()}, {}); });
        const auto request = base::Make<ZR::MetagameService::Chats::ClanJoinRequest>();
        // The counter isn't reset between rounds, so each request and its chat message get a new
        // number: 1 in the first round, 2 in the second one.
        request->JoinRequestId = ++m_requests;
        // The message is handed straight to the controller, as if it had arrived in the chat of
        // the region.
        Session->CommunicationController->OnReceiveChannelMessage(
            {.Id = m_requests,
             .ChannelId = Session->CommunicationController->GetRegionChannelId(),
             .Timestamp = Environment->Clock.UtcNow(),
             .MediaContent = request});
        ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel).OpenChatSubpanel(ChatChannelType::Region);
        StepUntil([this] { return bool(FindAcceptButton()); });
        WaitForScreens();
    }
    /// Returns the button of the pending request, once the clan's number of members is known.
    engine::Handle<engine::SceneObject> FindAcceptButton() const {
        // The chat can hold several requests, so the first one that can still be accepted is
        // taken. The clan has only its leader, so the button is ready when its text contains "1/".
        // Without such a button the result is null, which lets callers wait for it.
        for (const auto& row : Screen().GetObject().GetAllInChildren<JoinClanRequestBehaviour>()) {
            const auto button = row->GetObject().Find("accept");
            if (button->IsActive() && button->Find("text")->Get<ZRText>()->Text().find("1/") != std::string::npos)
                return button;
        }
        return nullptr;
    }

    /// Waits until the player can continue. Returns the number of boards that had to be closed.
    int32_t CloseBoardsAndWait() {
        // One calm moment isn't enough, since a message may follow an answer that is still on its
        // way. So three quiet rounds in a row are required. If a board appears in the second
        // round, the count goes 1, 0, 1, 2, 3, which makes five rounds and one board.
        int32_t boards = 0, quietRounds = 0;
        WaitUntil([&] { return quietRounds == 3; },
                  [&] {
                      ++quietRounds;
                      RunPendingWork();
                      RunFrames(2);
                      WaitForBoard();
                      if (Boards().CurrentMessage()) {
                          Hide();
                          ++boards;
                          quietRounds = 0;
                      }
                      // A screen that still blocks the input isn't quiet either. If it never lets
                      // go, the condition of the wait is never met.
                      if (!IsInputFree()) quietRounds = 0;
                  });
        return boards;
    }
    /// Removes everybody from their clans, leaders last, and gives the player enough gold for a new clan.
    void ResetClans() {
        // Adds the difference, which may be negative, so the player has exactly 2000 afterwards.
        // With 1500 left after founding a clan, this adds 500.
        Village().ChangeResourceCount(ResourceType::Premium, 2000 - Village().Gold(), ResourceChangeReason::Tutorial);
        // Starts a plain recording again, like the one in the first run, before the requests below
        // are sent.
        Service.RecordRequests();
        HideAll();
        const auto leave = [](auto& clans) { return clans.LeaveFromClan({}); };
        // Both controllers ask the service first, because they may have missed a change: an answer
        // can have been replaced, or the player can have expelled Bob.
        Await(PlayerClans().GetCurrentClan({}));
        RunAsBob([](auto& clans) { return clans.GetCurrentClan({}); });
        // Asked before anybody leaves, and only if there is a clan, since the rank needs a
        // membership.
        const bool isLeader = PlayerClans().InClan() && GetAnnRank() == ClanRankType::Leader;
        // If Bob has become the leader, the player leaves first and Bob second. If the player
        // leads, Bob leaves first and the player last.
        if (PlayerClans().InClan() && !isLeader) Await(leave(PlayerClans()));
        if (BobClanController->InClan()) RunAsBob(leave);
        if (isLeader) Await(leave(PlayerClans()));
    }

private:
    ClanRankType GetAnnRank() {
        const auto ann = PlayerClans().GetCurrentClanMember({});
        Await(ann);
        return ann.GetResult().Rank;
    }
    int32_t m_requests = 0;
};

/// Combines each request with some of the answers below, or with all of them if STEP=1 is in the environment.
TEST_P(ClanRequestsTest, ThePlayerCanContinueWhateverTheServiceAnswers) {
    const auto makeAnswer = [](int64_t code, std::string_view text = "") {
        return base::HttpResponse{.Code = code, .Body = base::ToBytes(base::AsBytes(text))};
    };
    // Refusals with and without a body, and finally a successful code with JSON that ends too
    // early, which fails only when it is read.
    const base::HttpResponse answers[] = {
        makeAnswer(400, R"({"errors":["no"]})"), makeAnswer(403),     makeAnswer(404), makeAnswer(418),
        makeAnswer(422, "\"ClanIsFull\""),       makeAnswer(200, "{")};
    const size_t step = EnvironmentNumber("STEP", 3);
    GetParam().Prepare(*this);
    // Recording starts after Prepare, so number 0 is the first request that Press sends.
    Service.RecordRequests();
    GetParam().Press(*this);
    StepUntil([this] { return !Service.RecordedRequests().empty(); });
    // Nothing has gone wrong in this first run, so a message here would be an error of the action
    // itself.
    EXPECT_EQ(CloseBoardsAndWait(), 0);
    // Copied, because the rounds below start new recordings while the names are still needed for
    // the traces.
    const auto requests = Service.RecordedRequests();
    // With a step of 3, request 0 gets the answers 0 and 3, request 1 gets 1 and 4, request 2 gets
    // 2 and 5, and request 3 starts over. So three requests cover the six answers together. With a
    // step of 1 each request gets all of them.
    for (int32_t request = 0; request < int32_t(requests.size()); ++request)
        for (size_t i = request % step; i < std::size(answers); i += step) {
            const auto& answer = answers[i];
            SCOPED_TRACE(requests[request] + " is answered with " + std::to_string(answer.Code));
            ResetClans();
            GetParam().Prepare(*this);
            Service.RecordRequests(request, answer);
            GetParam().Press(*this);
            const int32_t boards = CloseBoardsAndWait();
            // One failure may cause a second message, but not a whole series that the player has
            // to close.
            EXPECT_LE(boards, 2);
            // Either a message explains what happened, or there is still a panel from which the
            // player can go on.
            EXPECT_TRUE(boards > 0 || Subpanels().CurrentPanel() || Frontend().CurrentPanel())
                << "a screen has closed without a message";
        }
    for (int32_t request = 0; request < int32_t(requests.size()) && !GetParam().WaitsForAnswers; ++request) {
        SCOPED_TRACE(requests[request] + " is answered after half a minute");
        ResetClans();
        GetParam().Prepare(*this);
        Service.RecordRequests(request); // delays the answer to this request
        GetParam().Press(*this);
        RunPendingWork(); // some answers have arrived by now
        RunFrames(5);
        // The clock jumps while the answer is still missing, and the frames after it let the
        // screens react to the waiting time before the answer is released.
        Environment->Clock.Advance(std::chrono::seconds(30));
        RunFrames(5);
        Service.ReleaseAnswer();
        // A late answer is still a good one, so it must not lead to a message.
        EXPECT_EQ(CloseBoardsAndWait(), 0);
    }
    Host->CloseConnection(); // the player can continue after this, too
    // The number of boards isn't checked, because a lost connection may be reported. It only
    // matters that the wait comes to an end.
    CloseBoardsAndWait();
}

// Derived so that plain tests can use the helpers without a parameter. GetParam() has no value in
// them and must not be called.
struct JoinRequestTest : ClanRequestsTest {};

TEST_F(JoinRequestTest, ARejectedRequestStaysRejected) {
    ReceiveJoinRequest();
    // The row is kept instead of the button, because FindAcceptButton no longer finds it once the
    // request has been rejected.
    const auto& request = *FindAcceptButton()->Parent();
    const auto isShown = [&](const char* part) { return request.Find(part)->IsActive(); };
    // Counted from 0, so this holds back the third request. The wait below ends when it has been
    // sent.
    Service.RecordRequests(2); // delays the last of the requests that update this row
    Host->SendToClient<ZR_MultiplayerCore::CmdUpdateClanDesc>(
        [](auto& update) { update.UpdateKind = ClanUpdateKind::Leaderboard; });
    StepUntil([this] { return Service.RecordedRequests().size() == 3; });
    // The player decides while that request is under way. Its answer arrives afterwards and must
    // not bring back the buttons.
    TapOn(Screen(), *request.Find("reject"));
    StepUntil([&] { return isShown("rejected"); });
    Service.ReleaseAnswer();
    RunPendingWork();
    RunFrames(5);
    EXPECT_TRUE(isShown("rejected"));
    EXPECT_FALSE(isShown("accept") || isShown("reject"));
}

struct MemberMenuTest : ClanRequestsTest {};

/// Bob's row disappears while its menu is loading.
TEST_F(MemberMenuTest, DoesNotOpenForAMemberWhoHasLeft) {
    LeadClan();
    // The recording starts after LeadClan, so the first request is the one that the menu sends.
    Service.RecordRequests(0); // delays the answer to the first request
    TapOn(Screen(), *FindBobRow().Find("more"));
    StepUntil([this] { return !Service.RecordedRequests().empty(); });
    RunAsBob([](auto& clans) { return clans.LeaveFromClan({}); });
    Host->SendToClient<ZR_MultiplayerCore::CmdUpdateClanDesc>(
        [](auto& update) { update.UpdateKind = ClanUpdateKind::Members; });
    // Bob's row must be gone before the answer is released, or the menu would still have a row to
    // open for.
    StepUntil([this] { return Screen().GetObject().GetAllInChildren<ClanMemberScrollItem>().Count() == 1; });
    Service.ReleaseAnswer();
    EXPECT_EQ(CloseBoardsAndWait(), 0);
    // Besides showing no message, the late answer must not cause an error by using the removed
    // row.
    EXPECT_THAT(Errors, testing::IsEmpty());
}

// To add an action, put everything that needs normal answers into the first function and only the
// step under test into the second one. The functions are plain pointers, so the lambdas can't
// capture anything.
const ClanAction ClanActions[] = {
    {"OpensTheScreen",
     [](ClanRequestsTest& test) {
         test.LeadClan();
         // Closes the clan screen again, so that Press loads it from the start for a player who
         // has a clan.
         test.HideAll();
     },
     [](ClanRequestsTest& test) { test.Subpanels().ShowPanel(PanelType::ClanInfoPanel); }},
    {"FoundsAClan",
     [](ClanRequestsTest& test) {
         test.WaitFor(test.OpenClans(), "window/create");
         test.PressPath("window/create/rows/name/change");
         // Without a name the button only marks the missing name, and no request would be
         // recorded.
         test.EnterTextAndConfirm("Wolves");
     },
     [](ClanRequestsTest& test) { test.PressPath("window/create/found"); }},
    {"ChoosesTheCountry", [](ClanRequestsTest& test) { test.WaitFor(test.OpenClans(), "window/create"); },
     [](ClanRequestsTest& test) { test.OpenCountryList("window/create/rows/home/change"); }, /*WaitsForAnswers*/ true},
    {"OpensASearchResult", [](ClanRequestsTest& test) { test.FindClan(); },
     [](ClanRequestsTest& test) { test.OpenSearchResult(); }},
    {"JoinsAClan",
     [](ClanRequestsTest& test) {
         test.FindClan();
         test.OpenSearchResult();
         test.WaitFor(test.Screen(), "window/interaction/join");
     },
     [](ClanRequestsTest& test) { test.PressPath("window/interaction/join"); }},
    {"SendsAJoinRequest",
     [](ClanRequestsTest& test) {
         test.FindClan(ClanInvitePolicyDto::UseJoinRequests);
         test.OpenSearchResult();
         test.WaitFor(test.Screen(), "window/interaction/request");
         // This button opens a board first. The request is sent when the board is confirmed, so
         // that step is left to Press.
         test.PressPath("window/interaction/request");
     },
     [](ClanRequestsTest& test) { test.ConfirmBoard(); }},
    {"FiltersByCountry", [](ClanRequestsTest& test) { test.FindClan(); },
     [](ClanRequestsTest& test) {
         test.PressPath("window/search/line/filters");
         test.OpenCountryList("window/search/filters/home");
     }},
    {"RenamesTheClan",
     [](ClanRequestsTest& test) {
         test.LeadClan();
         test.PressPath("window/own_interaction/edit");
         test.WaitFor(test.Screen(), "window/edit");
         test.PressPath("window/edit/rows/name/change");
         test.WaitForBoard();
         test.Board().GetObject().GetInChildren<engine::InputField>()->SetText("Bears");
         // Accepts the new name, after which a second board asks for the payment. Confirming that
         // one is the step under test.
         test.ConfirmBoard();
     },
     [](ClanRequestsTest& test) { test.ConfirmBoard(); }},
    {"OpensTheTreasury", [](ClanRequestsTest& test) { test.LeadClan(); },
     [](ClanRequestsTest& test) { test.PressPath("window/tabs/treasury"); }},
    {"PromotesAMember", [](ClanRequestsTest& test) { test.LeadClan(); },
     [](ClanRequestsTest& test) { test.ChooseFromBobMenu("Raise"); }, /*WaitsForAnswers*/ true},
    {"ExpelsAMember", [](ClanRequestsTest& test) { test.LeadClan(); },
     [](ClanRequestsTest& test) { test.ChooseFromBobMenu("Remove from"); }, /*WaitsForAnswers*/ true},
    {"TransfersTheLeadership",
     [](ClanRequestsTest& test) {
         // The menu is used during the preparation, where answers are normal, so this action can
         // be tested with delays, unlike the other two that use Bob's menu.
         test.LeadClan(ClanRankType::CoLeader);
         test.ChooseFromBobMenu("Make the leader");
     },
     [](ClanRequestsTest& test) { test.ConfirmBoard(); }},
    {"InvitesAPlayer",
     [](ClanRequestsTest& test) {
         test.Await(PlayerClans().CreateClan(ClanRequestsTest::MakeClanRequest("Wolves"), {}));
         // The invitation is sent through the controller and not by a button. The open panel gives
         // the player a screen to continue on.
         test.OpenClans();
     },
     [](ClanRequestsTest& test) { PlayerClans().SendInvite(test.Bob); }},
    {"LeavesTheClan",
     [](ClanRequestsTest& test) {
         test.Await(PlayerClans().CreateClan(ClanRequestsTest::MakeClanRequest("Wolves"), {}));
         test.WaitFor(test.OpenClans(), "window/members");
         test.PressPath("window/own_interaction/leave");
     },
     [](ClanRequestsTest& test) { test.ConfirmBoard(); }},
    {"DistributesGold",
     [](ClanRequestsTest& test) {
         test.LeadClan();
         test.PressPath("window/tabs/treasury");
         test.WaitFor(test.Screen(), "window/treasury");
         test.PressPath("window/treasury/gold/distribute");
     },
     [](ClanRequestsTest& test) { test.ConfirmBoard(); }},
    {"OpensTheRanking", [](ClanRequestsTest&) {},
     [](ClanRequestsTest& test) {
         // Opens the ranking directly at the clans, which needs no clan of the player's own, so
         // there is nothing to prepare.
         test.Subpanels().Open<ILeaderboardsPanel>(PanelType::LeaderboardsPanel,
                                                   [](auto& rankings) { rankings.ForceShow(LeaderboardType::Clans); });
     }},
    {"AcceptsAJoinRequest", [](ClanRequestsTest& test) { test.ReceiveJoinRequest(); },
     [](ClanRequestsTest& test) { test.TapOn(test.Screen(), *test.FindAcceptButton()); }},
    {"RejectsAJoinRequest", [](ClanRequestsTest& test) { test.ReceiveJoinRequest(); },
     [](ClanRequestsTest& test) { test.TapOn(test.Screen(), *test.FindAcceptButton()->Parent()->Find("reject")); }},
    {"OpensInvitations", [](ClanRequestsTest& test) { test.ReceiveInvitation(); },
     [](ClanRequestsTest& test) { test.OpenInvitations(); }},
    {"AcceptsAnInvitation",
     [](ClanRequestsTest& test) {
         test.ReceiveInvitation();
         test.OpenInvitations();
         // The list is loaded here with normal answers, so only the requests for accepting can
         // fail. Loading the list is covered by the action before this one.
         test.StepUntil([&] { return bool(test.Screen().GetObject().GetInChildren<ClanInviteScrollItem>()); });
         test.WaitForScreens();
     },
     [](ClanRequestsTest& test) {
         test.TapOn(test.Screen(),
                    *test.Screen().GetObject().GetInChildren<ClanInviteScrollItem>()->GetObject().Find("join"));
     }},
};
// Uses the names from the table instead of numbers, so a single action can be chosen with a filter
// such as "*JoinsAClan".
INSTANTIATE_TEST_SUITE_P(Player, ClanRequestsTest, testing::ValuesIn(ClanActions),
                         [](const auto& info) { return std::string(info.param.Name); });

}
