/*
 * Tests a server connection with a client at the other end of an in-memory transport, and with no
 * client at all. The tests with a client call Connect first, then pass the server's end to Accept,
 * and wait with RunUntil. The constructor records the server's events in the same list as the
 * client's, and adds a handler that answers CmdAskDesc. The last test sends messages from the
 * server to itself.
 */
#include "net/connections/ServerNetworkConnection.h"

#include "ConnectionFixture.h"
#include "TestTransport.h"
#include "base/DescribeWire.h"
#include "net/core/BuiltInMessages.h"

namespace BX::Network::test {
namespace {

using base::Ref;
using Duskel::Async::Task;
using testing::HasSubstr;

struct CmdGossipDesc : CmdDesc {
    WIRE_RECORD(CmdGossipDesc)
};
DESCRIBE_WIRE(CmdGossipDesc, Base<CmdDesc>)
MESSAGE(CmdGossipDesc, 123)

std::vector<std::string> s_calledHandlers;
// Handles the same message as CmdGossipOnServer but leaves a different word, which shows whose
// handler has run.
struct CmdGossip : CmdHandler<CmdGossipDesc> {
    void Execute() override { s_calledHandlers.push_back("client"); }
};
struct CmdGossipOnServer : CmdHandler<CmdGossipDesc> {
    void Execute() override { s_calledHandlers.push_back("server"); }
};

class ServerNetworkConnectionTest : public testing::Test, protected ConnectionFixture {
protected:
    // Subscribes to the events and adds the handler before the server starts, so that nothing is
    // missed.
    ServerNetworkConnectionTest() : ConnectionFixture(TransportPair()) {
        ServerConnection->EventClientConnected += [this](const auto&) { Events.push_back("client connected"); };
        ServerConnection->EventClientDisconnected += [this](const auto&) { Events.push_back("client disconnected"); };
        ServerConnection->EventMessageSent += [this](const auto&, const Ref<CmdDesc>& message, const auto&) {
            Events.push_back("sent " + message->ToString());
        };
        ServerConnection->AddHandler<CmdAskDesc>([](CmdAskDesc& ask) {
            auto answer = CmdDesc::Get<CmdResponseDesc>();
            // A new answer has an ID of its own. It must take over the request's ID, or the sender
            // could not match it to its request.
            answer->SetRequestID(ask.RequestID());
            ask.ReceiveInfo().Connection.Lock()->Send(std::move(answer));
        });
        ServerConnection->Start();
    }
    /// Accepts `Server`, the other end of the client's `Connection`.
    const Ref<ServerNetworkConnection> ServerConnection = base::Make<ServerNetworkConnection>();
};

TEST_F(ServerNetworkConnectionTest, ServesItsClientsUntilItStops) {
    Connect();
    // Drops what Connect has recorded, because the list below is compared completely.
    Events.clear();
    const Ref<ClientNetworkConnection> toClient = ServerConnection->Accept(Server);
    const Task<> request = Connection->RequestAsync(CmdDesc::Get<CmdAskDesc>());
    RunUntil(request);
    EXPECT_EQ(DescribeError(request), "none");
    EXPECT_THAT(ServerConnection->ClientConnections(), testing::ElementsAre(toClient));

    const Task<> stop = ServerConnection->StopAsync(NetTransportCloseStatus::EndpointUnavailable, "restart");
    RunUntil(stop);
    // The client learns of the end separately from the server's stop, and the server's list is
    // emptied separately too. All three must have happened before Events is compared.
    RunUntil(Connection->WhenLifetimeCompleted());
    RunUntil([&] { return ServerConnection->ClientConnections().empty(); });
    // The order between the two ends is not fixed, but the number is: a second answer or a
    // repeated notice would fail here.
    EXPECT_THAT(Events,
                testing::UnorderedElementsAre("client connected", "sent CmdResponseDesc[2]", "client disconnected",
                                              "handlers removed", "disconnected EndpointUnavailable restart"));
    EXPECT_EQ(ServerConnection->Status(), ServerNetworkStatus::Stopped);
}

TEST_F(ServerNetworkConnectionTest, ReportsPings) {
    Connect();
    const Ref<ClientNetworkConnection> toClient = ServerConnection->Accept(Server);
    int32_t pings = 0;
    std::optional<int32_t> time;
    // Counts pings and answers alike. The client's ping is one, and its answer to the server's
    // ping is the other, which makes the 2 awaited below.
    ServerConnection->EventCmdPingOrPingAnswerReceived += [&](const auto&, const auto&) { ++pings; };
    ServerConnection->EventClientPingChanged += [&](const auto&, int32_t milliseconds) { time = milliseconds; };
    // An unhandled message would end the connection.
    ServerConnection->AddHandler<CmdPingDesc>([](CmdPingDesc&) {});
    ServerConnection->AddHandler<CmdPingAnswerDesc>([](CmdPingAnswerDesc&) {});
    Connection->AddHandler<CmdPingDesc>([&](CmdPingDesc&) { Connection->Send(CmdDesc::Get<CmdPingAnswerDesc>()); });
    Connection->Send(CmdDesc::Get<CmdPingDesc>());
    toClient->Send(CmdDesc::Get<CmdPingDesc>());
    RunUntil([&] { return pings == 2; });
    // An empty optional compares as less than 0, so this also fails if no ping time was ever
    // reported.
    EXPECT_GE(time, 0);
}

TEST_F(ServerNetworkConnectionTest, HasItsOwnHandlerClasses) {
    // The list is shared by the whole process, so entries from an earlier run must go.
    s_calledHandlers.clear();
    CmdHandlerContainer::RegisterHandlers<CmdGossip>();
    // This class goes into the server's own container, the other one into the common registration.
    // If the server used the common one, the first entry would be "client".
    ServerConnection->HandlerClasses->Register<CmdGossipOnServer>();
    Connect();
    const Ref<ClientNetworkConnection> toClient = ServerConnection->Accept(Server);
    Connection->Send(CmdDesc::Get<CmdGossipDesc>());
    // The second message is sent after the first has been handled, which makes the order in the
    // final check certain.
    RunUntil([] { return s_calledHandlers.size() == 1; });
    toClient->Send(CmdDesc::Get<CmdGossipDesc>());
    RunUntil([] { return s_calledHandlers.size() == 2; });
    EXPECT_THAT(s_calledHandlers, testing::ElementsAre("server", "client"));
}

TEST_F(ServerNetworkConnectionTest, HandlesMessagesToItself) {
    // No client is accepted here. The handler from the constructor answers through the connection
    // in the receive info, which leads back to the server.
    const Task<> request = ServerConnection->RequestAsync(CmdDesc::Get<CmdAskDesc>());
    RunUntil(request);
    EXPECT_EQ(DescribeError(request), "none");
    // Nothing handles CmdPingDesc yet, and the sender is told so through the task's error.
    EXPECT_THAT(DescribeError(ServerConnection->SendAsync(CmdDesc::Get<CmdPingDesc>())),
                HasSubstr("No handlers found."));
    ServerConnection->AddHandler<CmdPingDesc>([this](CmdPingDesc& ping) {
        EXPECT_TRUE(ping.ReceiveInfo().IsLoopback);
        // A message that is being received can't be sent again. The error stays in the inner task,
        // so the handler goes on to its own throw.
        EXPECT_THAT(DescribeError(ServerConnection->SendAsync(Ref<CmdDesc>(&ping))),
                    HasSubstr("already used as received message"));
        throw base::Exception("bug");
    });
    // The handler's exception comes back to the sender as the error of its task.
    EXPECT_THAT(DescribeError(ServerConnection->SendAsync(CmdDesc::Get<CmdPingDesc>())), HasSubstr("Failed to handle"));
}

}
}
