#include "Wish.h"
#include "client/village/CommunicationControllerClient.h"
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

struct ClanRequestsTest;

/// An action that makes a screen send requests to the clan service.
struct ClanDeed {
    const char* Name;
    void (*Prepare)(ClanRequestsTest&);
    void (*Press)(ClanRequestsTest&);
    bool HasSteps = false; ///< some answers must arrive before the next button appears
};

struct ClanRequestsTest : ClanScreensTest, testing::WithParamInterface<ClanDeed> {
    const Panel& Screen() const { return *Subpanels().CurrentPanel(); }
    void PressOn(const char* path) { Tap(Screen(), path); }
    const Panel& OpenClans() { return ShowSubpanel<ClanInfoPanel>(PanelType::ClanInfoPanel); }
    static CreateClanRequest Named(const char* name, ClanInvitePolicyDto policy = ClanInvitePolicyDto::Open) {
        return {.Name = name, .InvitePolicy = policy, .CountryCode = "gb"};
    }

    /// Founds a clan with Bob as a member.
    void LeadClan(ClanRankType bobsRank = ClanRankType::Member) {
        Await(PlayersClans().CreateClan(Named("Wolves"), {}));
        AsBob([](auto& clans) { return clans.JoinClan({.ClanId = PlayersClans().ClanID()}, {}); });
        if (bobsRank != ClanRankType::Member) Await(PlayersClans().ChangeClanMemberRank(Bob, {bobsRank}, {}));
        WaitFor(OpenClans(), "window/members");
        TapOn(Screen(), BobsRow());
    }
    const engine::SceneObject& BobsRow() const {
        return Screen().GetObject().GetAllBelow<ClanMemberScrollItem>()[1]->GetObject();
    }
    /// Chooses an option from Bob's menu, if it opens.
    void ChooseForBob(std::string_view beginning) {
        TapOn(Screen(), *BobsRow().Find("more"));
        GoOn();
        WaitForScreens();
        const auto& menu = *BobsRow().Get<ContextMenuOpener>();
        for (const auto& option : OptionsOf(menu))
            if (option.starts_with(beginning)) return Choose(*this, menu, option);
    }
    void FindClan(ClanInvitePolicyDto policy = ClanInvitePolicyDto::Open) {
        AsBob([=](auto& clans) { return clans.CreateClan(Named("Ravens", policy), {}); });
        WaitFor(OpenClans(), "window/create");
        PressOn("window/tabs/search");
        const auto count = [this] { return Screen().GetObject().GetAllBelow<ClanScrollItem>().Count(); };
        StepUntil([&] { return count() > 0; }); // no request has been sent yet
        WaitForScreens();
        Screen().GetObject().Find("window/search/line/name")->Get<engine::InputField>()->SetText("Ravens");
        PressOn("window/search/line/search");
        StepUntil([&] { return count() == 1; });
        WaitForScreens();
        TapOn(Screen(), Screen().GetObject().GetBelow<ClanScrollItem>()->GetObject());
    }
    /// Opens a board for which the service returns the countries.
    void SeeCountries(const char* way) {
        PressOn(way);
        WaitForScreens();
        Wait();
        Boards().HidePanel();
    }
    void LookAtClan() { TapOn(Screen(), *Screen().GetObject().GetBelow<ClanScrollItem>()->GetObject().Find("more")); }
    void BeInvited() {
        AsBob([](auto& clans) { return clans.CreateClan(Named("Ravens"), {}); });
        AsBob([this](auto& clans) { return clans.SendInvite({Ann}, {}); });
        AnyScreen::Open("templates/scripts/ui/panels/UIVillageFrontend/ClanHallPanel");
    }
    void OpenInvitations() {
        ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel).OpenClanInvitesSubpanel();
    }
    /// Bob has asked in a chat to join the player's clan.
    void BeAsked() {
        Await(PlayersClans().CreateClan(Named("Wolves", ClanInvitePolicyDto::UseJoinRequests), {}));
        AsBob([](auto& clans) { return clans.JoinClan({.ClanId = PlayersClans().ClanID()}, {}); });
        const auto request = base::Make<ZR::MetagameService::Chats::ClanJoinRequest>();
        request->JoinRequestId = ++m_requests;
        Session->CommunicationController->OnReceiveChannelMessage(
            {.Id = m_requests,
             .ChannelId = Session->CommunicationController->GetRegionChannelId(),
             .Timestamp = World->Clock.UtcNow(),
             .MediaContent = request});
        ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel).OpenChatSubpanel(ChatChannelType::Region);
        StepUntil([this] { return bool(Accept()); });
        WaitForScreens();
    }
    /// Returns the button of the pending request, once the clan's number of members is known.
    engine::Handle<engine::SceneObject> Accept() const {
        for (const auto& row : Screen().GetObject().GetAllBelow<JoinClanRequestBehaviour>()) {
            const auto button = row->GetObject().Find("accept");
            if (button->IsActive() && button->Find("text")->Get<ZRText>()->Text().find("1/") != std::string::npos)
                return button;
        }
        return nullptr;
    }

    /// Waits until the player can continue. Returns the number of boards that had to be closed.
    int32_t Settle() {
        int32_t boards = 0, calm = 0;
        WaitUntil([&] { return calm == 3; },
                  [&] {
                      ++calm;
                      GoOn();
                      Frames(2);
                      Wait();
                      if (Boards().CurrentMessage()) {
                          Hide();
                          ++boards;
                          calm = 0;
                      }
                      if (!IsInputFree()) calm = 0;
                  });
        return boards;
    }
    /// Removes everybody from their clans, leaders last, and gives the player enough gold for a new clan.
    void BeginAnew() {
        Village().ChangeResourceCount(ResourceType::Premium, 2000 - Village().Gold(), ResourceChangeReason::Tutorial);
        Service.Listen();
        HideAll();
        const auto leave = [](auto& clans) { return clans.LeaveFromClan({}); };
        Await(PlayersClans().GetCurrentClan({}));
        AsBob([](auto& clans) { return clans.GetCurrentClan({}); });
        const bool isLeader = PlayersClans().InClan() && RankOfAnn() == ClanRankType::Leader;
        if (PlayersClans().InClan() && !isLeader) Await(leave(PlayersClans()));
        if (BobsClans->InClan()) AsBob(leave);
        if (isLeader) Await(leave(PlayersClans()));
    }

private:
    ClanRankType RankOfAnn() {
        const auto ann = PlayersClans().GetCurrentClanMember({});
        Await(ann);
        return ann.GetResult().Rank;
    }
    int32_t m_requests = 0;
};

/// STEP=1 in the environment combines each request with each of these answers.
TEST_P(ClanRequestsTest, ThePlayerGoesOnWhateverTheServiceAnswers) {
    const auto say = [](int64_t code, std::string_view text = "") {
        return base::HttpResponse{.Code = code, .Body = base::ToBytes(base::AsBytes(text))};
    };
    const base::HttpResponse answers[] = {say(400, R"({"errors":["no"]})"), say(403),     say(404), say(418),
                                          say(422, "\"ClanIsFull\""),       say(200, "{")};
    const size_t step = Wish("STEP", 3);
    GetParam().Prepare(*this);
    Service.Listen();
    GetParam().Press(*this);
    StepUntil([this] { return !Service.Asked().empty(); });
    EXPECT_EQ(Settle(), 0);
    const auto asked = Service.Asked();
    for (int32_t question = 0; question < int32_t(asked.size()); ++question)
        for (size_t i = question % step; i < std::size(answers); i += step) {
            const auto& answer = answers[i];
            SCOPED_TRACE(asked[question] + " is answered with " + std::to_string(answer.Code));
            BeginAnew();
            GetParam().Prepare(*this);
            Service.Listen(question, answer);
            GetParam().Press(*this);
            const int32_t boards = Settle();
            EXPECT_LE(boards, 2);
            EXPECT_TRUE(boards > 0 || Subpanels().CurrentPanel() || Frontend().CurrentPanel());
        }
    for (int32_t question = 0; question < int32_t(asked.size()) && !GetParam().HasSteps; ++question) {
        SCOPED_TRACE(asked[question] + " is answered after half a minute");
        BeginAnew();
        GetParam().Prepare(*this);
        Service.Listen(question);
        GetParam().Press(*this);
        GoOn(); // some answers have arrived by now
        Frames(5);
        World->Clock.Advance(std::chrono::seconds(30));
        Frames(5);
        Service.Hurry();
        EXPECT_EQ(Settle(), 0);
    }
    Host->Leave(); // as it does if the web service doesn't answer
    Settle();
}

const ClanDeed Deeds[] = {
    {"Opens",
     [](ClanRequestsTest& at) {
         at.LeadClan();
         at.HideAll();
     },
     [](ClanRequestsTest& at) { at.Subpanels().ShowPanel(PanelType::ClanInfoPanel); }},
    {"Founds",
     [](ClanRequestsTest& at) {
         at.WaitFor(at.OpenClans(), "window/create");
         at.PressOn("window/create/rows/name/change");
         at.Answer("Wolves");
     },
     [](ClanRequestsTest& at) { at.PressOn("window/create/found"); }},
    {"ChoosesAHome", [](ClanRequestsTest& at) { at.WaitFor(at.OpenClans(), "window/create"); },
     [](ClanRequestsTest& at) { at.SeeCountries("window/create/rows/home/change"); }, true},
    {"Looks", [](ClanRequestsTest& at) { at.FindClan(); }, [](ClanRequestsTest& at) { at.LookAtClan(); }},
    {"Joins",
     [](ClanRequestsTest& at) {
         at.FindClan();
         at.LookAtClan();
         at.WaitFor(at.Screen(), "window/interaction/join");
     },
     [](ClanRequestsTest& at) { at.PressOn("window/interaction/join"); }},
    {"AsksToJoin",
     [](ClanRequestsTest& at) {
         at.FindClan(ClanInvitePolicyDto::UseJoinRequests);
         at.LookAtClan();
         at.WaitFor(at.Screen(), "window/interaction/request");
         at.PressOn("window/interaction/request");
     },
     [](ClanRequestsTest& at) { at.SayYes(); }},
    {"LooksElsewhere", [](ClanRequestsTest& at) { at.FindClan(); },
     [](ClanRequestsTest& at) {
         at.PressOn("window/search/line/filters");
         at.SeeCountries("window/search/filters/home");
     }},
    {"Edits",
     [](ClanRequestsTest& at) {
         at.LeadClan();
         at.PressOn("window/own_interaction/edit");
         at.WaitFor(at.Screen(), "window/edit");
         at.PressOn("window/edit/rows/name/change");
         at.Wait();
         at.Board().GetObject().GetBelow<engine::InputField>()->SetText("Bears");
         at.SayYes();
     },
     [](ClanRequestsTest& at) { at.SayYes(); }},
    {"SeesTheTreasury", [](ClanRequestsTest& at) { at.LeadClan(); },
     [](ClanRequestsTest& at) { at.PressOn("window/tabs/treasury"); }},
    {"Promotes", [](ClanRequestsTest& at) { at.LeadClan(); }, [](ClanRequestsTest& at) { at.ChooseForBob("Raise"); },
     true},
    {"Expels", [](ClanRequestsTest& at) { at.LeadClan(); },
     [](ClanRequestsTest& at) { at.ChooseForBob("Remove from"); }, true},
    {"HandsOver",
     [](ClanRequestsTest& at) {
         at.LeadClan(ClanRankType::CoLeader);
         at.ChooseForBob("Make the leader");
     },
     [](ClanRequestsTest& at) { at.SayYes(); }},
    {"Invites",
     [](ClanRequestsTest& at) {
         at.Await(PlayersClans().CreateClan(ClanRequestsTest::Named("Wolves"), {}));
         at.OpenClans();
     },
     [](ClanRequestsTest& at) { PlayersClans().SendInvite(at.Bob); }},
    {"Leaves",
     [](ClanRequestsTest& at) {
         at.Await(PlayersClans().CreateClan(ClanRequestsTest::Named("Wolves"), {}));
         at.WaitFor(at.OpenClans(), "window/members");
         at.PressOn("window/own_interaction/leave");
     },
     [](ClanRequestsTest& at) { at.SayYes(); }},
    {"GivesGold",
     [](ClanRequestsTest& at) {
         at.LeadClan();
         at.PressOn("window/tabs/treasury");
         at.WaitFor(at.Screen(), "window/treasury");
         at.PressOn("window/treasury/gold/distribute");
     },
     [](ClanRequestsTest& at) { at.SayYes(); }},
    {"SeesTheBest", [](ClanRequestsTest&) {},
     [](ClanRequestsTest& at) {
         at.Subpanels().Open<ILeaderboardsPanel>(PanelType::LeaderboardsPanel,
                                                 [](auto& rankings) { rankings.ForceShow(LeaderboardType::Clans); });
     }},
    {"LetsIn", [](ClanRequestsTest& at) { at.BeAsked(); },
     [](ClanRequestsTest& at) { at.TapOn(at.Screen(), *at.Accept()); }},
    {"TurnsAway", [](ClanRequestsTest& at) { at.BeAsked(); },
     [](ClanRequestsTest& at) { at.TapOn(at.Screen(), *at.Accept()->Parent()->Find("reject")); }},
    {"SeesInvitations", [](ClanRequestsTest& at) { at.BeInvited(); },
     [](ClanRequestsTest& at) { at.OpenInvitations(); }},
    {"IsInvited",
     [](ClanRequestsTest& at) {
         at.BeInvited();
         at.OpenInvitations();
         at.StepUntil([&] { return bool(at.Screen().GetObject().GetBelow<ClanInviteScrollItem>()); });
         at.WaitForScreens();
     },
     [](ClanRequestsTest& at) {
         at.TapOn(at.Screen(), *at.Screen().GetObject().GetBelow<ClanInviteScrollItem>()->GetObject().Find("join"));
     }},
};
INSTANTIATE_TEST_SUITE_P(Who, ClanRequestsTest, testing::ValuesIn(Deeds),
                         [](const auto& deed) { return std::string(deed.param.Name); });

}
