/*
 * Turns a disconnect reason into the status and the text that a connection is closed with. Several
 * reasons share one status, so only the text tells them apart.
 */
#include "protocol/core/DisconnectMessage.h"

namespace ZR_MultiplayerCore {

BX::Network::NetTransportCloseStatus ToCloseStatus(DisconnectMessage reason) {
    using enum BX::Network::NetTransportCloseStatus;
    switch (reason) {
        using enum DisconnectMessage;
    case NoFreePlaces:
    case TMCannotConnect:
    case ServerMaintenance:
    case TMCannotConnectBattleHost:
    case WaitingForCrashTime:
    case MasterServerConnectionLost: return EndpointUnavailable;
    case NotEnoughPermissions:
    case OutOfSyncWithServer:
    case KcOtherDeviceLogined:
    case NotValidated:
    case NotInClan:
    case NotEnoughMoney:
    case NeedRelogin:
    case ChatBanned:
    case LoginBanned: return PolicyViolation;
    case WrongPlayerName:
    case InvalidIndexOrUID:
    case InvalidBattleExitSecretKey:
    case InvalidCmdDescSource: return ProtocolError;
    // Reached by None, Unknown, FailedInitGameSession, ServerSessionError and AuthorizationToLong,
    // and by a new reason until it gets a case.
    default: return InternalError;
    }
}

std::string DescriptionOf(DisconnectMessage reason) { return "DisconnectedByReason " + base::EnumText(reason); }

}
