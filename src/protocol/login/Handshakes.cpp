/*
 * Lists the fields that the handshake messages and the final disconnect message carry, and handles
 * that last message on the receiving side. Tokens and the battle's SecretKey are wrapped in
 * Secret, and a list that gains such a field should do the same.
 */
#include "protocol/login/Handshakes.h"

#include "base/DescribeWire.h"
#include "logging/Logger.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdCanConnectHostDesc, Base<CmdDesc>, UpdateVersion, ProtocolVersion, BundleVersion, AccountID,
              Secret(Token), ReplayVersion)
DESCRIBE_WIRE(CmdConnectHostAnswerDesc, Base<CmdDesc>, As<uint8_t>(CanConnect), LobbyServerAvailable,
              CommunicationServerAvailable, BattlePlayersCount)
DESCRIBE_WIRE(CmdSyncGameTimeHostDesc, Base<BX::Network::CmdSyncGameTimeDesc>)
DESCRIBE_WIRE(CmdGetVillageDesc, Base<CmdDesc>, Language, DevicePlatform, Minutes(TimeZoneOffset))
DESCRIBE_WIRE(CmdCommunicationServerAvailableDesc, Base<CmdDesc>, CommunicationServerAvailable)

DESCRIBE_WIRE(CmdCanConnectLobbyServerDesc, Base<CmdDesc>, PlayerId, Secret(Token), Secret(BattleExitToken),
              ProtocolVersion, BundleVersion)
DESCRIBE_WIRE(CmdConnectLobbyServerAnswerDesc, Base<CmdDesc>, As<uint8_t>(CanConnect))

DESCRIBE_WIRE(CmdCanConnectDesc, Base<CmdDesc>, AccountID, Secret(SecretKey), DeviceID, DevicePlatform,
              NetworkReachability, ProtocolVersion, BundleVersion)
DESCRIBE_WIRE(AccountLogInfo, AccountID, KillsWithoutDeath, DeathsWithoutKill, LastKillerAccountID)

DESCRIBE_WIRE(CmdDisconnectDesc, Base<CmdDesc>, Error, DeveloperInfo)

void CmdDisconnect::Execute() {
    // DeveloperInfo already begins with the reason if SendReasonAsync filled it, so the reason
    // appears twice: "Kicked NotValidated: Reason: NotValidated", then the comment on the next
    // line.
    BX::Core::Logger::LogError("CmdDisconnect. Kicked " + base::EnumText(Desc->Error) + ": " + Desc->DeveloperInfo);
    CmdEventHandler::Execute();
}

}
