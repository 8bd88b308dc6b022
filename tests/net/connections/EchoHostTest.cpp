/*
 * Connects real clients to an EchoHost over WebSocket and over UDP, and runs the same check on
 * both. A ping must come back through the server, and destroying the listener must then end the
 * connection from the server's side.
 */
#include "EchoHost.h"

#include "ConnectionFixture.h"
#include "RudpListener.h"
#include "net/core/BuiltInMessages.h"
#include "net/udp/RudpClient.h"
#include "net/websockets/WebSocketClient.h"
#include "servers/Gateway.h"

namespace BX::Network::test {
namespace {

using base::Ref;

class EchoHostTest : public testing::Test, protected MainThread {
protected:
    /// Checks that a ping comes back, and that the connection ends when the listener is destroyed.
    template <class Listener> void ExpectEcho(std::unique_ptr<Listener> listener, Ref<INetClient> client) {
        const auto connection = base::Make<ClientNetworkConnection>(std::move(client));
        RunUntil(connection->ConnectAsync());
        bool isEchoed = false;
        // The handler must be there before the ping is sent, because a message without a handler
        // ends the connection.
        connection->AddHandler<CmdPingDesc>([&](CmdPingDesc&) { isEchoed = true; });
        connection->Send(CmdDesc::Get<CmdPingDesc>());
        RunUntil([&] { return isEchoed; });
        // The function owns the listener so that it can destroy it here, while the client is still
        // connected.
        listener = nullptr;
        RunUntil(connection->WhenLifetimeCompleted());
        EXPECT_EQ(DescribeEnd(*connection->TransportState()), "EndpointUnavailable "); // without a description
    }
};

TEST_F(EchoHostTest, AnswersOverWebSocket) {
    auto listener =
        std::make_unique<GameServers::Gateway>(GameServers::Gateway::Services{{"/", base::Make<EchoHost>()}});
    // The address is read before the listener is moved away below.
    const WebSockets::WebSocketClientConfiguration configuration{.Url = listener->Url()};
    ExpectEcho(std::move(listener), base::Make<WebSockets::WebSocketClient>(configuration));
}

TEST_F(EchoHostTest, AnswersOverUdp) {
    auto listener = std::make_unique<RudpListener>(base::Make<EchoHost>());
    // Here too, the address must be read before the move.
    const Rudp::RudpConfiguration configuration{.Url = listener->Url()};
    ExpectEcho(std::move(listener), base::Make<Rudp::RudpClient>(configuration));
}

}
}
