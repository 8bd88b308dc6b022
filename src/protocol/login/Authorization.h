#pragma once

#include "game/data/kinds/TextMessage.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/records/SocialRecords.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/AuthorizeType.h"

// Messages for logging in to the master server.

namespace ZR_MultiplayerCore {

using BX::MasterServer::CmdMasterServerDesc;

struct CmdAuthorizeDesc : CmdMasterServerDesc {
    int32_t UpdateVersion = -1; ///< of the client's balance
    ZR_MultiplayerCore::AuthorizeType AuthorizeType{};
    std::string Mail;
    int32_t ID = -1; ///< the account's ID
    std::string Password;
    std::string Token; ///< from an earlier login
    ZR_Core::FacebookData FacebookData;
    ZR_Core::VKData VKData;
    ZR_Core::GameCenterData GameCenterData;
    ZR_Core::AppleCredentialsData AppleCredentialsData;
    std::string BattleExitToken; ///< from the last battle that the player left or finished
    std::optional<ZR_Core::ZelmoraAuthorizationData> ZelmoraAuthorizationData; ///< not used
    WIRE_RECORD(CmdAuthorizeDesc)
};

struct AuthorizeResult {
    ZR_Core::AccountDesc AccountInfo;
    ZR_Core::AccountExtra AccountExtra;
    ZR_Core::PlayerDesc PlayerInfo;
    std::optional<ZR_Core::ClientBattleInfo> BattleHostInfo; ///< a battle that the player can return to
    bool IsInLobbyDisconnectQueue = false;                   ///< was disconnected, but still waits for a battle
    float DebugLogInterval = 0; ///< how often the client sends its log, in seconds; 0: as before, negative: never
    int32_t DebugLogTime = 0;   ///< for how long it does so, in seconds; 0: without a limit
    WIRE_RECORD(AuthorizeResult)
};

/// Which balance the client needs, and how to download it.
struct ClientRemoteConfiguration {
    std::string BalancePublicKey; ///< for signatures of the balance, which aren't checked at the moment
    int32_t UpdateVersion = 0;    ///< of the balance
    bool IsDownloadUpdateCompressed = false;
    WIRE_RECORD(ClientRemoteConfiguration)
};

struct CmdAuthorizeAnswerDesc : CmdMasterServerDesc {
    TextMessage Error{};
    AuthorizeResult Result; ///< only sent if there is no error
    ClientRemoteConfiguration Conf;
    WIRE_RECORD(CmdAuthorizeAnswerDesc)
};

/// The lobby tells the master server which players to set AuthorizeResult::IsInLobbyDisconnectQueue for.
struct CmdAddToLobbyDisconnectQueueDesc : CmdMasterServerDesc {
    int32_t AccountID = 0;
    bool IsAdded = false;
    WIRE_RECORD(CmdAddToLobbyDisconnectQueueDesc)
};

}
