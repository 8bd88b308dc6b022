#pragma once

#include "game/data/kinds/TextMessage.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/records/SocialRecords.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/AuthorizeType.h"

// How a player logs in at the master server, and all that its answer tells.

namespace ZR_MultiplayerCore {

using BX::MasterServer::CmdMasterServerDesc;

struct CmdAuthorizeDesc : CmdMasterServerDesc {
    int32_t UpdateVersion = -1; ///< of the balance that the client has
    ZR_MultiplayerCore::AuthorizeType AuthorizeType{};
    std::string Mail;
    int32_t ID = -1; ///< the account
    std::string Password;
    std::string Token; ///< from an earlier login
    ZR_Core::FacebookData FacebookData;
    ZR_Core::VKData VKData;
    ZR_Core::GameCenterData GameCenterData;
    ZR_Core::AppleCredentialsData AppleCredentialsData;
    std::string BattleExitToken; ///< of the last battle that was left early
    std::optional<ZR_Core::ZelmoraAuthorizationData> ZelmoraAuthorizationData; ///< clients send none
    WIRE_RECORD(CmdAuthorizeDesc)
};

struct AuthorizeResult {
    ZR_Core::AccountDesc AccountInfo;
    ZR_Core::AccountExtra AccountExtra;
    ZR_Core::PlayerDesc PlayerInfo;
    std::optional<ZR_Core::ClientBattleInfo> BattleHostInfo; ///< a battle that waits for the player
    bool IsInLobbyDisconnectQueue = false;                   ///< he left while he waited for a battle, and still does
    float DebugLogInterval = 0;
    int32_t DebugLogTime = 0;
    WIRE_RECORD(AuthorizeResult)
};

/// What the servers expect of the client.
struct ClientRemoteConfiguration {
    std::string BalancePublicKey;
    int32_t UpdateVersion = 0; ///< of the balance
    bool IsDownloadUpdateCompressed = false;
    WIRE_RECORD(ClientRemoteConfiguration)
};

struct CmdAuthorizeAnswerDesc : CmdMasterServerDesc {
    TextMessage Error{};
    AuthorizeResult Result; ///< only travels without an error
    ClientRemoteConfiguration Conf;
    WIRE_RECORD(CmdAuthorizeAnswerDesc)
};

/// The lobby tells the master server who is in AuthorizeResult::IsInLobbyDisconnectQueue.
struct CmdAddToLobbyDisconnectQueueDesc : CmdMasterServerDesc {
    int32_t AccountID = 0;
    bool IsAdded = false;
    WIRE_RECORD(CmdAddToLobbyDisconnectQueueDesc)
};

}
