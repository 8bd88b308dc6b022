#pragma once

#include "core/collections/BXList.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/NetworkNodeType.h"

// The settings that all servers of a deployment share. Clients never get these messages, and the local
// servers don't need them.

namespace ZR_MultiplayerCore {

struct CmdGetSettingsDesc : BX::MasterServer::CmdMasterServerDesc {
    ZR_MultiplayerCore::NetworkNodeType NetworkNodeType{}; ///< the type of server that requests them
    WIRE_RECORD(CmdGetSettingsDesc)
};

struct CmdGetSettingsAnswerDesc : BX::MasterServer::CmdMasterServerDesc {
    std::string MaintenanceUser;
    std::string MaintenancePassword;
    std::string BalancePublicKey;   ///< for signatures of the balance, which aren't checked at the moment
    std::string PasswordPrivateKey; ///< decrypts the passwords from clients
    int32_t UpdateVersion = 0;      ///< of the balance
    int32_t MaxCrashTime = 0;
    bool IsDeveloperMode = false;
    bool LobbyServerAvailable = false;
    int32_t PasswordHashingIterations = 0;
    uint32_t BattlePlayersCount = 0; ///< per battle

    // Mails.
    std::string NoreplyConfirmEmailLink;
    std::string RegistrationSubject;
    std::string RegistrationBody;
    std::string ResetPasswordSubject;
    std::string ResetPasswordBody;

    std::string AndroidPushID;
    std::string BundleID;
    std::string VKAppID;
    std::string VKAppSecret;
    bool IsDownloadUpdateCompressed = true;
    BXList<std::string> TrustedX509Thumbprints;
    std::string ServerDomainNamePostfix;
    int64_t ZelmoraAppID = 0;
    std::string ZelmoraAppSecret;
    bool IsBattleHostLocalClusterEnabled = false;
    WIRE_RECORD(CmdGetSettingsAnswerDesc)
};

}
