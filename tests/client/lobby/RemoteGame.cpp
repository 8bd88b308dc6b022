/*
 * Lets ThreeGamesTest steer one friend's client and compare its view of the battle group with that
 * of the servers. DISABLED_Plays reads commands from a socket and runs them one at a time through
 * the table in AllCommands(), and each line received is answered by exactly one line. ReportState
 * stores the client's view in LastState, which becomes the answer; after other commands the line
 * is empty. Invitations reach m_invitations through an event of the village session and stay there
 * until they are accepted or declined, or until the next login.
 */
#include "client/lobby/RemoteGame.h"

#include "client/connection/ServersTest.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/GroupActions.h"
#include "client/workflow/ClientWorkflow.h"
#include "game/data/kinds/Arenas.h"

#include <sstream>

#include <sys/socket.h>

// ThreeGamesTest builds the same text from the servers' data and compares the two as strings, so
// any change here affects both sides alike. Members are marked "+" if ready and "-" if not: "waits
// in 7 of 1 with 1+ 2-" is a group in which player 2 is still missing. Without a group, only
// invitations are listed.
std::string RemoteGame::GroupView::Text() const {
    std::ostringstream text;
    if (Group.BattleGroupID > 0) {
        text << Activity << " in " << Group.BattleGroupID << " of " << Group.AdminPlayerID << " with";
        // Sorted by text, so that the game and the servers give the same line even if their player
        // maps have different orders.
        std::set<std::string> members;
        for (const auto& [id, player] : Group.Players)
            members.insert(base::ToText(id) + (player.ReadyForBattle ? "+" : "-"));
        for (const std::string& member : members) text << ' ' << member;
        text << (Group.ReadyForBattle ? " ready for " : " for ") << base::EnumText(Group.BattleMode);
        for (const ArenaType arena : Group.ArenaTypes) text << ' ' << base::EnumText(arena);
    }
    for (const int32_t player : InvitedPlayers) text << " has invited " << player;
    for (const int32_t group : InvitingGroups) text << " is invited to " << group;
    return text.str();
}

namespace {

/// The game's own workflow, which the test only uses to get from the village to the lobby. It registers itself when it
/// is created. So it must be created before ServersTest, which then registers itself instead.
struct LobbyWorkflow {
    const base::Ref<ZR_Client::ClientWorkflow> Workflow = base::Make<ZR_Client::ClientWorkflow>();
};

struct FriendsGameTest : LobbyWorkflow, ServersTest {
    // Restarts while the workflow and ServersTest are both still alive, since bases are destroyed
    // after this body.
    ~FriendsGameTest() override { Restart(); }
    void StartBattleLobby() override { Workflow->StartBattleLobby(); }
    void StartFindBattle(const BXList<ArenaType>& arenas, BattleMode mode) override {
        Workflow->StartFindBattle(arenas, mode);
    }
    static VillageSessionClient& GetSession() { return *VillageSessionClient::Current(); }
    static BattleSearch& Search() { return Servers().BattleSearch(); }

    // Returns when the task has completed, and does not report how it ended.
    void WaitForTask(const Duskel::Async::Task<>& task) {
        RunUntil([&] { return task.IsCompleted(); });
    }

    // ---- The player's actions

    void LogInToVillage(int32_t) {
        if (HasVillage()) Restart();
        // Invitations from the previous session must not be accepted in the new one. The handler
        // below collects new ones.
        m_invitations.clear();
        VillagesEntered = 0;
        EnterVillage();
        // Must follow EnterVillage, because GetSession() returns the current session and a new
        // login needs a new subscription. If two members invite the player to the same group, the
        // later inviter is remembered.
        GetSession().EventInviteInBattleGroup +=
            [this](int32_t inviter, int32_t group, const std::string&) { m_invitations[group] = inviter; };
    }
    void CloseGame(int32_t) {
        if (HasVillage()) Restart();
    }
    void InvitePlayer(int32_t target) {
        // The target is chosen at random and may even be the player, so impossible invitations are
        // ignored here.
        if (!GetSession().CanInviteToBattleGroupPotentially(target)) return;
        // Creates a group for a player who has none, since an invitation needs a group to lead to.
        if (GetSession().IsBattleGroupEmpty()) PlayerActions::CreateNewBattleGroup();
        if (!GetSession().HasOutcomingInviteToBattleGroup(target)) PlayerActions::InviteToBattleGroup(target, "");
    }
    void WithdrawInvitation(int32_t target) {
        if (GetSession().HasOutcomingInviteToBattleGroup(target)) PlayerActions::CancelInviteInBattleGroup(target);
    }
    /// Answers all invitations.
    template <class F> void AnswerInvitations(F answer) {
        // Takes all invitations out of the map first, so each is answered at most once and the
        // event handler can add new ones during the loop. Those that have been withdrawn meanwhile
        // fail the check and are dropped without an answer.
        for (const auto& [group, inviter] : std::exchange(m_invitations, {}))
            if (GetSession().IsHaveInviteInBattleGroup(inviter, group)) answer(inviter, group);
    }
    void AcceptInvitation(int32_t) { AnswerInvitations(PlayerActions::AcceptInviteInBattleGroup); }
    void DeclineInvitation(int32_t) { AnswerInvitations(PlayerActions::RejectInviteInBattleGroup); }
    void LeaveGroup(int32_t) {
        if (Village().IsInBattleGroup()) PlayerActions::LeaveBattleGroup();
    }
    void ExpelPlayer(int32_t target) {
        if (PlayerActions::IsGroupAdmin()) WaitForTask(PlayerActions::ExpelBattleGroupMember(target, {}));
    }
    void MakeLeader(int32_t target) {
        if (!PlayerActions::IsGroupAdmin()) return;
        // Leaves the queue first, then gives up the leadership. The wait covers only the second
        // step.
        PlayerActions::LeaveFromBattleGroupQueue(GetSession().AccountID, GetSession().BattleGroup.BattleGroupID);
        WaitForTask(PlayerActions::SetBattleGroupAdmin(target, {}));
    }
    /// As the leader of the group, chooses another battle.
    void ChooseBattle(int32_t) {
        if (!PlayerActions::IsGroupAdmin()) return;
        auto& choice = Profile::Instance().SelectedStorage;
        // Switches between two arenas, so that each command really changes the choice: Nemeton
        // gives Trollheim, and everything else gives Nemeton.
        const bool wasNemeton = choice.SelectedArenaTypes().Contains(ArenaType::Nemeton);
        choice.SetSelectedArenaTypes(BXList{wasNemeton ? ArenaType::Trollheim : ArenaType::Nemeton});
        PlayerActions::SendCmdChangeArenaTypeBattleGroup(choice);
    }
    /// Starts the search, or stops it if it is running, as the button does.
    void ToggleSearch(int32_t) {
        Search().IsAnyControllerInProcess() ? Search().LeaveAnyBattleQueue() : Workflow->StartBattleLobby();
    }
    void ToggleSearchTwice(int32_t) {
        // Presses the button again without a tick in between, to try a stop right after a start,
        // or the reverse, before the host's answer has been handled here.
        ToggleSearch(0);
        ToggleSearch(0);
    }
    /// Once there are teams for a battle, accepts or declines it.
    template <bool IsReady> void SetReady(int32_t) {
        // Current() is used only once a search is known to be running. Without teams there is
        // nothing to accept, and the command has no effect.
        if (Search().IsSearchingForBattle() && !Search().Current()->BattleQueueTeams().empty())
            Search().ReadyForBattle(IsReady);
    }
    void AdvanceTime(int32_t seconds) { ServersTest::AdvanceTime(std::chrono::seconds(seconds)); }

    /// Answers with what the game knows about the group, after everything that the host has sent so far has arrived.
    void ReportState(int32_t) {
        if (!HasVillage()) return;
        WaitForResult(Servers().SendToHostRequestAsync(BX::Network::CmdDesc::Get<ZR_MultiplayerCore::PingRequest>()));
        for (int i = 0; i < 3; ++i) TickServers(); // the answer may overtake earlier messages
        const auto& invited = GetSession().OutcomingActiveInvitesToBattle;
        RemoteGame::GroupView view{GetSession().BattleGroup, {invited.begin(), invited.end()}, {}, "rests"};
        // The map may still hold invitations that were withdrawn, so only those that the session
        // confirms are reported.
        for (const auto& [group, inviter] : m_invitations)
            if (GetSession().IsHaveInviteInBattleGroup(inviter, group)) view.InvitingGroups.insert(group);
        // "waits" means that a controller is active but the search itself has not begun.
        // ServerView in ThreeGamesTest must make the same distinction.
        if (Search().IsAnyControllerInProcess()) view.Activity = Search().IsSearchingForBattle() ? "searches" : "waits";
        LastState = view.Text();
    }

    struct Command {
        std::string Name;
        // All commands take a number, so that one table can hold them. Those that need no player
        // or time ignore it.
        void (FriendsGameTest::*Run)(int32_t);
    };
    static const std::vector<Command>& AllCommands();
    std::string LastState;

private:
    std::map<int32_t, int32_t> m_invitations; // the inviting player of each group
};

// CommandNames() skips the first three entries, so they must stay in front. Lookup by name finds
// the first entry, and repeated entries must therefore name the same function.
const std::vector<FriendsGameTest::Command>& FriendsGameTest::AllCommands() {
    using T = FriendsGameTest;
    // ThreeGamesTest sends the first three when it needs them, and chooses randomly among the others. Commands with
    // several entries are chosen more often.
    static const std::vector<Command> s_commands = {
        {"LogIn", &T::LogInToVillage},
        {"ReportState", &T::ReportState},
        {"AdvanceTime", &T::AdvanceTime},
        {"Invite", &T::InvitePlayer},
        {"Invite", &T::InvitePlayer},
        {"Withdraw", &T::WithdrawInvitation},
        {"Accept", &T::AcceptInvitation},
        {"Accept", &T::AcceptInvitation},
        {"Accept", &T::AcceptInvitation},
        {"Decline", &T::DeclineInvitation},
        {"Leave", &T::LeaveGroup},
        {"Expel", &T::ExpelPlayer},
        {"MakeLeader", &T::MakeLeader},
        {"ToggleSearch", &T::ToggleSearch},
        {"ToggleSearch", &T::ToggleSearch},
        {"ToggleSearch", &T::ToggleSearch},
        {"ToggleSearch", &T::ToggleSearch},
        {"ToggleSearchTwice", &T::ToggleSearchTwice},
        {"AcceptBattle", &T::SetReady<true>},
        {"AcceptBattle", &T::SetReady<true>},
        {"DeclineBattle", &T::SetReady<false>},
        {"LogIn", &T::LogInToVillage},
        {"Accept", &T::AcceptInvitation},
        {"Accept", &T::AcceptInvitation},
        {"Invite", &T::InvitePlayer},
        {"Invite", &T::InvitePlayer},
        {"ToggleSearch", &T::ToggleSearch},
        {"ToggleSearch", &T::ToggleSearch},
        {"ChooseBattle", &T::ChooseBattle},
        {"ChooseBattle", &T::ChooseBattle},
        {"CloseGame", &T::CloseGame},
    };
    return s_commands;
}

/// ThreeGamesTest starts this in a separate process, and controls it.
TEST_F(FriendsGameTest, DISABLED_Plays) {
    std::istringstream settings(std::getenv(RemoteGame::EnvironmentVariable));
    int testSocket = -1;
    auto& account = Profile::Instance().AuthenticationSettings;
    // Reads the values in the order in which FriendProcess writes them. The socket is a descriptor
    // number that this process has inherited.
    settings >> testSocket >> account.ServerSettings->ApiGatewayUrl >> account.PlayerID >> account.PlayerToken;
    std::string received;
    // Ends when ThreeGamesTest closes its end of the socket, which is how the game is told to
    // quit. After each command the line break itself is still added to the text, and is skipped as
    // white space when the next line is read.
    for (char letter = 0; recv(testSocket, &letter, 1, 0) == 1; received += letter) {
        if (letter != '\n') continue;
        std::istringstream words(std::exchange(received, {}));
        std::string command;
        int32_t target = 0;
        words >> command >> target;
        const auto found = std::ranges::find(AllCommands(), command, &Command::Name);
        // A closed game can only log in, report or let time pass. Other commands are skipped but
        // still answered, because ThreeGamesTest waits for a line after each one.
        const bool isPossible =
            HasVillage() || std::set<std::string>{"LogIn", "ReportState", "AdvanceTime"}.contains(command);
        if (isPossible) (this->*found->Run)(target);
        // Taking the state out of LastState keeps an old report from being sent as the answer to a
        // later command.
        const std::string answer = std::exchange(LastState, {}) + "\n";
        send(testSocket, answer.data(), answer.size(), MSG_NOSIGNAL);
    }
}

}

// Keeps the repetitions, as they set the odds: of the 28 names, 6 are "ToggleSearch" and 1 is
// "CloseGame".
std::vector<std::string> RemoteGame::CommandNames() {
    std::vector<std::string> names;
    for (const auto& command : FriendsGameTest::AllCommands() | std::views::drop(3)) names.push_back(command.Name);
    return names;
}
