/*
 * Tests how servers treat their connections: what kind of peer they take a sender for, what
 * remains of a handler that failed, and how they keep one busy client from holding up others. A
 * test links client connections to a server through pairs of test transports, sends messages, and
 * runs the main thread until the expected state is reached. Because it waits for conditions, a
 * broken rule can also show up as a wait that doesn't end as planned. Peers are disposed before
 * the server is stopped.
 */
#include "servers/GameServer.h"

#include "base/Describe.h"
#include "base/ManualClock.h"
#include "core/utils/DefaultCrypter.h"
#include "net/connections/MainThread.h"
#include "net/connections/TestTransport.h"
#include "net/core/BuiltInMessages.h"
#include "protocol/login/Authorization.h"
#include "protocol/login/Handshakes.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/Registration.h"
#include "servers/accounts/MasterServer.h"

#include <gmock/gmock.h>

namespace GameServers {
namespace {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;

struct GameServerTest : testing::Test, BX::Network::test::MainThread {
    /// Sends these messages to a master server. Returns how many it has handled, and why it ended the connection, if it
    /// did.
    template <class... M> std::string SendToMaster() {
        std::atomic<int> handled = 0;
        const auto server = base::Make<GameServer>(NetworkNodeType::MasterServer);
        (server->Connection->AddHandler<M>([&](M&) { ++handled; }), ...);
        const BX::Network::test::TransportPair line;
        const auto peer = base::Make<ClientNetworkConnection>(line.Client);
        RunUntil(peer->ConnectAsync());
        server->Accept(line.Ends.second);
        (peer->Send(CmdDesc::Get<M>()), ...);
        // After a refusal the remaining messages aren't handled, so the end of the connection has
        // to stop the wait as well.
        RunUntil([&] { return handled == int(sizeof...(M)) || peer->TransportState()->IsClosedOrAborted(); });
        const std::string disconnectReason = peer->TransportState()->RemoteDescription.value_or("");
        peer->Dispose();
        RunUntil(server->StopAsync());
        return std::to_string(handled) + " " + disconnectReason;
    }
};

TEST_F(GameServerTest, RecognizesClientsAndServersByTheirMessages) {
    // The double parentheses keep the macro from splitting the template arguments at their commas.
    // A ping doesn't decide what the sender is, so a message of a lobby server can still follow
    // it.
    EXPECT_EQ((SendToMaster<CmdPingDesc, CmdAddToLobbyDisconnectQueueDesc, CmdDisconnectDesc>()), "3 ");
    EXPECT_EQ((SendToMaster<CmdAuthorizeDesc, CmdChangeEmailDesc>()), "2 ");
    // The first message makes the sender a lobby server, so a login from it is refused before its
    // handler runs: the count stays at 1. The next check swaps the roles.
    EXPECT_EQ((SendToMaster<CmdAddToLobbyDisconnectQueueDesc, CmdAuthorizeDesc>()),
              "1 MsgBadSource CmdAuthorizeDesc[10023] LobbyServer");
    EXPECT_EQ((SendToMaster<CmdAuthorizeDesc, CmdAddToLobbyDisconnectQueueDesc>()),
              "1 MsgBadSource CmdAddToLobbyDisconnectQueueDesc[10013] Client");
}

struct Visit {
    int32_t Count = 0;
    RECORD(Visit)
};
DESCRIBE(Visit, Count)

TEST_F(GameServerTest, RollsBackTheChangesOfAFailedHandler) {
    const auto server = base::Make<GameServer>(NetworkNodeType::MasterServer);
    Records<Visit> visits(server->Store, "visits");
    std::atomic<int> handled = 0;
    // Counts the visit and answers before it may throw. So the second ping has already written 2
    // and given an answer when it fails, and both have to be undone: the count goes back to 1, and
    // the client gets a single answer.
    server->Connection->AddHandler<CmdPingDesc>([&](CmdPingDesc& ping) {
        visits.Put(1, {visits.Find(1).value_or(Visit()).Count + 1});
        server->Answer(ping, CmdDesc::Get<CmdPingAnswerDesc>());
        if (++handled == 2) throw HandleFailure::NotValid("The second ping is invalid.");
    });
    const BX::Network::test::TransportPair line;
    const auto peer = base::Make<ClientNetworkConnection>(line.Client);
    std::atomic<int> answers = 0;
    peer->AddHandler<CmdPingAnswerDesc>([&](CmdPingAnswerDesc&) { ++answers; });
    RunUntil(peer->ConnectAsync());
    server->Accept(line.Ends.second);
    for (int i = 0; i < 2; ++i) peer->Send(CmdDesc::Get<CmdPingDesc>());
    // A master server also disconnects the sender of an invalid message.
    RunUntil([&] { return answers == 1 && handled == 2 && peer->TransportState()->IsClosedOrAborted(); });
    peer->Dispose();
    RunUntil(server->StopAsync());
    EXPECT_EQ(visits.Find(1)->Count, 1);
    EXPECT_EQ(answers, 1);
}

TEST_F(GameServerTest, ManyMessagesOfOneClientDoNotDelayOthers) {
    // The store gets the context of the test's thread. The counts below rely on it: they are plain
    // integers that handlers write and the test reads.
    const auto store = base::Make<Store>(Store::InMemory, base::Ref(base::SyncContext::Current()));
    const auto server = base::Make<GameServer>(NetworkNodeType::MasterServer, store);
    constexpr int Pings = 1000;
    int handledPings = 0;
    std::optional<int> pingsBeforeLogin;
    server->Connection->AddHandler<CmdPingDesc>([&](auto&) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        ++handledPings;
    });
    server->Connection->AddHandler<CmdAuthorizeDesc>([&](auto&) { pingsBeforeLogin = handledPings; });
    const BX::Network::test::TransportPair lines[2];
    const auto connect = [&](const BX::Network::test::TransportPair& line) {
        const auto peer = base::Make<ClientNetworkConnection>(line.Client);
        RunUntil(peer->ConnectAsync());
        server->Accept(line.Ends.second);
        return peer;
    };
    const auto eve = connect(lines[0]), ann = connect(lines[1]);
    // Eve's pings are sent first, and take at least a second at a millisecond each. If messages
    // were handled in the order in which they come, 1000 pings would be done before Ann's login.
    for (int i = 0; i < Pings; ++i) eve->Send(CmdDesc::Get<CmdPingDesc>());
    ann->Send(CmdDesc::Get<CmdAuthorizeDesc>());
    RunUntil([&] { return pingsBeforeLogin.has_value(); });
    EXPECT_LT(pingsBeforeLogin, Pings);
    for (const auto& peer : {eve, ann}) peer->Dispose();
    RunUntil(server->StopAsync());
}

/// Hashing the passwords of new accounts takes long, and would delay everybody who logs in.
TEST_F(GameServerTest, ClientsThatRegisterManyAccountsAreDisconnected) {
    BX::Core::DefaultCrypter::Install();
    const auto master = base::Make<MasterServer>();
    const BX::Network::test::TransportPair line;
    const auto peer = base::Make<ClientNetworkConnection>(line.Client);
    int32_t answers = 0;
    peer->AddHandler<CmdRegisterAccountAnswerDesc>([&](auto&) { ++answers; });
    RunUntil(peer->ConnectAsync());
    master->Accept(line.Ends.second);
    // More than the server puts up with. The wait ends when it closes the connection, and by then
    // fewer than 20 of the 30 may have been answered.
    for (int i = 0; i < 30; ++i) peer->Send(CmdDesc::Get<CmdRegisterAccountDesc>());
    RunUntil([&] { return peer->TransportState()->IsClosedOrAborted(); });
    EXPECT_LT(answers, 20);
    peer->Dispose();
    RunUntil(master->StopAsync());
}

TEST_F(GameServerTest, GuessingPasswordsDoesNotDelayOthers) {
    BX::Core::DefaultCrypter::Install();
    base::ManualClock clock;
    const auto accounts = base::Make<Accounts>(base::Make<Store>(), Accounts::Settings{.HashIterations = 1});
    const auto ann = accounts->Register({.Name = "Ann", .Password = "longship"}).Info;
    const auto master = base::Make<MasterServer>(accounts);

    struct TestPlayer {
        const BX::Network::test::TransportPair Line;
        const base::Ref<ClientNetworkConnection> Peer = base::Make<ClientNetworkConnection>(Line.Client);
        std::vector<TextMessage> Answers;
    };
    const auto connect = [&] {
        // On the heap, because the handler keeps a reference to the answers, which has to stay
        // valid when the vector of thieves grows.
        auto player = std::make_unique<TestPlayer>();
        player->Peer->AddHandler<CmdAuthorizeAnswerDesc>(
            [&answers = player->Answers](auto& answer) { answers.push_back(answer.Error); });
        RunUntil(player->Peer->ConnectAsync());
        master->Accept(player->Line.Ends.second);
        return player;
    };
    const auto logIn = [&](TestPlayer& player, const std::string& password, const std::string& token = "") {
        auto login = CmdDesc::Get<CmdAuthorizeDesc>();
        login->AuthorizeType = AuthorizeType::PlayerID;
        login->ID = ann.ID;
        login->Password = password;
        login->Token = token;
        player.Peer->Send(std::move(login));
        RunUntil(player.Peer->RequestAsync(CmdDesc::Get<PingRequest>())); // answered after the login was received
    };
    std::vector<std::unique_ptr<TestPlayer>> thieves;
    for (int i = 0; i < 5; ++i) thieves.push_back(connect());
    // 5 thieves with 8 guesses each make 40 logins for the same account. They take turns, so that
    // each of them has tried before the other devices come.
    for (int i = 0; i < 8; ++i)
        for (const auto& thief : thieves) logIn(*thief, "guess" + std::to_string(i));
    const auto countAnsweredGuesses = [&] {
        size_t count = 0;
        for (const auto& thief : thieves) count += thief->Answers.size();
        return count;
    };
    // The burst is shared by the connections: it's the total of their answers that reaches the
    // limit, and the other guesses are left waiting.
    RunUntil([&] { return countAnsweredGuesses() == size_t(base::Limits::PasswordAttemptBurst); });

    // Ann's own device doesn't have to wait. A device that the account doesn't know waits for a second, but goes before
    // the thieves, who have already tried.
    const auto knownDevice = connect(), newDevice = connect();
    logIn(*knownDevice, "longship", ann.Token);
    RunUntil([&] { return knownDevice->Answers == std::vector{TextMessage::None}; });
    logIn(*newDevice, "longship");
    // No answer yet isn't a refusal: the login waits, although its password is right.
    EXPECT_TRUE(newDevice->Answers.empty());
    clock.Advance(base::Limits::PasswordAttemptInterval);
    RunUntil([&] { return newDevice->Answers == std::vector{TextMessage::None}; });
    // The interval allowed one more attempt, and the new device got it: the thieves have no more
    // answers than before.
    EXPECT_EQ(countAnsweredGuesses(), size_t(base::Limits::PasswordAttemptBurst));

    for (const auto& thief : thieves) thief->Peer->Dispose();
    // Pointers, because an initializer list would have to copy the unique_ptrs, which can't be
    // copied.
    for (const auto& device : {&knownDevice, &newDevice}) (*device)->Peer->Dispose();
    RunUntil(master->StopAsync());
    clock.RestoreDeviceClock(); // the store's thread may still use the clock
}

}
}
