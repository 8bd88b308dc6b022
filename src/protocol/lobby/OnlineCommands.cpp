/*
 * Lists the fields that the player count messages send; Where is sent as one byte.
 */
#include "protocol/lobby/OnlineCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdLobbyServerAvailableDesc, Base<BX::MasterServer::CmdMasterServerDesc>, LobbyServerAvailable,
              BattlePlayersCount)
DESCRIBE_WIRE(CmdPlayersCountChangedDesc, Base<CmdDesc>, Count, As<uint8_t>(Where))

}
