/*
 * Checks which commands a server or client lets through, depending on their sender, their order
 * and the address of the connection. The tests install the validation on one end of a connection,
 * send commands from the other end, and compare the handled messages and the reason for
 * disconnecting. A server closes the connection at the first command that it refuses, so such a
 * command comes last in a test.
 */
#include "protocol/core/CmdValidator.h"

#include "PeersTest.h"
#include "base/DescribeWire.h"
#include "net/core/BuiltInMessages.h"
#include "protocol/lobby/OnlineCommands.h"
#include "protocol/login/Authorization.h"
#include "protocol/login/Handshakes.h"
#include "protocol/metagame/Account.h"

namespace ZR_MultiplayerCore::test {
namespace {

using BX::Network::CmdPingDesc;
using BX::Network::CmdSyncGameTimeDesc;
using enum NetworkNodeType;

// A command without content, which exists just for the test of admin messages.
struct CmdShutDownDesc : CmdDesc {
    WIRE_RECORD(CmdShutDownDesc)
};
DESCRIBE_WIRE(CmdShutDownDesc, Base<CmdDesc>)
MESSAGE(CmdShutDownDesc, 131, .IsAdminMessage = true)

class CmdValidatorTest : public PeersTest {
protected:
    // The first argument is the role of the node that validates, the second is the role that it
    // assumes for the other end.
    void ConnectTo(NetworkNodeType server, NetworkNodeType sender = NetworkNodeType::Client) {
        Connect([=](auto& client) { CmdValidator::UseMessageValidationMiddleware(client, server, sender); });
    }
};

TEST_F(CmdValidatorTest, TheVillageHostAcceptsCommandsInTheirOrder) {
    ConnectTo(Host);
    // A requirement remains fulfilled once its command has arrived. That's why commands can be
    // repeated, and why others can follow CmdGetVillageDesc in any order.
    Send<CmdCanConnectHostDesc, CmdSyncGameTimeDesc, CmdSyncGameTimeDesc, CmdGetVillageDesc, CmdChangeNameDesc,
         CmdGetVillageDesc, CmdChangeLanguageDesc, PingRequest>();
    EXPECT_EQ(HandledMessages.size(), 8u);
    EXPECT_FALSE(IsClosed());
    Send<CmdAuthorizeDesc>(); // meant for the master server
    EXPECT_EQ(GetDisconnectReason(), "ProtocolError MsgNotAllowed CmdAuthorizeDesc[10023]");
}

TEST_F(CmdValidatorTest, TheVillageHostRejectsEarlyCommands) {
    ConnectTo(Host);
    // CmdSyncGameTimeDesc is left out, which has to come before CmdGetVillageDesc. The first
    // command is still handled.
    Send<CmdCanConnectHostDesc, CmdGetVillageDesc>();
    EXPECT_EQ(GetDisconnectReason(), "ProtocolError MsgNotAllowed CmdGetVillageDesc[10198]");
    EXPECT_EQ(HandledMessages.size(), 1u);
}

TEST_F(CmdValidatorTest, OtherServersAcceptTheCommandsOfClientsInAnyOrder) {
    ConnectTo(BattleHost);
    // CmdCanConnectDesc comes last here, as the battle host needs no fixed order. It still checks
    // the sender, as the next command shows.
    Send<CmdPingDesc, CmdSyncGameTimeDesc, CmdCanConnectDesc>();
    EXPECT_EQ(HandledMessages.size(), 3u);
    Send<CmdConnectLobbyServerAnswerDesc>();
    EXPECT_EQ(GetDisconnectReason(), "ProtocolError MsgBadSource CmdConnectLobbyServerAnswerDesc[10109] Client");
}

TEST_F(CmdValidatorTest, AServerCanRecogniseSendersByTheirCommands) {
    Connect([](auto& client) {
        // The function is asked about each command, so a single connection can carry commands of
        // clients and of hosts. NetworkNodeType::Client is written in full because Client alone is
        // a member of the fixture.
        CmdValidator::UseMessageValidationMiddleware(client, LobbyServer, [](const CmdDesc& command) {
            return command.TypeInfo().Name() == "CmdPlayersCountChangedDesc" ? Host : NetworkNodeType::Client;
        });
    });
    Send<CmdCanConnectLobbyServerDesc, CmdPlayersCountChangedDesc>();
    EXPECT_EQ(HandledMessages.size(), 2u);
    Send<CmdConnectHostAnswerDesc>();
    EXPECT_EQ(GetDisconnectReason(), "ProtocolError MsgBadSource CmdConnectHostAnswerDesc[10108] Client");
}

TEST_F(CmdValidatorTest, RequiredCommandsCanBeAddedWhileTheServerRuns) {
    // The null pointer only carries the type of a command. It is never dereferenced.
    const auto infoOf = [](auto* command) -> auto& {
        return BX::Network::NetMessageModule::GetNetMessageTypeInfo<std::remove_pointer_t<decltype(command)>>();
    };
    // The rule belongs to a type of server and not to a connection, so it would also affect other
    // tests that use a ScheduleServer after this one.
    CmdValidator::AddSequenceValidationToCmd(ScheduleServer, infoOf((CmdPingDesc*)nullptr),
                                             {&infoOf((PingRequest*)nullptr)});
    ConnectTo(ScheduleServer);
    Send<PingRequest, CmdPingDesc>();
    EXPECT_EQ(HandledMessages.size(), 2u);
    // Added after the connection was made, and still applied to it: CmdCanConnectDesc was never
    // sent, so the next command is refused.
    CmdValidator::AddSequenceValidationToCmd(ScheduleServer, infoOf((CmdSyncGameTimeDesc*)nullptr),
                                             {&infoOf((CmdCanConnectDesc*)nullptr)});
    Send<CmdSyncGameTimeDesc>();
    EXPECT_EQ(GetDisconnectReason(), "ProtocolError MsgNotAllowed CmdSyncGameTimeDesc[98]");
}

TEST_F(CmdValidatorTest, AdminMessagesMustComeFromTheServersMachine) {
    ConnectTo(BattleHost);
    Send<CmdShutDownDesc>(); // over a connection whose address isn't 127.0.0.1
    EXPECT_EQ(GetDisconnectReason(), "PolicyViolation NotLoopback");
}

TEST_F(CmdValidatorTest, ServersRejectCommandsWithoutADeclaredSender) {
    ConnectTo(MasterServer, Host);
    // No sender is declared for this command, so a server refuses it even from a host.
    Send<CmdDeleteAccountAnswerDesc>();
    EXPECT_EQ(GetDisconnectReason(), "ProtocolError MsgBadSource CmdDeleteAccountAnswerDesc[10119] Host");
}

TEST_F(CmdValidatorTest, OnlyServersCanValidateCommands) {
    // Nodes that aren't a single server are refused, including combinations such as
    // BattleHostOrClient. The exception must name the value.
    for (const NetworkNodeType node : {NetworkNodeType::Client, None, BattleHostOrClient, Any}) try {
            CmdValidator::UseMessageValidationMiddleware(*this->Client, node, Host);
            ADD_FAILURE() << base::EnumText(node);
        } catch (const base::ArgumentException& error) {
            EXPECT_EQ(error.Message(), "Unexpected networkNodeType: " + base::EnumText(node));
        }
}

/// The roles are reversed: here, `Client` sends the messages of a server. Clients accept messages without a declared
/// sender, such as CmdDeleteAccountAnswerDesc, from all servers.
TEST_F(CmdValidatorTest, AClientIgnoresMessagesFromTheWrongServer) {
    // Checks only the source, and not the order. A message from the wrong server is dropped, and
    // the connection stays open.
    Connect([](auto& server) { CmdValidator::UseSourceValidationMiddleware(server, Host); });
    Client->Send(CmdDesc::Get<CmdConnectLobbyServerAnswerDesc>()); // PeersTest::Send would wait until it is handled
    Send<CmdConnectHostAnswerDesc, CmdDeleteAccountAnswerDesc, CmdPingDesc>();
    // The first message was sent before these three, so its absence means that it was skipped and
    // isn't just late.
    EXPECT_THAT(HandledMessages,
                testing::ElementsAre("CmdConnectHostAnswerDesc", "CmdDeleteAccountAnswerDesc", "CmdPingDesc"));
    EXPECT_FALSE(IsClosed());
}

}
}
