#include "standin/GameServer.h"

#include "../net/connections/MainThread.h"
#include "../net/connections/TestTransport.h"
#include "net/core/BuiltInMessages.h"
#include "protocol/login/Authorization.h"
#include "protocol/login/Handshakes.h"
#include "protocol/metagame/Account.h"

#include <gmock/gmock.h>

namespace StandIn {
namespace {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;

struct GameServerTest : testing::Test, BX::Network::test::MainThread {
    /// Sends the commands to a master server, and tells how many it has handled, and how it ended the connection.
    template <class... M> std::string Send() {
        std::atomic<int> handled = 0;
        const auto server = base::Make<GameServer>(NetworkNodeType::MasterServer);
        (server->Connection->AddHandler<M>([&](M&) { ++handled; }), ...);
        const BX::Network::test::TestLine line;
        const auto peer = base::Make<ClientNetworkConnection>(line.Client);
        RunUntil(peer->ConnectAsync());
        server->Accept(line.Ends.second);
        (peer->Send(CmdDesc::Get<M>()), ...);
        RunUntil([&] { return handled == int(sizeof...(M)) || peer->TransportState()->IsClosedOrAborted(); });
        const std::string ending = peer->TransportState()->RemoteDescription.value_or("");
        peer->Dispose();
        RunUntil(server->StopAsync());
        return std::to_string(handled) + " " + ending;
    }
};

TEST_F(GameServerTest, KnowsClientsAndOtherServersByWhatTheySend) {
    EXPECT_EQ((Send<CmdPingDesc, CmdAddToLobbyDisconnectQueueDesc, CmdDisconnectDesc>()), "3 ");
    EXPECT_EQ((Send<CmdAuthorizeDesc, CmdChangeEmailDesc>()), "2 ");
    EXPECT_EQ((Send<CmdAddToLobbyDisconnectQueueDesc, CmdAuthorizeDesc>()),
              "1 MsgBadSource CmdAuthorizeDesc[10023] LobbyServer");
    EXPECT_EQ((Send<CmdAuthorizeDesc, CmdAddToLobbyDisconnectQueueDesc>()),
              "1 MsgBadSource CmdAddToLobbyDisconnectQueueDesc[10013] Client");
}

}
}
