#pragma once

#include "net/connections/NetTransportState.h"

namespace ZR_MultiplayerCore {

/// Why a server throws a client out.
ENUM(DisconnectMessage, int32_t, None, Unknown, NoFreePlaces, NotEnoughPermissions, OutOfSyncWithServer,
     KcOtherDeviceLogined, FailedInitGameSession, ServerSessionError, NotValidated, NotInClan, TMCannotConnect = 11,
     WrongPlayerName, InvalidIndexOrUID, NotEnoughMoney, ServerMaintenance, TMCannotConnectBattleHost, NeedRelogin,
     AuthorizationToLong, ChatBanned, LoginBanned, WaitingForCrashTime, MasterServerConnectionLost,
     InvalidBattleExitSecretKey, InvalidCmdDescSource)

/// How the connection is closed then.
BX::Network::NetTransportCloseStatus ToCloseStatus(DisconnectMessage reason);

/// Maintenance is no event worth a line for each client.
constexpr bool IsAllowedLogging(DisconnectMessage reason) { return reason != DisconnectMessage::ServerMaintenance; }

/// "DisconnectedByReason NotValidated", which the connection is closed with.
std::string DescriptionOf(DisconnectMessage reason);

}
