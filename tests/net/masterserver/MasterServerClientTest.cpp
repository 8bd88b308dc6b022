/*
 * Runs the master server client against a server played by the test. MakeNetClient is replaced by
 * a factory that hands out in-memory transport pairs: the client gets one end, and the test reads
 * and answers at the other through Server(). The client's events are turned into strings in
 * Events, so a test waits for a number of them and then compares the whole sequence. The last test
 * puts the real factory back and connects to a real server through a gateway.
 */
#include "net/masterserver/MasterServerClient.h"

#include "logging/RecordingSink.h"
#include "net/connections/MainThread.h"
#include "net/connections/TestTransport.h"
#include "servers/Gateway.h"
#include "servers/accounts/MasterServer.h"

#include <gmock/gmock.h>

namespace BX::MasterServer::Client::test {
namespace {

using base::Ref;
using Network::CmdDesc;
using Network::INetTransport;
using Network::test::TransportPair;
using testing::ElementsAre;
using testing::HasSubstr;
using Status = MasterServerClient::Status;
using ResultType = CmdConnectedToMasterServerDesc::ResultType;

// The fixed values come back in messages: the game type 7 in the search for a game, and the limit
// of 8 in the reports about a registered host.
struct Adapter : MasterServerClient::IAdapter {
    int32_t GetPlayersCount() const override { return 3; }
    int32_t GetPlayersLimit() const override { return 8; }
    int32_t GetCurrentGameType() const override { return 7; }
};

class MasterServerClientTest : public testing::Test, protected Network::test::MainThread {
protected:
    MasterServerClientTest() : client(MasterServerClient::InitInstance()) {
        client.BundleVersion = "1.4.2117";
        client.MakeNetClient = [this](const std::string& url, base::HttpHeaders headers) {
            // The version header holds just the last part of BundleVersion, so "1.4.2117" is
            // recorded as 2117.
            Events.push_back("connecting to " + url + " as " + *headers.Find("X-Client-Version"));
            // Each start that gets this far adds a new pair, which makes Server() refer to the
            // latest connection. A pair created while isDown is set can't be reached.
            connections.emplace_back().Client->IsUnreachable = isDown;
            return connections.back().Client;
        };
        RecordEvent(client.EventClientStarted, "started");
        RecordEvent(client.EventClientStopped, "stopped");
        RecordEvent(client.EventConnectionLost, "lost");
        RecordEvent(client.EventHostsFound, "hosts found");
        RecordEvent(client.EventRegisterHostSuccess, "registered");
        RecordEvent(client.EventRegisterHostReject, "not registered");
        // A failure without a status code is recorded as "failed 0".
        client.EventClientConnectFailed +=
            [this](std::optional<int64_t> code) { Events.push_back("failed " + std::to_string(code.value_or(0))); };
        client.EventHostsNotFound += [this](FindHostsResult result) { Events.push_back(base::EnumText(result)); };
        client.EventOldVersion += [this](ResultType result) { Events.push_back(base::EnumText(result)); };
    }
    ~MasterServerClientTest() override {
        MasterServerClient::FreeInstance();
        // Waits for connections that are still closing. Each keeps its INetClient alive until then.
        std::vector<base::Weak<Network::INetClient>> netClients;
        // Weak references have to be taken before the pairs are cleared, and they don't keep the
        // clients alive themselves.
        for (const TransportPair& transports : connections) netClients.emplace_back(transports.Client.Get());
        connections.clear();
        RunUntil([&] {
            return std::ranges::all_of(netClients, [](const auto& netClient) { return netClient.HasExpired(); });
        });
    }

    void Start() { client.Start("ws://master", std::make_unique<Adapter>()); }
    // Goes through the whole handshake: the client sends its greeting, the server accepts it, and
    // the status becomes Connected. Events is cleared at the end, so tests that begin with this
    // see only what happens afterwards.
    void Connect() {
        Start();
        EXPECT_EQ(NextMessage(Server())->ToString(), "CmdConnectToMasterServerDesc[50001]");
        SendVersionResult(Server(), ResultType::Success);
        RunUntil([&] { return client.ClientStatus() == Status::Connected; });
        Events.clear();
    }
    /// Returns the server's end of the latest connection.
    INetTransport& Server() { return *connections.back().Ends.second; }
    // Takes the server's end as a parameter, since one test answers on a connection that is about
    // to be replaced.
    static void SendVersionResult(INetTransport& server, ResultType result) {
        const auto answer = CmdDesc::Get<CmdConnectedToMasterServerDesc>();
        answer->Result = result;
        Network::test::SendMessage(server, *answer);
    }
    void SendSearchResult(FindHostsResult result) {
        const auto answer = CmdDesc::Get<CmdHostsFoundDesc>();
        answer->FindResult = result;
        Network::test::SendMessage(Server(), *answer);
    }
    // The count includes events that have already been recorded since Events was last cleared, so
    // it is a total and not a number of further events.
    void WaitForEvents(size_t count) {
        RunUntil([&] { return Events.size() >= count; });
    }

    MasterServerClient& client;
    // Keeps the real factory. Members are initialized in the order of their declaration and before
    // the constructor's body, so this must stay below client, and it is copied before the body
    // replaces MakeNetClient.
    const decltype(client.MakeNetClient) openWebSocket = client.MakeNetClient;
    // A deque, so adding a connection doesn't move the earlier ones. They stay until the
    // destructor, and a test can still look at a replaced connection.
    std::deque<TransportPair> connections;
    bool isDown = false;

private:
    template <class... A> void RecordEvent(ActionNative<A...>& event, const char* name) {
        event += [this, name](const A&...) { Events.push_back(name); };
    }
};

TEST_F(MasterServerClientTest, FindsAHostAfterTheVersionCheck) {
    client.FindGame(1, "none"); // ignored, since the client isn't connecting yet
    Start();
    client.FindGame(1, "first");
    // Searches made while connecting are held back, and a later one replaces the earlier. The
    // server therefore gets a single search, with ID 2, once it has accepted the client.
    client.FindGame(2, "second");
    const Ref<CmdDesc> greeting = NextMessage(Server());
    const auto& version = dynamic_cast<const CmdConnectToMasterServerDesc&>(*greeting);
    EXPECT_EQ(version.ClientProtocolVersion, CmdDesc::Version);
    EXPECT_EQ(version.ClientBundleVersion, "1.4.2117");

    // This answer is reported, but it leaves the client connecting on the same connection, where
    // it can still be accepted.
    SendVersionResult(Server(), ResultType::WaitForServerUpdate);
    WaitForEvents(2);
    EXPECT_EQ(client.ClientStatus(), Status::Connecting);
    SendVersionResult(Server(), ResultType::Success);
    const Ref<CmdDesc> search = NextMessage(Server());
    const auto& player = dynamic_cast<const CmdFindGameDesc&>(*search);
    EXPECT_EQ(player.MpuID, 2);
    EXPECT_EQ(player.MpuToken, "second");
    EXPECT_EQ(player.GameType, 7);

    // Busy hosts don't end the search, so the success after it is reported too.
    SendSearchResult(FindHostsResult::HostsBusy);
    SendSearchResult(FindHostsResult::Success);
    WaitForEvents(5);
    // After this, the next success must not add another "hosts found" to the list.
    client.CancelFindGame();
    SendSearchResult(FindHostsResult::Success);
    SendVersionResult(Server(), ResultType::Success); // a second acceptance is an error
    WaitForEvents(7);
    EXPECT_THAT(Events, ElementsAre("connecting to ws://master as 2117", "WaitForServerUpdate", "started", "HostsBusy",
                                    "hosts found", "stopped", "lost"));
}

// The events tell three endings apart: a connected session gives "stopped" and "lost", one that
// closes before it is accepted gives "stopped" and "failed", and one that never opens gives
// "failed" alone.
TEST_F(MasterServerClientTest, ReportsHowASessionEnds) {
    Connect();
    (void)Server().DisposeAsync();
    WaitForEvents(2);
    EXPECT_THAT(Events, ElementsAre("stopped", "lost"));
    Events.clear();

    Start();
    NextMessage(Server());
    (void)Server().DisposeAsync();
    WaitForEvents(3);
    EXPECT_THAT(Events, ElementsAre("connecting to ws://master as 2117", "stopped", "failed 0"));
    Events.clear();

    isDown = true;
    Start();
    WaitForEvents(2);
    EXPECT_THAT(Events, ElementsAre("connecting to ws://master as 2117", "failed 0"));
    isDown = false;
    Connect(); // works without calling Stop first
}

TEST_F(MasterServerClientTest, MessagesOfAPreviousSessionAreIgnored) {
    Start(); // replaced by the next start before it has connected
    Start();
    NextMessage(Server());
    INetTransport& previous = Server();
    // The acceptance is sent just before the session is replaced, so it may still be under way
    // when the next one starts. It must neither raise "started" nor change the new session's
    // status.
    SendVersionResult(previous, ResultType::Success);
    Start();
    NextMessage(Server());
    RunUntil([&] { return previous.State().IsClosedOrAborted(); });
    EXPECT_EQ(previous.State().CloseStatus, Network::NetTransportCloseStatus::NormalClosure);
    EXPECT_EQ(client.ClientStatus(), Status::Connecting);
    EXPECT_THAT(Events, testing::Each(testing::AnyOf(HasSubstr("connecting"), "stopped")));
    // Three starts and the two stops they cause.
    EXPECT_EQ(Events.size(), 5);
}

// The first start throws to its caller, but the client remembers its arguments and tries again
// from Update once 3 seconds have passed. Two updates of one second must not be enough, and the
// third must be.
TEST_F(MasterServerClientTest, RetriesFailedStarts) {
    int attempts = 0;
    const auto configure = [&](base::HttpHeaders&) {
        if (++attempts == 1) throw base::Exception("not yet");
    };
    EXPECT_THROW(client.Start("ws://master", std::make_unique<Adapter>(), configure), base::Exception);
    for (int second = 0; second < 2; ++second) client.Update(1);
    EXPECT_EQ(attempts, 1);
    client.Update(1);
    EXPECT_EQ(NextMessage(Server())->ToString(), "CmdConnectToMasterServerDesc[50001]");
}

TEST_F(MasterServerClientTest, ReportsARegisteredHost) {
    using enum CmdRegisterHostAnswerDesc::RegisterHostResult;
    Connect();
    const auto host = base::Make<HostInfo>();
    host->Port = 7000;
    client.RegisterHost(host);
    EXPECT_EQ(dynamic_cast<const CmdRegisterHostDesc&>(*NextMessage(Server())).HostInfo->Port, 7000);
    // The answer is sent with its default result, which counts as a success.
    const auto answer = CmdDesc::Get<CmdRegisterHostAnswerDesc>();
    Network::test::SendMessage(Server(), *answer);
    WaitForEvents(1);
    // Seven seconds contain two reports, after 3 and 6 seconds.
    for (int second = 0; second < 7; ++second) client.Update(1);
    for (int report = 0; report < 2; ++report) // one every 3 seconds
        EXPECT_EQ(dynamic_cast<const CmdUpdateHostDesc&>(*NextMessage(Server())).PlayersLimit, 8);

    answer->RegisterHostAnswer = AlredyPlayer;
    Network::test::SendMessage(Server(), *answer);
    WaitForEvents(2);
    // After the rejection the same seven seconds must bring no reports. That is why the next
    // message the server reads has to be the one from UnregisterHost.
    for (int second = 0; second < 7; ++second) client.Update(1);
    client.UnregisterHost();
    EXPECT_EQ(NextMessage(Server())->ToString(), "CmdUnregisterHostDesc[50007]");
    EXPECT_THAT(Events, ElementsAre("registered", "not registered"));
}

TEST_F(MasterServerClientTest, ReportsUnsentMessages) {
    const Aldermoor::Logging::RecordedLog log(Aldermoor::Logging::LogEventLevel::Error);
    // Unlike a search, a message passed to Send isn't held back until the client is connected. It
    // is dropped and logged as an error with the current status, here before the first start and
    // then while connecting.
    client.Send(CmdDesc::Get<CmdFindGameDesc>());
    Start();
    client.Send(CmdDesc::Get<CmdFindGameDesc>());
    const auto describe = [](const std::string& error, const std::string& status) {
        return HasSubstr("ServerNetworkError '" + error + "' with message 'Sending to master server " +
                         "commandCmdFindGameDesc rejected. Current status is '" + status + "'.'");
    };
    std::vector<std::string> messages;
    for (const auto& event : log.Sink->Events) messages.push_back(event.RenderMessage());
    EXPECT_THAT(messages, ElementsAre(describe("Shutdown", "None"), describe("Connecting", "Connecting")));
}

TEST_F(MasterServerClientTest, WorksOverRealConnections) {
    const Aldermoor::Logging::RecordedLog log(Aldermoor::Logging::LogEventLevel::Error);
    const auto server = base::Make<GameServers::MasterServer>();
    const GameServers::Gateway gateway({{GameServers::MasterServer::Path, server}});
    client.MakeNetClient = openWebSocket;
    const auto start = [&] { client.Start(gateway.Url() + server->Path, std::make_unique<Adapter>()); };

    // No host is registered yet. Then the connection is lost.
    start();
    client.FindGame(1, "token");
    WaitForEvents(2);
    // Closing the connections from the server's side adds "stopped" and "lost", the third and
    // fourth events. When the client itself calls Stop, as below, "lost" is missing.
    for (const auto& connection : server->Connection->ClientConnections()) connection->Dispose();
    WaitForEvents(4);

    // The client registers as a host, and finds itself. After it has stopped, it can start again.
    start();
    const auto host = base::Make<HostInfo>();
    host->PlayersLimit = 1;
    client.RegisterHost(host);
    client.FindGame(1, "token");
    WaitForEvents(7);
    client.Stop();
    start();
    WaitForEvents(9);
    client.Stop();

    // The server rejects the client.
    server->Refusal = {.Code = 426, .Body = base::ToBytes(base::AsBytes("too old"))};
    server->Refusal->Headers.Add("Content-Type", "text/plain; charset=utf-8");
    start();
    // Ten events have come from the sessions before. The refused one adds only "failed 426", with
    // the HTTP status as its code.
    WaitForEvents(11);
    EXPECT_THAT(Events, ElementsAre("started", "HostsNotFound", "stopped", "lost", "started", "registered",
                                    "hosts found", "stopped", "started", "stopped", "failed 426"));
    EXPECT_THAT(log.Sink->Events.back().RenderMessage("l"), // "l": strings without quotes
                testing::AllOf(testing::StartsWith("Failed to connect to MasterServer\nStatus code is 426: "),
                               HasSubstr("\nWs connect response content: too old\nException:\n")));
}

}
}
