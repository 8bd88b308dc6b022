/*
 * Drives three game processes and the servers through random steps and compares their views of the
 * battle groups as text. FriendProcess carries commands and answers over a socket pair, and the
 * fixture ticks the servers' context while it waits, because the games need the servers to finish
 * their commands. After each step, every game reports its state, and ServerView builds the line
 * that it should have sent. Differences may last for a short time while messages are on their way,
 * so only those that remain count as failures.
 */
#include "AnotherProcess.h"
#include "EnvironmentNumber.h"
#include "TempFolder.h"
#include "WaitUntil.h"
#include "async/ThreadSyncContext.h"
#include "base/Thread.h"
#include "client/lobby/RemoteGame.h"
#include "servers/program/Servers.h"
#include "village/TestVillage.h"

#include <random>

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/wait.h>

// The test chooses at random what the games of three friends do. After each step, the games and the servers must
// agree on the group. Each friend runs the game's own client in a separate process. The servers run in the test's own
// process.

namespace {

using namespace std::chrono_literals;

/// The connection to a friend's game.
class FriendProcess {
public:
    FriendProcess(const GameServers::Servers& servers, const std::string& name) {
        const auto account = servers.Accounts->Register({.Name = name, .Password = "longship"}).Info;
        ID = account.ID;
        int sockets[2];
        if (socketpair(AF_UNIX, SOCK_STREAM, 0, sockets) != 0)
            throw std::runtime_error("There is no connection to the game.");
        // Games started later must not inherit this end. A copy in another process would keep the
        // connection open after the destructor has closed it, and this game would not notice the
        // end.
        fcntl(sockets[0], F_SETFD, FD_CLOEXEC);
        m_socket = sockets[0];
        m_process = StartTestProcess("FriendsGameTest.DISABLED_Plays", // in RemoteGame.cpp
                                     {base::Format("{0}={1} {2} {3} {4}", RemoteGame::EnvironmentVariable, sockets[1],
                                                   servers.Url(), ID, account.Token)});
        // The game has its own copy by now. If this one stayed open, recv could not report the end
        // of the game.
        close(sockets[1]);
    }
    ~FriendProcess() {
        // The order matters: closing the socket ends the game's loop, and only then can waiting
        // for the process succeed.
        close(m_socket);
        waitpid(m_process, nullptr, 0);
    }
    FriendProcess(const FriendProcess&) = delete;

    void SendCommand(const std::string& command) {
        m_answer.clear();
        send(m_socket, (command + "\n").data(), command.size() + 1, MSG_NOSIGNAL);
    }
    // Never blocks, so that the caller can tick the servers between calls. An answer may arrive in
    // several parts, which are collected until the line break. If nothing has arrived yet, recv
    // returns -1 and the answer stays as it is.
    bool HasAnswered() {
        char part[1000];
        const ssize_t count = recv(m_socket, part, sizeof part, MSG_DONTWAIT);
        if (count == 0) throw std::runtime_error("The game has ended.");
        if (count > 0) m_answer.append(part, size_t(count));
        return m_answer.ends_with('\n');
    }
    const std::string& Answer() const { return m_answer; }
    int32_t ID = 0;

private:
    int m_socket = -1;
    pid_t m_process = 0;
    std::string m_answer;
};

struct ThreeGamesTest : testing::Test {
    ThreeGamesTest() {
        for (const char* name : {"Ann", "Bob", "Cid"})
            Friends.push_back(std::make_unique<FriendProcess>(*Servers, name));
        RunForAll("LogIn");
    }
    ~ThreeGamesTest() override {
        // The games end while the servers still exist, then the servers stop on their context
        // before they are destroyed.
        Friends.clear();
        m_context->RunTask([this] { return Servers->StopAsync(); });
        Servers.reset();
    }

    /// Sends a command to some of the friends, and waits until they have finished it.
    void RunCommand(const std::vector<FriendProcess*>& players, const std::string& command) {
        // All commands are sent before the first wait, so the games work on them at the same time.
        for (FriendProcess* player : players) player->SendCommand(command);
        for (FriendProcess* player : players)
            WaitUntil([&] { return player->HasAnswered(); }, [&] { m_context->Tick(); });
    }
    void RunForAll(const std::string& command) {
        RunCommand({Friends[0].get(), Friends[1].get(), Friends[2].get()}, command);
    }
    void AdvanceTime(int seconds) {
        // Goes in steps of one second, so the servers' clock and the games stay close together. A
        // jump of 20 s would let one side run ahead of the other.
        for (; seconds > 0; --seconds) {
            Environment->Clock.Advance(1s);
            m_context->Tick();
            RunForAll("AdvanceTime 1");
        }
    }

    /// Returns what the player's game should know, according to the servers.
    std::string ServerView(int32_t account) const {
        // Matches the empty line that a game without a village sends.
        if (!Servers->Realm->OnlinePlayers->IsInVillage(account)) return "";
        RemoteGame::GroupView expected;
        expected.Activity = "rests";
        if (const auto group = Servers->Realm->Groups->FindByMember(account)) {
            expected.Group = group->Desc;
            for (const int32_t player : group->InvitedBy(account)) expected.InvitedPlayers.insert(player);
            // A member who is not ready "rests", whatever the others do. A ready one "waits" until
            // the whole group is ready, then "searches".
            if (group->Desc.Players[account].ReadyForBattle)
                expected.Activity = group->Desc.ReadyForBattle ? "searches" : "waits";
        }
        // Only friends can have invited the player, so looking at their groups is enough. Two
        // friends in the same group add its ID once, as it is a set.
        for (const auto& inviter : Friends)
            if (const auto group = Servers->Realm->Groups->FindByMember(inviter->ID);
                group && group->Inviters.ContainsKey(account))
                expected.InvitingGroups.insert(group->Desc.BattleGroupID);
        return expected.Text();
    }
    /// Describes where a game differs from the servers. Empty if all agree.
    std::string FindDifference() {
        std::string difference;
        RunForAll("ReportState");
        for (const auto& player : Friends)
            if (const std::string expected = ServerView(player->ID); player->Answer() != expected + "\n")
                difference += base::Format("\nGame of {0}: {1}   Servers: {2}", player->ID, player->Answer(), expected);
        return difference;
    }
    /// Waits for messages that are still on their way. Returns the difference that remains after a few seconds.
    std::string WaitForNoDifference() {
        std::string difference = FindDifference();
        // The limit is in real time, not on the test's clock, which stands still here. Agreement
        // at the first look returns at once.
        for (const auto limit = std::chrono::steady_clock::now() + 3s;
             !difference.empty() && std::chrono::steady_clock::now() < limit; difference = FindDifference())
            base::Thread::Sleep(5ms);
        return difference;
    }

    // Members are created in this order and destroyed in reverse: the servers below use the folder
    // and the context, so both must be declared before them.
    const std::shared_ptr<TestEnvironment> Environment = std::make_shared<TestEnvironment>();
    const TempFolder Folder;

private:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_scope{m_context};

protected:
    /// Without a battle host program, every search fails.
    std::optional<GameServers::Servers> Servers{
        std::in_place, GameServers::Servers::Options{.Content = "content",
                                                     .Thread = m_context,
                                                     .Accounts = {.HashIterations = 1},
                                                     .Battles = GameServers::Battles::Settings{
                                                         .Folder = Folder / "battles", .Program = "missing"}}};
    std::vector<std::unique_ptr<FriendProcess>> Friends;
};

TEST_F(ThreeGamesTest, AllHaveTheSameStateOfTheirGroup) {
    // The same SEED gives the same sequence of choices, though the timing between the processes
    // can still differ.
    std::mt19937 random(EnvironmentNumber("SEED", 1));
    std::string history;
    for (int step = 0; step < EnvironmentNumber("STEPS", 40); ++step) {
        FriendProcess& player = *Friends[random() % 3];
        // May be the same friend as the player, so commands aimed at oneself are tried too.
        const FriendProcess& target = *Friends[random() % 3];
        const std::string command = base::Format(
            "{0} {1}", RemoteGame::CommandNames()[random() % RemoteGame::CommandNames().size()], target.ID);
        history += base::Format("\n{0} {1}", player.ID, command);
        RunCommand({&player}, command);
        // In about one step of eight time passes, either 2 s or 20 s with equal odds.
        if (random() % 8 == 0) {
            const int seconds = random() % 2 ? 2 : 20;
            history += base::Format("\n{0} s", seconds);
            AdvanceTime(seconds);
        }
        // Stops at the first lasting difference and prints all steps that led to it.
        ASSERT_EQ(WaitForNoDifference(), "") << history;
    }
}

}
