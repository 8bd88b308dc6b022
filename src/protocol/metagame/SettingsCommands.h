#pragma once

#include "core/collections/BXList.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/NetworkNodeType.h"

// What all servers of a deployment have in common. Clients never see it.

namespace ZR_MultiplayerCore {

struct CmdGetSettingsDesc : BX::MasterServer::CmdMasterServerDesc {
    ZR_MultiplayerCore::NetworkNodeType NetworkNodeType{}; ///< who asks
    WIRE_RECORD(CmdGetSettingsDesc)
};

struct CmdGetSettingsAnswerDesc : BX::MasterServer::CmdMasterServerDesc {
    std::string MaintenanceUser;
    std::string MaintenancePassword;
    std::string BalancePublicKey;   ///< for clients
    std::string PasswordPrivateKey; ///< decrypts the passwords that clients send
    int32_t UpdateVersion = 0;      ///< of the balance
    int32_t MaxCrashTime = 0;
    bool IsDeveloperMode = false;
    bool LobbyServerAvailable = false;
    int32_t PasswordHashingIterations = 0;
    uint32_t BattlePlayersCount = 0; ///< in one battle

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
