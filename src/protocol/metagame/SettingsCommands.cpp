/*
 * Lists the fields of the settings request and its answer for the wire, in the order of their
 * declarations.
 */
#include "protocol/metagame/SettingsCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

using BX::MasterServer::CmdMasterServerDesc;

// As<uint8_t> gives the node type a single byte on the wire. In the answer, Secret marks the two
// passwords' fields and the app secrets, while BalancePublicKey goes without it because it is a
// public key.
DESCRIBE_WIRE(CmdGetSettingsDesc, Base<CmdMasterServerDesc>, As<uint8_t>(NetworkNodeType))
DESCRIBE_WIRE(CmdGetSettingsAnswerDesc, Base<CmdMasterServerDesc>, MaintenanceUser, Secret(MaintenancePassword),
              BalancePublicKey, Secret(PasswordPrivateKey), UpdateVersion, MaxCrashTime, IsDeveloperMode,
              LobbyServerAvailable, PasswordHashingIterations, BattlePlayersCount, NoreplyConfirmEmailLink,
              RegistrationSubject, RegistrationBody, ResetPasswordSubject, ResetPasswordBody, AndroidPushID, BundleID,
              VKAppID, Secret(VKAppSecret), IsDownloadUpdateCompressed, TrustedX509Thumbprints, ServerDomainNamePostfix,
              ZelmoraAppID, Secret(ZelmoraAppSecret), IsBattleHostLocalClusterEnabled)

}
