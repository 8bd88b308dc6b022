/*
 * Plays through the clan panel as a player would, by tapping buttons by their path, and checks the
 * texts, gold and membership that result. The player is Ann, while Bob acts on the same clan
 * service through RunAsBob, so the tests can change a clan behind an open screen. Where a screen
 * must learn of such a change, Host sends a clan update to the client. Answers and screens arrive
 * over several frames, so a test waits for a path or a condition before its next tap. Lambdas such
 * as rows() look objects up afresh, because lists are refilled meanwhile.
 */
#include "screens/clans/ClanInfoPanel.h"

#include "client/clans/CurrentClanController.h"
#include "client/village/PlayersVillage.h"
#include "engine/ui/CanvasEvents.h"
#include "protocol/metagame/ClanCommands.h"
#include "screens/PlayerMenus.h"
#include "screens/chat/CommunicationsPanel.h"
#include "screens/clans/ClanInvites.h"
#include "screens/clans/ClanMemberListView.h"
#include "screens/clans/ClanRows.h"
#include "screens/clans/ClanScreensTest.h"
#include "screens/clans/ClanTreasuryView.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"
#include "ui/touch/Control.h"

using namespace ZR::MetagameService::Clans;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct ClanInfoPanelTest : ClanScreensTest {
    ClanInfoPanel& Open() { return ShowSubpanel<ClanInfoPanel>(PanelType::ClanInfoPanel); }
    /// Founds Bob's clan, which everybody may join.
    void FoundBobClan() {
        RunAsBob([](auto& clans) {
            return clans.CreateClan({.Name = "Wolves", .InvitePolicy = ClanInvitePolicyDto::Open, .CountryCode = "gb"},
                                    {});
        });
    }
    // Tells whether a button reacts, which differs from being visible: the tests below expect
    // buttons that are shown but switched off. The path must exist, because the result of Find is
    // used without a check.
    static bool IsOn(const Panel& screen, const char* button) {
        return screen.GetObject().Find(button)->Get<BX::Core::Engine::UILegacy::Control>()->IsOn();
    }
};

TEST_F(ClanInfoPanelTest, ThePlayerFoundsAClanAndLeadsIt) {
    const ClanInfoPanel& screen = Open();
    WaitFor(screen, "window/create");
    SavePicture("ClanCreate");
    // Without a clan the player gets the page for founding one, and the tab for the own clan stays
    // hidden until the clan exists.
    EXPECT_FALSE(IsVisible(screen, "window/tabs/clan"));
    const auto search = screen.GetObject().Find("window/tabs/search");
    // Remembered before the other tabs appear, and compared with the position after the clan has
    // been founded.
    const Vector3f position = search->Position();
    // Founding without a name must cost nothing. The panel marks the name row instead, and the
    // mark goes away once a name is entered.
    Tap(screen, "window/create/found");
    EXPECT_EQ(Village().Gold(), 2000) << "the clan has no name yet";
    EXPECT_TRUE(IsVisible(screen, "window/create/rows/name/needed"));

    Tap(screen, "window/create/rows/name/change");
    EnterTextAndConfirm("Wolves");
    EXPECT_FALSE(IsVisible(screen, "window/create/rows/name/needed"));
    // The boards for the policy and the trophies are confirmed without changing anything, so the
    // clan is founded with the values they propose.
    Tap(screen, "window/create/rows/policy/change");
    ConfirmBoard();
    Tap(screen, "window/create/rows/trophies/change");
    ConfirmBoard();
    Tap(screen, "window/create/found");
    WaitFor(screen, "window/members");
    SavePicture("Clan");
    EXPECT_EQ(search->Position(), position) << "the button mustn't move while the other tabs appear";
    // Founding costs 500: 2000 - 500 = 1500.
    EXPECT_EQ(Village().Gold(), 1500);
    EXPECT_EQ(GetText(screen, "window/main_info/name"), "Wolves");
    // Only the part before the slash is compared, so the test doesn't depend on the largest size
    // of a clan.
    EXPECT_THAT(GetText(screen, "window/info/members/value"), HasSubstr("1/"));

    Tap(screen, "window/own_interaction/edit");
    WaitFor(screen, "window/edit");
    Tap(screen, "window/edit/rows/name/change");
    EnterTextAndConfirm("Ravens");
    ConfirmBoard(); // the player agrees to pay for the new name
    EXPECT_EQ(GetText(screen, "window/main_info/name"), "Ravens");
    // The new name costs another 500, so 1500 becomes 1000. The name is visible at once, but the
    // gold has to be waited for.
    StepUntil([&] { return Village().Gold() == 1000; });
    SavePicture("ClanEdit");

    Tap(screen, "window/edit/back");
    WaitFor(screen, "window/members");
    // This comes before the treasury is opened, so that the gold history has an entry to show.
    Service.EndSeason(); // the clan gets gold
    Tap(screen, "window/tabs/treasury");
    WaitFor(screen, "window/treasury");
    // Empty until the history has arrived, which is why it is a lambda and is converted to bool in
    // the wait below.
    const auto row = [&] { return screen.GetObject().GetInChildren<GoldHistoryScrollItem>(); };
    StepUntil([&] { return bool(row()); });
    // Overwrites the entry with fixed data, so the expected sentence doesn't depend on what the
    // season has paid.
    row()->SetTransfer({.From = "Bob", .GoldAmount = 7, .Type = ClanBankTransferType::MemberToClan});
    EXPECT_EQ(row()->GetObject().GetInChildren<ZRText>()->Text(), "Bob has given the clan gold: 7");
    SavePicture("ClanTreasury");
    Tap(screen, "window/own_interaction/leave");
    ConfirmBoard();
    // The page for founding a clan returns by itself after leaving, without reopening the panel.
    WaitFor(screen, "window/create");
    EXPECT_FALSE(PlayerClans().InClan());
}

TEST_F(ClanInfoPanelTest, APlayerFindsAClanAndJoinsIt) {
    FoundBobClan();
    const ClanInfoPanel& screen = Open();
    WaitFor(screen, "window/create");
    Tap(screen, "window/tabs/search");
    WaitFor(screen, "window/search");
    const auto rows = [&] { return screen.GetObject().GetAllInChildren<ClanScrollItem>(); };
    StepUntil([&] { return !rows().empty(); }); // clans are listed before the player has searched
    WaitForScreens();
    // The text is only the beginning of "Wolves" and in lower case, so the search has to find
    // parts of names and ignore case.
    screen.GetObject().Find("window/search/line/name")->Get<engine::InputField>()->SetText("wolv");
    Tap(screen, "window/search/line/search");
    WaitForScreens();
    StepUntil([&] { return rows().Count() == 1; });
    SavePicture("ClanSearch");
    // ASSERT instead of EXPECT, because the next lines index the first row and can't run without
    // it.
    ASSERT_EQ(rows().Count(), 1);
    // The first tap selects the row, and the second one presses the button that belongs to the
    // selected row.
    TapOn(screen, rows()[0]->GetObject());
    TapOn(screen, *rows()[0]->GetObject().Find("more"));
    WaitFor(screen, "window/interaction/join");
    SavePicture("ClanOther");

    Tap(screen, "window/interaction/back");
    ASSERT_EQ(rows().Count(), 1) << "the search results are still there";
    // The row is looked up again after going back, and the clan must open a second time from the
    // same results.
    TapOn(screen, *rows()[0]->GetObject().Find("more"));
    WaitFor(screen, "window/interaction/join");
    Tap(screen, "window/interaction/join");
    WaitFor(screen, "window/own_interaction/leave");
    EXPECT_TRUE(PlayerClans().InClan());
    // Bob and the player make two members. The text is cut to two characters, so the limit after
    // the slash doesn't matter.
    EXPECT_EQ(GetText(screen, "window/info/members/value").substr(0, 2), "2/");

    // The player is expelled while the screen is open.
    RunAsBob([&](auto& clans) { return clans.RemovePlayerFromClan(Ann, {}); });
    // The message only says that members have changed, not that the player was expelled. The panel
    // has to find that out itself and then return to the page for founding a clan.
    Host->SendToClient<ZR_MultiplayerCore::CmdUpdateClanDesc>(
        [](auto& message) { message.UpdateKind = ClanUpdateKind::Members; });
    WaitFor(screen, "window/create");
}

TEST_F(ClanInfoPanelTest, ANewLeaderHasTheirRightsImmediately) {
    FoundBobClan();
    // Works without an invitation because Bob's clan is open. The player must be a member before
    // Bob can change their rank below.
    Await(PlayerClans().JoinClan({BobClanController->ClanID()}, {}));
    RunAsBob([&](auto& clans) { return clans.ChangeClanMemberRank(Ann, {ClanRankType::CoLeader}, {}); });
    const ClanInfoPanel& screen = Open();
    WaitFor(screen, "window/own_interaction/edit");
    Tap(screen, "window/own_interaction/edit");
    WaitFor(screen, "window/edit");
    // Used twice: once for an immediate check and once as the condition of the wait at the end.
    const auto mayRename = [&] { return IsOn(screen, "window/edit/rows/name/change"); };
    // A co-leader may open the edit page, but the button for the name is switched off until they
    // lead the clan.
    EXPECT_FALSE(mayRename());
    RunAsBob([&](auto& clans) { return clans.TransferClanLeader({Ann}, {}); });
    // The edit page is still open here. The button has to switch on in place once this message
    // arrives, without leaving the page and coming back.
    Host->SendToClient<ZR_MultiplayerCore::CmdUpdateClanDesc>(
        [](auto& message) { message.UpdateKind = ClanUpdateKind::Members; });
    StepUntil(mayRename);
}

/// The screen stays open, and the player may ask again once the clan has decided.
TEST_F(ClanInfoPanelTest, JoiningSendsARequestIfTheClanNowRequiresOne) {
    FoundBobClan();
    const int32_t wolves = BobClanController->ClanID();
    // Opens the panel directly at Bob's clan instead of the page for founding one. The callback
    // receives the panel through its interface.
    SubpanelsContainer::Open<IClanInfoPanel>(PanelType::ClanInfoPanel,
                                             [&](auto& clans) { clans.ShowSomeClan(wolves); });
    // The panel doesn't have to be current right after Open, and the next line dereferences it.
    // The cast gives null for another panel, so the wait goes on in that case, too.
    StepUntil([] { return dynamic_cast<ClanInfoPanel*>(Subpanels().CurrentPanel().Get()) != nullptr; });
    const Panel& screen = *Subpanels().CurrentPanel();
    WaitFor(screen, "window/interaction/join");
    // The policy changes after the panel has shown the clan, and no update is sent. So the panel
    // still offers to join, and the tap below runs into the new rule.
    RunAsBob([](auto& clans) { return clans.ChangeClan({.InvitePolicy = ClanInvitePolicyDto::UseJoinRequests}, {}); });
    Tap(screen, "window/interaction/join");
    WaitFor(screen, "window/interaction/request");
    EXPECT_EQ(GetText(screen, "window/main_info/name"), "Wolves");
    const auto mayAsk = [&] { return IsOn(screen, "window/interaction/request"); };
    // The request has been sent by the tap on the join button, so the new button appears switched
    // off and the player can't ask twice.
    EXPECT_FALSE(mayAsk());
    // This update names the clan by its number, since the player isn't a member of it. It makes
    // the panel allow another request.
    Host->SendToClient<ZR_MultiplayerCore::CmdUpdateClanDesc>([&](auto& message) { message.ClanId = wolves; });
    StepUntil(mayAsk);
}

TEST_F(ClanInfoPanelTest, TheRankingShowsTheBestClans) {
    const Panel& screen = ShowSubpanel(PanelType::LeaderboardsPanel);
    Tap(screen, "window/tabs/clans");
    const auto rows = [&] {
        return screen.GetObject().Find("window/clans")->GetAllInChildren<LeaderboardClanScrollItem>();
    };
    StepUntil([&] { return !rows().empty(); });
    WaitForScreens();
    SavePicture("ClanRanking");
    // The loop below fills the third row and the steps after it open the second one, so both must
    // exist.
    ASSERT_GE(rows().Count(), 3);
    // A smaller position is better. From 4 to 3 the clan has risen, so the arrow points up; from 1
    // to 3 it has fallen, so the arrow points down.
    for (const auto& [previousPosition, arrow] : {std::pair(4, "arrow_up"), {1, "arrow_down"}}) {
        DetailedClanDto clan;
        clan.Trophies = 30;
        clan.Metascore = 40;
        rows()[2]->SetData({.Position = 3, .PreviousPosition = previousPosition, .ClanDetailedData = clan}, {});
        const auto figure = [&](const char* name) {
            return rows()[2]->GetObject().FindInChildren(name)->GetInChildren<ZRText>();
        };
        // The two texts are joined before they are compared: "30" and "40" give "3040". Anything
        // else in either text, such as a unit, would make this fail.
        EXPECT_EQ(figure("trophies")->Text() + figure("might")->Text(), "3040");
        const auto change = rows()[2]->GetObject().Find("place/change")->Get<engine::Image>();
        EXPECT_THAT(change->Sprite->Name(), testing::EndsWith(arrow));
    }

    // The clan of each entry can be opened.
    const std::string name = rows()[1]->GetObject().Find("name")->Get<ZRText>()->Text();
    // The second row still holds a clan from the service, whereas the third one was overwritten
    // above with data that has no name.
    TapOn(screen, rows()[1]->GetObject());
    TapOn(screen, *rows()[1]->GetObject().Find("more"));
    WaitFor(screen, "window/clans/interaction/back");
    SavePicture("ClanRanked");
    // The ranking shows the clan inside its own panel, so the paths are the same as in the clan
    // panel but begin with "window/clans".
    EXPECT_EQ(GetText(screen, "window/clans/main_info/name"), name);
    // The filters belong to the list, so they are hidden while a clan is shown and must return
    // together with the ranking.
    EXPECT_FALSE(IsVisible(screen, "window/clans/filters"));
    Tap(screen, "window/clans/interaction/back");
    EXPECT_TRUE(IsVisible(screen, "window/clans/ranking"));
    EXPECT_TRUE(IsVisible(screen, "window/clans/filters"));
    Tap(screen, "window/clans/filters/search");
    WaitFor(screen, "window/clans/search");
}

/// Invited players can look at the clan before they join it.
TEST_F(ClanInfoPanelTest, AnInvitationLeadsToTheClan) {
    RunAsBob([](auto& clans) {
        return clans.CreateClan({.Name = "Wolves", .InvitePolicy = ClanInvitePolicyDto::Closed, .CountryCode = "gb"},
                                {});
    });
    // The clan is closed, so this invitation is what lets the player in. It can only be sent once
    // the clan exists.
    RunAsBob([&](auto& clans) { return clans.SendInvite({Ann}, {}); });
    // The hall is kept until the end of the test, where its button must have another text and lead
    // to another page after the player has joined.
    const auto& hall = ScreenTemplateTest::Open("templates/scripts/ui/panels/UIVillageFrontend/ClanHallPanel");
    SavePicture("ClanHall");
    EXPECT_TRUE(IsVisible(hall, "window/hint")) << "the player has no clan";
    EXPECT_EQ(GetText(hall, "window/clan/text"), "To the clans");
    Tap(hall, "window/clan");
    StepUntil([] { return bool(Subpanels().CurrentPanel()); });
    WaitFor(*Subpanels().CurrentPanel(), "window/search");
    EXPECT_TRUE(IsVisible(*Subpanels().CurrentPanel(), "window/tabs/create")) << "the player can also found a clan";
    SavePicture("ClansToJoin");
    // Opens the list of invitations from the start. It is needed twice, because pressing a button
    // of the invitation replaces this panel with the clan panel.
    const auto openInvitation = [&]() -> const Panel& {
        auto& mail = ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel);
        mail.OpenClanInvitesSubpanel();
        StepUntil([&] { return bool(mail.GetObject().GetInChildren<ClanInviteScrollItem>()); });
        WaitForScreens();
        return mail;
    };
    // Both "look" and "join" lead to the clan panel, so one wait fits them both.
    const auto press = [&](const Panel& mail, const char* button) {
        TapOn(mail, *mail.GetObject().GetInChildren<ClanInviteScrollItem>()->GetObject().Find(button));
        StepUntil([] { return dynamic_cast<ClanInfoPanel*>(Subpanels().CurrentPanel().Get()) != nullptr; });
        WaitForScreens();
    };
    const Panel& mail = openInvitation();
    SavePicture("ClanInvite");
    const std::string text =
        mail.GetObject().GetInChildren<ClanInviteScrollItem>()->GetObject().Find("text")->Get<ZRText>()->Text();
    // The order of the two names is left open, so the sentence can be reworded or translated.
    EXPECT_THAT(text, testing::AllOf(HasSubstr("Bob"), HasSubstr("Wolves")));
    press(mail, "look");
    const Panel& wolves = *Subpanels().CurrentPanel();
    WaitFor(wolves, "window/members");
    EXPECT_EQ(GetText(wolves, "window/main_info/name"), "Wolves");
    EXPECT_FALSE(IsVisible(wolves, "window/interaction/join")) << "the player must accept the invitation instead";
    Tap(wolves, "window/tabs/create"); // the tabs still work while another clan is shown
    WaitFor(wolves, "window/create");

    // Looking at the clan hasn't used up the invitation, so it is still in the list and can be
    // accepted now.
    press(openInvitation(), "join");
    WaitFor(*Subpanels().CurrentPanel(), "window/own_interaction/leave");
    EXPECT_TRUE(PlayerClans().InClan());
    // The hall was opened before the player joined. Its text must have changed without opening it
    // again.
    Subpanels().HideAllPanels();
    WaitForScreens();
    EXPECT_EQ(GetText(hall, "window/clan/text"), "My clan");
    Tap(hall, "window/clan");
    WaitForScreens();
    // The same button led to the search before, and now it leads to the player's own clan.
    WaitFor(*Subpanels().CurrentPanel(), "window/own_interaction/leave");
}

/// The only member leaves while the player looks at the clan or at its invitation.
TEST_F(ClanInfoPanelTest, ADissolvedClanCannotBeJoined) {
    // Closes the expected message and then gives a second one the chance to appear: pending work
    // runs first, and a further board would be waited for. Without these steps the last check
    // could pass too early.
    const auto expectSingleBoard = [this] {
        StepUntil([] { return bool(Boards().CurrentMessage()); });
        EXPECT_EQ(GetShownType(), UIMessageBoardType::ClanNotFound);
        ConfirmBoard();
        RunPendingWork();
        WaitForBoard();
        EXPECT_FALSE(Boards().CurrentMessage()) << "the same message must not appear again";
    };
    FoundBobClan();
    SubpanelsContainer::Open<IClanInfoPanel>(
        PanelType::ClanInfoPanel, [id = BobClanController->ClanID()](auto& clans) { clans.ShowSomeClan(id); });
    StepUntil([] { return dynamic_cast<ClanInfoPanel*>(Subpanels().CurrentPanel().Get()) != nullptr; });
    const Panel& clan = *Subpanels().CurrentPanel();
    WaitFor(clan, "window/interaction/join");
    // Bob is the only member, so the clan ends here. The panel isn't told, so its button for
    // joining is still visible and can be tapped.
    RunAsBob([](auto& clans) { return clans.LeaveFromClan({}); });
    Tap(clan, "window/interaction/join");
    expectSingleBoard();
    EXPECT_FALSE(IsVisible(clan, "window/interaction/join"));

    // Bob is free to found a clan again, because leaving has ended the first one. This time the
    // player holds an invitation to it.
    FoundBobClan();
    RunAsBob([&](auto& clans) { return clans.SendInvite({Ann}, {}); });
    auto& mail = ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel);
    mail.OpenClanInvitesSubpanel();
    const auto invitation = [&] { return mail.GetObject().GetInChildren<ClanInviteScrollItem>(); };
    StepUntil([&] { return bool(invitation()); });
    WaitForScreens();
    // The clan ends only after the invitation is on the screen, so that the tap below accepts
    // something that no longer exists.
    RunAsBob([](auto& clans) { return clans.LeaveFromClan({}); });
    TapOn(mail, *invitation()->GetObject().Find("join"));
    expectSingleBoard();
    // The invitation must vanish along with the message, or the player could run into the same
    // error again.
    EXPECT_FALSE(invitation());
}

TEST_F(ClanInfoPanelTest, TheStatisticsOfAMemberLeadBackToTheClan) {
    FoundBobClan();
    // The button that leads back from the statistics is part of this header, so the header must
    // exist before goBack is called.
    UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera());
    // Asks for the current panel after the screens have settled, because going back may show
    // another object than before.
    const auto expectClan = [this](const std::string& name) {
        WaitForScreens();
        const Panel& screen = *Subpanels().CurrentPanel();
        StepUntil([&] { return IsVisible(screen, "window/members"); });
        EXPECT_EQ(GetText(screen, "window/main_info/name"), name);
    };
    SubpanelsContainer::Open<IClanInfoPanel>(PanelType::ClanInfoPanel,
                                             [&](auto& clans) { clans.ShowSomeClan(BobClanController->ClanID()); });
    expectClan("Wolves");
    const auto showStatistics = [this] {
        VillageSubpanels::Open([](auto& halves) { halves.ShowPlayerStatistics(StatisticsOpenerType::Other); });
        WaitForScreens();
    };
    showStatistics();
    const auto goBack = [this] { Tap(*UIManager::VillageHeader.Instance()->CurrentPanel(), "canvas/header/back"); };
    goBack();
    expectClan("Wolves");

    // A clan that was found by a search keeps the button back to the search.
    const auto& clans = dynamic_cast<const ClanInfoPanel&>(*Subpanels().CurrentPanel());
    Tap(clans, "window/tabs/search");
    const auto found = [&] { return clans.GetObject().GetInChildren<ClanScrollItem>(); };
    StepUntil([&] { return bool(found()); });
    WaitForScreens();
    TapOn(clans, found()->GetObject());
    TapOn(clans, *found()->GetObject().Find("more"));
    WaitFor(clans, "window/interaction/back");
    // Any clan can be the first one in the list, so its name is remembered instead of being
    // assumed.
    const std::string foundName = GetText(clans, "window/main_info/name");
    showStatistics();
    goBack();
    expectClan(foundName);
    // Besides the clan, the panel has to remember that it was reached from the search, or this
    // button would be missing after going back.
    Tap(*Subpanels().CurrentPanel(), "window/interaction/back");
    WaitFor(*Subpanels().CurrentPanel(), "window/search");

    // A clan from the ranking of clans works in the same way.
    const Panel& ranking = ShowSubpanel(PanelType::LeaderboardsPanel);
    Tap(ranking, "window/tabs/clans");
    const auto firstClan = [&] { return ranking.GetObject().GetInChildren<LeaderboardClanScrollItem>(); };
    StepUntil([&] { return bool(firstClan()); });
    WaitForScreens();
    const std::string name = firstClan()->GetObject().Find("name")->Get<ZRText>()->Text();
    TapOn(ranking, firstClan()->GetObject());
    TapOn(ranking, *firstClan()->GetObject().Find("more"));
    WaitFor(ranking, "window/clans/interaction/back");
    showStatistics();
    goBack();
    WaitForScreens();
    // Going back must lead into the clan inside the ranking, not to the first page of the ranking.
    WaitFor(*Subpanels().CurrentPanel(), "window/clans/interaction/back");
    EXPECT_EQ(GetText(*Subpanels().CurrentPanel(), "window/clans/main_info/name"), name);
}

/// The clan's name and greeting contain tags and flags.
TEST_F(ClanInfoPanelTest, TagsInTextsOfOthersAreNotInterpreted) {
    // The name is used for the clan, in its greeting and as the search text, so each of these
    // places gets the tags and the flag.
    const std::string name = std::string(MaliciousName) + "🇳🇴";
    RunAsBob([&](auto& clans) {
        return clans.CreateClan({.Name = name,
                                 .InvitePolicy = ClanInvitePolicyDto::Open,
                                 .WelcomeMessage = name + " (🇮🇸) " + std::string(800, 'W'),
                                 .CountryCode = "gb"},
                                {});
    });
    RunAsBob([&](auto& clans) { return clans.SendInvite({Ann}, {}); });
    auto& mail = ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel);
    mail.OpenClanInvitesSubpanel();
    StepUntil([&] { return bool(mail.GetObject().GetInChildren<ClanInviteScrollItem>()); });
    WaitForScreens();
    // The check gets the whole screen rather than one text. It is made at three places that show
    // the name: the invitation, the search results and the clan itself.
    ExpectPlainText(mail.GetObject());

    const ClanInfoPanel& screen = Open();
    WaitFor(screen, "window/create");
    Tap(screen, "window/tabs/search");
    WaitFor(screen, "window/search");
    screen.GetObject().Find("window/search/line/name")->Get<engine::InputField>()->SetText(name);
    Tap(screen, "window/search/line/search");
    const auto rows = [&] { return screen.GetObject().GetAllInChildren<ClanScrollItem>(); };
    StepUntil([&] { return rows().Count() == 1; });
    WaitForScreens();
    ExpectPlainText(screen.GetObject());
    TapOn(screen, rows()[0]->GetObject());
    TapOn(screen, *rows()[0]->GetObject().Find("more"));
    WaitFor(screen, "window/members");
    SavePicture("ClanRogue");
    ExpectPlainText(screen.GetObject());
}

/// The shares must add up to the total.
TEST_F(ClanInfoPanelTest, GoldIsSharedAmongMembers) {
    // A separate controller instead of the player's own, so that the members and the gold can be
    // set freely without asking the service.
    const auto clan = base::Make<CurrentClanController>();
    // Fills the model and then shows the board for it. The previous board has to be hidden before
    // the next call.
    const auto open = [&](int32_t gold, int32_t members) -> DistributeClanGoldMessageBoard& {
        BXList<DetailedClanMemberDto> list;
        for (int32_t i = 0; i < members; ++i) {
            DetailedClanMemberDto member;
            // The numbers are 100, 101 and so on. They are all that tells the members apart, since
            // everybody gets the same name.
            member.AccountId = 100 + i;
            member.Name = "Ragnhild of Hrafnsta";
            list.Add(member);
        }
        clan->Model().Members = list;
        clan->Model().TreasuryCache = gold;
        return ShowBoard<DistributeClanGoldMessageBoard>(UIMessageBoardType::DistributeClanGold, {clan});
    };
    const auto rows = [] { return Board().GetObject().GetAllInChildren<DistributeClanGoldScrollItem>(); };
    const auto shares = [&] {
        std::vector<int32_t> counts;
        for (const auto& row : rows()) counts.push_back(row->GoldCount());
        return counts;
    };
    const auto* board = &open(100, 3);
    // 100 / 3 is 33 with 1 left over, and this 1 goes to the first member.
    EXPECT_THAT(shares(), ElementsAre(34, 33, 33));
    // Rounded down, 50 * 34 / 67 = 25.4 gives 25 and 50 * 33 / 67 = 24.6 gives 24.
    rows()[1]->SetCount(50, /*maxCount*/ 100, /*notify*/ true);
    // The others share 50 in the ratio 34:33, which is 25 and 24 with 1 left over. This 1 goes to the third member,
    // because the first one got the 1 that was left over before.
    EXPECT_THAT(shares(), ElementsAre(25, 50, 25));
    // Switching a member off takes their share away, and the remaining members must still divide
    // the full 100.
    rows()[0]->GetObject().GetInChildren<UIToggleBehaviour>()->SetToggled(false);
    EXPECT_EQ(shares()[0], 0);
    EXPECT_EQ(shares()[1] + shares()[2], 100);
    // Three members are listed, but the one who is switched off gets no transfer at all rather
    // than one of 0.
    EXPECT_EQ(board->Transaction().Transfers.Count(), 2);
    rows()[2]->GetObject().GetInChildren<UIToggleBehaviour>()->SetToggled(false);
    // Nobody else is left to take the other 93, so the count of 7 is replaced by the total.
    rows()[1]->SetCount(7, 100, /*notify*/ true);
    EXPECT_THAT(shares(), ElementsAre(0, 100, 0)) << "a single member gets everything";
    Hide();

    // While the field is empty, the share doesn't change, so the player can type another number.
    open(1000, 3);
    auto& field = *rows()[1]->GetObject().GetInChildren<engine::InputField>();
    engine::CanvasEvents::Current().Select(field.GetObject());
    field.SetCaret(0);
    // 1000 is shared as 334, 333 and 333, so three deletions from the start of the text empty the
    // second field.
    engine::Input::Current().Report(engine::TypedText{std::string(3, engine::TypedText::Delete)});
    // The frames let the field handle the deletions before the new number arrives, so that it
    // really is empty in between.
    RunFrames(2);
    engine::Input::Current().Report(engine::TypedText{"50"});
    RunFrames(2);
    EXPECT_EQ(shares()[1], 50);
    // Enter is reported both as typed text and as a key. It must end the editing, but not reach
    // the buttons of the board.
    engine::Input::Current().Report(engine::TypedText{"\n"});
    Press(engine::Key::Return);
    EXPECT_THAT(engine::CallLog::PopLines(), IsEmpty()) << "Enter mustn't answer the board";
    EXPECT_FALSE(field.IsEditing());
    engine::CanvasEvents::Current().Select(field.GetObject());
    field.SetText("");
    // Selecting nothing ends the editing. The share is still 50, because the empty text hasn't
    // changed it.
    engine::CanvasEvents::Current().Select(nullptr);
    EXPECT_EQ(field.Text(), "50") << "an empty field shows the current share again";
    Hide();

    open(2'000'000'000, 3); // large amounts must not take long
    // The second member takes everything, which leaves the others with 0 each. When the share is
    // given back on the next line, there is no ratio to follow, so both must get about half.
    rows()[1]->SetCount(2'000'000'000, 2'000'000'000, /*notify*/ true);
    rows()[1]->SetCount(0, 2'000'000'000, /*notify*/ true);
    EXPECT_EQ(shares()[0] + shares()[2], 2'000'000'000);
    // The total is close to the largest int32_t, 2'147'483'647, so multiplying shares in 32 bits
    // would overflow. A difference of 1 is accepted for the rounding.
    EXPECT_NEAR(shares()[0], 1'000'000'000, 1);
    Hide();
}

}
