#pragma once

#include "net/connections/NetTransportState.h"

namespace ZR_MultiplayerCore {

/// The reasons why a server kicks a client. TMCannotConnect: the server can't reach a service that it needs.
/// WaitingForCrashTime: the servers are recovering from a failure.
ENUM(DisconnectMessage, int32_t, None, Unknown, NoFreePlaces, NotEnoughPermissions, OutOfSyncWithServer,
     KcOtherDeviceLogined, FailedInitGameSession, ServerSessionError, NotValidated, NotInClan, TMCannotConnect = 11,
     WrongPlayerName, InvalidIndexOrUID, NotEnoughMoney, ServerMaintenance, TMCannotConnectBattleHost, NeedRelogin,
     AuthorizationToLong, ChatBanned, LoginBanned, WaitingForCrashTime, MasterServerConnectionLost,
     InvalidBattleExitSecretKey, InvalidCmdDescSource)

/// The status that the connection is closed with.
BX::Network::NetTransportCloseStatus ToCloseStatus(DisconnectMessage reason);

/// Maintenance isn't logged, because it would add a line for each client.
constexpr bool IsAllowedLogging(DisconnectMessage reason) { return reason != DisconnectMessage::ServerMaintenance; }

/// The text that the connection is closed with, for example "DisconnectedByReason NotValidated".
std::string DescriptionOf(DisconnectMessage reason);

}
