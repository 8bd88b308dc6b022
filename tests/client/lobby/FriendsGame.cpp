/*
 * Plays one player's game client under the control of another process and turns what the client
 * knows about its battle group into a line of text. The test at the end reads commands from a
 * socket, finds each by name in a table of member functions, runs it and sends one line back,
 * which tells the other side that the command has finished. Only Look fills Seen, so the other
 * commands are answered with an empty line. The commands share m_invitations: an event handler set
 * up by Come fills it, Look reads it, and Join and Decline empty it.
 */
#include "client/lobby/FriendsGame.h"

#include "client/connection/ServersTest.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/deeds/GroupDeeds.h"
#include "client/workflow/ClientWorkflow.h"
#include "game/data/kinds/Arenas.h"

#include <sstream>

#include <sys/socket.h>

// Without a group (an ID of 0 or less) the whole first part is left out, even Does, so a player
// who knows nothing gives an empty string. For group 7 led by player 1, where 1 is ready and 2 is
// not, the text begins "searches in 7 of 1 with 1+ 2-".
std::string FriendsGame::Knowledge::Text() const {
    std::ostringstream text;
    if (Group.BattleGroupID > 0) {
        text << Does << " in " << Group.BattleGroupID << " of " << Group.AdminPlayerID << " with";
        // The set sorts the members as text, so the order in which Group.Players lists them cannot
        // change the result. "10-" comes before "9-", which is fine for comparing.
        std::set<std::string> members;
        for (const auto& [id, player] : Group.Players)
            members.insert(base::ToText(id) + (player.ReadyForBattle ? "+" : "-"));
        for (const std::string& member : members) text << ' ' << member;
        text << (Group.ReadyForBattle ? " ready for " : " for ") << base::EnumText(Group.BattleMode);
        for (const ArenaType arena : Group.ArenaTypes) text << ' ' << base::EnumText(arena);
    }
    for (const int32_t player : Invited) text << " has invited " << player;
    for (const int32_t group : Groups) text << " is invited to " << group;
    return text.str();
}

namespace {

/// Uses the game's own code to get from the village to the lobby, without showing a village.
struct WayToLobby {
    // FriendsGameTest names this base first, so the workflow is created before ServersTest and
    // destroyed after it.
    const base::Ref<ZR_Client::ClientWorkflow> Workflow = base::Make<ZR_Client::ClientWorkflow>();
};

struct FriendsGameTest : WayToLobby, ServersTest {
    // The body runs before the bases are destroyed, so the workflow still exists during the
    // restart.
    ~FriendsGameTest() override { Restart(); }
    void StartBattleLobby() override { Workflow->StartBattleLobby(); }
    void StartFindBattle(const BXList<ArenaType>& arenas, BattleMode mode) override {
        Workflow->StartFindBattle(arenas, mode);
    }
    static VillageSessionClient& Me() { return *VillageSessionClient::Current(); }
    static BattleSearch& Search() { return Servers().BattleSearch(); }

    // Keeps the game running until the task completes. The task's outcome is not looked at.
    void Finish(const Duskel::Async::Task<>& task) {
        RunUntil([&] { return task.IsCompleted(); });
    }

    // ---- The player's actions

    void Come(int32_t) {
        // A second Come starts over: the running game is restarted and its invitations are
        // forgotten.
        if (HasVillage()) Restart();
        m_invitations.clear();
        VillagesEntered = 0;
        EnterVillage();
        // The handler belongs to the session that EnterVillage has just made, so each Come must
        // add it again. The group is the key: a later invitation to the same group replaces the
        // inviter.
        Me().EventInviteInBattleGroup +=
            [this](int32_t inviter, int32_t group, const std::string&) { m_invitations[group] = inviter; };
    }
    /// Closes the game.
    void Go(int32_t) {
        if (HasVillage()) Restart();
    }
    void Invite(int32_t whom) {
        if (!Me().CanInviteToBattleGroupPotentially(whom)) return;
        // The group must exist before someone can be invited to it. A repeated invitation to the
        // same player is skipped by the next check.
        if (Me().IsBattleGroupEmpty()) Deeds::CreateNewBattleGroup();
        if (!Me().HasOutcomingInviteToBattleGroup(whom)) Deeds::InviteToBattleGroup(whom, "");
    }
    void Recall(int32_t whom) {
        if (Me().HasOutcomingInviteToBattleGroup(whom)) Deeds::CancelInviteInBattleGroup(whom);
    }
    /// Answers all invitations.
    template <class F> void Answer(F answer) {
        // The map is emptied before the first answer, so an invitation that arrives meanwhile is
        // kept for the next command and does not disturb this loop. Invitations that the session
        // no longer has are skipped.
        for (const auto& [group, inviter] : std::exchange(m_invitations, {}))
            if (Me().IsHaveInviteInBattleGroup(inviter, group)) answer(inviter, group);
    }
    void Join(int32_t) { Answer(Deeds::AcceptInviteInBattleGroup); }
    void Decline(int32_t) { Answer(Deeds::RejectInviteInBattleGroup); }
    void Leave(int32_t) {
        if (Village().IsInBattleGroup()) Deeds::LeaveBattleGroup();
    }
    void Expel(int32_t whom) {
        if (Deeds::IsGroupAdmin()) Finish(Deeds::ExpelBattleGroupMember(whom, {}));
    }
    void LetLead(int32_t whom) {
        if (!Deeds::IsGroupAdmin()) return;
        // The leader leaves the queue before handing over the group. Only the handover is waited
        // for.
        Deeds::LeaveFromBattleGroupQueue(Me().AccountID, Me().BattleGroup.BattleGroupID);
        Finish(Deeds::SetBattleGroupAdmin(whom, {}));
    }
    /// As the leader of the group, chooses another battle.
    void Choose(int32_t) {
        if (!Deeds::IsGroupAdmin()) return;
        auto& choice = Profile::Instance().SelectedStorage;
        // Nemeton becomes Trollheim, and any other choice becomes Nemeton, so repeated commands
        // alternate between the two.
        const bool wasNemeton = choice.SelectedArenaTypes().Contains(ArenaType::Nemeton);
        choice.SetSelectedArenaTypes(BXList{wasNemeton ? ArenaType::Trollheim : ArenaType::Nemeton});
        Deeds::SendCmdChangeArenaTypeBattleGroup(choice);
    }
    /// The same button starts and stops the search.
    void Play(int32_t) {
        Search().IsAnyControllerInProcess() ? Search().LeaveAnyBattleQueue() : Workflow->StartBattleLobby();
    }
    void PlayTwice(int32_t) {
        // No frame is run here between the two presses, so the second may meet a start or stop
        // that is still under way.
        Play(0);
        Play(0);
    }
    template <bool IsReady> void Say(int32_t) {
        // The order of the checks matters: Current() is only used during a search. Before there
        // are teams, the command does nothing.
        if (Search().IsSearchingForBattle() && !Search().Current()->BattleQueueTeams().empty())
            Search().ReadyForBattle(IsReady);
    }
    void Pass(int32_t seconds) { ServersTest::Pass(std::chrono::seconds(seconds)); }

    /// Waits until everything that the host has sent so far has arrived.
    void Look(int32_t) {
        if (!HasVillage()) return;
        // The request makes a round trip to the host. The frames after it leave time for messages
        // that its answer has overtaken.
        Get(Servers().SendToHostRequestAsync(BX::Network::CmdDesc::Get<ZR_MultiplayerCore::PingRequest>()));
        for (int i = 0; i < 3; ++i) Frame();
        const auto& invited = Me().OutcomingActiveInvitesToBattle;
        FriendsGame::Knowledge known{Me().BattleGroup, {invited.begin(), invited.end()}, {}, "rests"};
        for (const auto& [group, inviter] : m_invitations)
            if (Me().IsHaveInviteInBattleGroup(inviter, group)) known.Groups.insert(group);
        // A running controller that is not yet searching for a battle counts as "waits".
        if (Search().IsAnyControllerInProcess()) known.Does = Search().IsSearchingForBattle() ? "searches" : "waits";
        Seen = known.Text();
    }

    struct Deed {
        std::string Name;
        void (FriendsGameTest::*Do)(int32_t);
    };
    static const std::vector<Deed>& All();
    std::string Seen;

private:
    std::map<int32_t, int32_t> m_invitations; // the inviting player of each group
};

const std::vector<FriendsGameTest::Deed>& FriendsGameTest::All() {
    using T = FriendsGameTest;
    // The order matters: Deeds() drops the first three entries, which is why "Come" is listed
    // again further down. A repeated name appears equally often in Deeds(): "Play" makes up 6 of
    // its 28 names.
    static const std::vector<Deed> s_deeds = {
        {"Come", &T::Come},
        {"Look", &T::Look},
        {"Pass", &T::Pass},
        {"Invite", &T::Invite},
        {"Invite", &T::Invite},
        {"Recall", &T::Recall},
        {"Join", &T::Join},
        {"Join", &T::Join},
        {"Join", &T::Join},
        {"Decline", &T::Decline},
        {"Leave", &T::Leave},
        {"Expel", &T::Expel},
        {"LetLead", &T::LetLead},
        {"Play", &T::Play},
        {"Play", &T::Play},
        {"Play", &T::Play},
        {"Play", &T::Play},
        {"PlayTwice", &T::PlayTwice},
        {"SayYes", &T::Say<true>},
        {"SayYes", &T::Say<true>},
        {"SayNo", &T::Say<false>},
        {"Come", &T::Come},
        {"Join", &T::Join},
        {"Join", &T::Join},
        {"Invite", &T::Invite},
        {"Invite", &T::Invite},
        {"Play", &T::Play},
        {"Play", &T::Play},
        {"Choose", &T::Choose},
        {"Choose", &T::Choose},
        {"Go", &T::Go},
    };
    return s_deeds;
}

/// Started by another test.
TEST_F(FriendsGameTest, DISABLED_Plays) {
    std::istringstream way(std::getenv(FriendsGame::Way));
    int line = -1;
    auto& account = Profile::Instance().AuthenticationSettings;
    // The values are separated by spaces, so none of them may contain one.
    way >> line >> account.ServerSettings->ApiGatewayUrl >> account.PlayerID >> account.PlayerToken;
    std::string heard;
    // Reads byte by byte until the other side closes the socket. The loop's last expression also
    // runs after a complete line, so the next command starts with the old line break, which the
    // stream skips as white space.
    for (char letter = 0; recv(line, &letter, 1, 0) == 1; heard += letter) {
        if (letter != '\n') continue;
        std::istringstream words(std::exchange(heard, {}));
        std::string deed;
        int32_t whom = 0;
        words >> deed >> whom;
        const auto known = std::ranges::find(All(), deed, &Deed::Name);
        // Without a village the other commands are not run, but they still get their empty answer.
        // Otherwise the sender would wait for it in vain.
        const bool isPossible = HasVillage() || std::set<std::string>{"Come", "Look", "Pass"}.contains(deed);
        if (isPossible) (this->*known->Do)(whom);
        const std::string answer = std::exchange(Seen, {}) + "\n";
        // If the other side has gone, MSG_NOSIGNAL prevents a SIGPIPE from ending the process, and
        // the next recv ends the loop.
        send(line, answer.data(), answer.size(), MSG_NOSIGNAL);
    }
}

}

std::vector<std::string> FriendsGame::Deeds() {
    std::vector<std::string> names;
    for (const auto& deed : FriendsGameTest::All() | std::views::drop(3)) names.push_back(deed.Name);
    return names;
}
