/*
 * Runs two complete clients against the game's servers and compares the texts on their screens at
 * every stage of a clan's life. The parent process ticks the servers, hands out gold and checks
 * how the players' processes end. Each player learns the servers' address, its socket and its role
 * from an environment variable. Both follow one script that branches on IsAnn, and use the socket
 * only to tell each other what they see. WaitForSameView and WaitForOtherPlayer number their
 * calls, so both players must make them equally often and in the same order.
 */
#include "AnotherProcess.h"
#include "client/DisabledTutorial.h"
#include "client/clans/ClanController.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/GameUiTest.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/ui/InputField.h"
#include "game/balance/GameSettingsLoader.h"
#include "screens/chat/ChatMessages.h"
#include "screens/clans/ClanMemberListView.h"
#include "screens/clans/ClanRows.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "servers/program/Servers.h"
#include "servers/village/HostSeason.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/screens/PanelType.h"
#include "village/session/GameTime.h"

#include <sstream>

#include <sys/socket.h>
#include <sys/wait.h>

// The life of a clan, from its founding until a member has to leave. Two players run the complete game, each in a
// separate process, and press its buttons. The servers run in a third process.

namespace {

using namespace std::chrono_literals;

// An environment variable with the servers' address, the socket, and whether the player is Ann.
constexpr char PlayerVariable[] = "CLAN_PLAYER";

// ---- A player

struct ClanPlayer : GameUiTest {
    ClanPlayer() {
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ServerSettings = base::Make<ServerSettings>();
        // Reads the values in the order in which StartPlayer writes them, separated by spaces. An
        // address followed by "5 1" gives socket 5 and makes this player Ann. The variable has to
        // be set, which is why the test can't run by itself.
        std::istringstream(std::getenv(PlayerVariable)) >> account.ServerSettings->ApiGatewayUrl >> m_socket >> IsAnn;
        // The settings must be in place before the game starts, or it wouldn't connect to the
        // servers of this test.
        Profile::Instance().SaveAuthenticationSettings();
        Game->Start();
        WaitForVillage();
        AnswerAllBoards();
    }
    ~ClanPlayer() override {
        // The game is closed and destroyed before Errors is checked, so errors during the shutdown
        // count as well.
        CloseGame();
        Game.reset();
        EXPECT_THAT(Errors, testing::IsEmpty());
    }
    using GameUiTest::Step;
    void Step(double seconds) override {
        // The servers run in real time, so frames have to as well. However long the requested step
        // is, the wait ends at most 33 ms after the previous frame. If that moment has already
        // passed, there is no wait at all.
        std::this_thread::sleep_until(m_lastFrame + std::chrono::microseconds(int(1e6 * std::min(seconds, 0.033))));
        const auto now = std::chrono::steady_clock::now();
        // The frame gets the time that has really passed since the last one: 0.05 after a slow
        // frame of 50 ms, even if 0.033 was requested.
        RunFrame(std::chrono::duration<double>(now - std::exchange(m_lastFrame, now)).count());
    }

    // ---- What the player sees

    static engine::Handle<engine::SceneObject> FindWidget(const std::string& path) {
        // Null stands for a missing panel, a wrong path and a widget that is hidden by itself or
        // by a parent, so callers need only one check.
        const auto widget = GetFrontPanel() ? GetFrontPanel()->GetObject().Find(path) : nullptr;
        return widget && widget->IsActiveInHierarchy() ? widget : nullptr;
    }
    void WaitFor(const std::string& path) {
        RunUntil([&] { return bool(FindWidget(path)); });
        WaitUntilStable();
    }
    // Parts that are missing or hidden are skipped. That is why GetClanTexts can name the parts of
    // all tabs and still return only what is visible.
    static std::string CollectTexts(std::initializer_list<const char*> parts) {
        std::string texts;
        for (const char* part : parts)
            if (const auto widget = FindWidget(part))
                for (const auto& text : widget->GetAllInChildren<ZRText>()) texts += text->Text() + "\n";
        return texts;
    }
    static std::string GetClanTexts() {
        return CollectTexts({"window/main_info", "window/info", "window/members", "window/treasury/gold/count",
                             "window/treasury/history"});
    }
    static std::string GetChatTexts() {
        std::string texts;
        if (const auto messages = GetFrontPanel()->GetObject().GetInChildren<ChatMessagesList>())
            for (const auto& row : messages->GetObject().GetInChildren<ZRScrollList>()->Items())
                texts += row->GetObject().Find("text")->Get<ZRText>()->Text() + "\n";
        return texts;
    }
    /// Waits until the other player sees the same texts.
    void WaitForSameView(std::string (*getTexts)()) {
        // Every call has its own letter, beginning with 'B', so equal texts from different steps
        // don't match. The letters must keep rising for the comparison below, which holds for at
        // least 62 steps.
        ++m_step;
        std::string ownView;
        try {
            RunUntil([&] {
                const std::string view = char('A' + m_step) + getTexts();
                // The other player keeps the last view it received, so a view is sent only when it
                // has changed, for example when a late answer updates the screen.
                if (view != ownView) send(m_socket, view.data(), view.size(), 0);
                ownView = view;
                // Takes all waiting messages without blocking and keeps the newest. One message is
                // one view, and it has to fit into this buffer, since the rest of a longer one is
                // discarded. An empty or closed socket ends the loop.
                char text[10'000];
                for (ssize_t size; (size = recv(m_socket, text, sizeof text, MSG_DONTWAIT)) > 0;)
                    m_otherView.assign(text, size);
                // Suppose Ann agrees at 'B', goes on and sends a 'C' view before Bob looks. Bob
                // then only has the 'C' view, which can't equal his own, so a higher letter has to
                // count as agreement.
                return m_otherView == ownView ||
                       m_otherView[0] > ownView[0]; // the other player has already seen it and gone on
            });
        } catch (const base::Exception& error) {
            // Neither process can see the other's screen, so both views are added to the error to
            // show where they differ.
            throw base::Exception(error.Message() + "\nthis player sees:\n" + ownView + "\nthe other one sees:\n" +
                                  m_otherView);
        }
    }

    /// Waits until the other player has reached the same step.
    void WaitForOtherPlayer() {
        // Without texts, a view is just the letter of the step, so arriving there is enough.
        WaitForSameView([] { return std::string(); });
    }

    // ---- What the player presses

    void EnterText(const std::string& text) {
        WaitUntilStable();
        GetFrontPanel()->GetObject().GetInChildren<engine::InputField>()->SetText(text);
        ConfirmBoard();
    }
    void WaitAndPress(const std::string& path) {
        WaitFor(path);
        Press(path);
        WaitUntilStable();
    }
    void OpenClans() {
        BX::Core::CallIfRegistered(&IVillageHeader::ShowBuilding, VillageBuildingType::ClanHall, nullptr);
        WaitAndPress("window/clan");
    }
    void OpenChat() {
        SubpanelsContainer::Current()->Open<ICommunicationsPanel>(
            PanelType::CommunicationsPanel, [](auto& screen) { screen.OpenChatSubpanel(ChatChannelType::Clan); });
        // The list of messages may appear some frames after the panel opens. Until then,
        // GetChatTexts would return an empty text that looks like an empty chat.
        RunUntil([] { return bool(GetFrontPanel()->GetObject().GetInChildren<ChatMessagesList>()); });
        WaitUntilStable();
    }
    /// Chooses an option from the other member's menu.
    void ChooseForOtherMember(std::string_view option) {
        const engine::SceneObject* row = nullptr;
        // The row of the player is recognised by its active "own" marker. With two members, the
        // one that remains is the other player.
        for (const auto& member : GetFrontPanel()->GetObject().GetAllInChildren<ClanMemberScrollItem>())
            if (!member->GetObject().Find("own")->IsActive()) row = &member->GetObject();
        // A failed assertion only leaves this function. The script goes on, but the process still
        // ends with an error, which the parent notices.
        ASSERT_TRUE(row) << "the player is the only member";
        Press(*row);
        Press(*row->Find("more"));
        const auto& menu = *row->Get<ContextMenuOpener>();
        RunUntil([&] { return menu.IsMenuOpened(); });
        WaitUntilStable();
        // The option only has to match the beginning of an entry, so callers can leave out words
        // that follow it.
        for (const auto& text : menu.CurrentContextMenu()->GetObject().GetAllInChildren<ZRText>())
            if (text->Text().starts_with(option)) {
                Press(text->GetObject());
                // Returns at once, because the press can close the menu whose texts are being
                // searched.
                return WaitUntilStable();
            }
        FAIL() << "The menu doesn't offer " << option;
    }
    void SendChatMessage(const std::string& text) {
        const auto field = GetFrontPanel()->GetObject().GetInChildren<engine::InputField>();
        field->SetText(text);
        Press(*field->GetObject().Parent()->Find("send"));
    }

    bool IsAnn = false;
    const DisabledTutorial NoTutorial;

private:
    std::chrono::steady_clock::time_point m_lastFrame = std::chrono::steady_clock::now();
    int m_socket = -1;
    int m_step = 0;
    // A space sorts before every letter, so the other player counts as being behind until the
    // first message arrives, and there is a first character to compare.
    std::string m_otherView = " ";
};

/// The actions of both players, from founding to leaving the clan. In between, they open the same screens and must see
/// the same. ClanLifeTest starts this in a separate process for each player.
TEST_F(ClanPlayer, DISABLED_LivesWithAClan) {
    OpenClans();
    WaitFor("window/create");
    if (IsAnn) {
        WaitAndPress("window/create/rows/name/change");
        EnterText("Wolves");
        WaitAndPress("window/create/rows/policy/change");
        // Moves the policy on by one choice. Bob's part depends on it: he presses the button for a
        // request, which an open clan wouldn't need.
        Press("window/content/texts/choice/right");
        ConfirmBoard();
        WaitAndPress("window/create/found");
        WaitFor("window/members");
    }
    // Bob can't find the clan before it has been founded, so he waits here for Ann.
    WaitForOtherPlayer();

    if (!IsAnn) { // Bob asks to join
        WaitAndPress("window/tabs/search");
        GetFrontPanel()->GetObject().Find("window/search/line/name")->Get<engine::InputField>()->SetText("wolves");
        WaitAndPress("window/search/line/search");
        RunUntil([] { return bool(GetFrontPanel()->GetObject().GetInChildren<ClanScrollItem>()); });
        WaitUntilStable();
        const engine::SceneObject& row = GetFrontPanel()->GetObject().GetInChildren<ClanScrollItem>()->GetObject();
        Press(row);
        Press(*row.Find("more"));
        WaitAndPress("window/interaction/request");
        ConfirmBoard();
    }
    // Ann opens the chat only after Bob has sent his request.
    WaitForOtherPlayer();
    if (IsAnn) {
        OpenChat();
        RunUntil([] { return bool(GetFrontPanel()->GetObject().GetInChildren<JoinClanRequestBehaviour>()); });
        const engine::SceneObject& answer =
            GetFrontPanel()->GetObject().GetInChildren<JoinClanRequestBehaviour>()->GetObject();
        // The button can be pressed once it shows the number of members, such as "1/50".
        RunUntil([&] {
            return answer.Find("accept")->IsActive() &&
                   answer.Find("accept/text")->Get<ZRText>()->Text().find("1/") != std::string::npos;
        });
        Press(*answer.Find("accept"));
        RunUntil([&] { return answer.Find("accepted")->IsActive(); });
    } else {
        // Bob gets no signal from Ann here. The button for leaving shows that his own client has
        // learned of his admission.
        WaitFor("window/own_interaction/leave");
        OpenChat();
    }

    WaitForSameView(&ClanPlayer::GetChatTexts);
    SendChatMessage(IsAnn ? "Welcome!" : "To the ships!");
    // The messages are sent at the same time and can arrive one after the other, so both have to
    // be there before their order is compared.
    RunUntil([] {
        return GetChatTexts().find("Welcome!") != std::string::npos &&
               GetChatTexts().find("ships!") != std::string::npos;
    });
    WaitForSameView(&ClanPlayer::GetChatTexts);
    OpenClans();
    WaitForSameView(&ClanPlayer::GetClanTexts);
    if (IsAnn) ChooseForOtherMember("Promote");
    // Only Ann promotes, but both wait for the result. Otherwise both could still show the old
    // rank, agree on it and go on too early.
    RunUntil([] { return GetClanTexts().find("Recruiter") != std::string::npos; });
    WaitForSameView(&ClanPlayer::GetClanTexts);

    WaitAndPress("window/tabs/treasury"); // a season has ended in the meantime
    RunUntil([] { return GetClanTexts().find("100") != std::string::npos; });
    WaitForSameView(&ClanPlayer::GetClanTexts);
    if (IsAnn) {
        WaitAndPress("window/treasury/gold/distribute");
        ConfirmBoard();
    }
    RunUntil([] { return GetClanTexts().find("gold: 50") != std::string::npos; });
    WaitForSameView(&ClanPlayer::GetClanTexts);

    WaitAndPress("window/tabs/clan");
    // Ann acts only when Bob is on this tab too, so the change has to reach a screen that is
    // already open.
    WaitForOtherPlayer();
    if (IsAnn) {
        ChooseForOtherMember("Demote");
        RunUntil([] { return GetClanTexts().find("Recruiter") == std::string::npos; });
    }
    // Bob needs no wait of his own. Ann sends her view for this step only after the demotion is
    // visible to her, so his old view can't match it.
    WaitForSameView(&ClanPlayer::GetClanTexts);
    if (IsAnn) ChooseForOtherMember("Remove from the clan");
    // Ann sees that she is the only member, and Bob that he can found a clan.
    IsAnn ? RunUntil([] { return GetClanTexts().find("1/") != std::string::npos; }) : WaitFor("window/create");
    EXPECT_EQ(PlayerClans().InClan(), IsAnn);
}

// ---- The servers

struct ClanLifeTest : testing::Test, ITimeController {
    ClanLifeTest() {
        auto& balance = ZR_Core::Managers::BalanceManager::Instance();
        // The balance is shared by the whole process, so another test may already have loaded it.
        if (balance.Characters.empty()) balance.Load(ZR_Core::GameSettingsLoader(), "content/balance");
        Servers.emplace(GameServers::Servers::Options{
            .Content = "content", .Thread = m_context, .Accounts = {.HashIterations = 1}});
    }
    ~ClanLifeTest() override {
        // Stopping the servers needs work on this context, so the context is run until the task is
        // done instead of being blocked.
        m_context->RunTask([this] { return Servers->StopAsync(); });
        // The servers are declared before the context they use and would outlive it if they
        // weren't destroyed here.
        Servers.reset();
    }
    base::DateTime UtcNow() const override { return base::Clock::Device().UtcNow(); }

    pid_t StartPlayer(int socket, bool isAnn) const {
        std::ostringstream player;
        // The socket is passed as a plain number, so the new process must inherit the open
        // descriptor under the same number.
        player << PlayerVariable << '=' << Servers->Url() << ' ' << socket << ' ' << isAnn;
        return StartTestProcess("ClanPlayer.DISABLED_LivesWithAClan", {player.str()});
    }

    /// Gives gold to new players. Once both are members of the clan, ends the season, for which the clan gets gold.
    void GiveGold() {
        for (const int32_t player : {20'001, 20'002}) { // the IDs of the first accounts
            // The order of the checks matters: a player who isn't online yet must not be entered
            // as paid, or the gold would never come. Repeated calls are harmless, because insert
            // reports a recipient who is already there.
            if (!Servers->Realm->OnlinePlayers->GetAccounts().contains(player) ||
                !m_paidRecipients.insert(player).second)
                continue;
            const auto gift = base::Make<ZR_Core::VillageActionSendResourceData>();
            gift->ResourceType = ResourceType::Premium;
            gift->Amount = 1000;
            Servers->Realm->Villages->ApplyAction({player, gift});
        }
        // Either player would do, since both end up in the same clan. If this one is Bob, nothing
        // is found until he is admitted.
        const auto clan = Servers->Clans->FindByMember(20'001);
        // Clans share the set with players, which requires that a clan's ID is never 20001 or
        // 20002.
        if (!clan || clan->Members.Count() < 2 || !m_paidRecipients.insert(clan->Info.Id).second) return;
        Servers->Clans->BeginSeason(GameServers::HostSeason::CurrentNumber() + 1); // as if the season had ended
    }

    std::optional<GameServers::Servers> Servers;

protected:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();

private:
    const base::SyncContextScope m_scope{m_context};
    std::set<int32_t> m_paidRecipients; // accounts and clans that have got gold
    const BX::Core::Registered<ITimeController> m_registered{*this};
};

/// Only runs with LIFE=1 in the environment, since it takes a minute. TwoClientsTest is the short version.
TEST_F(ClanLifeTest, TwoPlayersSeeTheSame) {
    if (!EnvironmentNumber("LIFE", 0)) GTEST_SKIP();
    int sockets[2];
    // This type of socket keeps messages apart, so one recv returns exactly one view.
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET, 0, sockets), 0);
    std::set<pid_t> players{StartPlayer(sockets[0], /*isAnn*/ true), StartPlayer(sockets[1], /*isAnn*/ false)};
    // Closed only after both players have been started, because they need to inherit them. The
    // parent itself uses neither end.
    for (const int socket : sockets) close(socket);
    for (int steps = 0; !players.empty(); ++steps) {
        // The servers' work is done here, so nothing in this loop may block. That is why waitpid
        // is called with WNOHANG and the pause is just 1 ms.
        m_context->Tick();
        std::this_thread::sleep_for(1ms);
        if (steps % 100 == 0) GiveGold();
        int status = 0;
        // Loops over a copy, since erasing from the set itself would invalidate the iterator.
        for (const pid_t player : std::set(players))
            if (waitpid(player, &status, WNOHANG) == player) {
                // The status is 0 only after a normal exit with code 0, so failed expectations and
                // crashes of a player both show up here.
                EXPECT_EQ(status, 0);
                players.erase(player);
            }
    }
}

}
