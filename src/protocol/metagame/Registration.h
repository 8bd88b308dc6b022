#pragma once

#include "game/data/kinds/TextMessage.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/BattleRecords.h"
#include "game/data/records/SocialRecords.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Messages for creating an account, and for linking an e-mail address or an account of another service. Passwords are
// encrypted for the servers (ZRCryptoUtils, DataType::Password).

namespace ZR_MultiplayerCore {

using BX::MasterServer::CmdMasterServerDesc;

// ---- Master server

ENUM(RegisterType, int32_t, Default, Email, Facebook, Vkontakte, GameCenter, AppleID)

struct CmdRegisterAccountDesc : CmdMasterServerDesc {
    ZR_MultiplayerCore::RegisterType RegisterType{};
    std::string UserName;
    base::Bytes Password{0}; ///< by default, one byte of 0
    std::string Email;
    ZR_Core::FacebookData FacebookData;
    ZR_Core::VKData VKData;
    ZR_Core::GameCenterData GameCenterData;
    ZR_Core::AppleCredentialsData AppleCredentialsData;
    std::optional<ZR_Core::ZelmoraAuthorizationData> ZelmoraAuthorizationData; ///< not used
    std::string Language = "english";
    std::string Platform;
    WIRE_RECORD(CmdRegisterAccountDesc)
};
struct CmdRegisterAccountAnswerDesc : CmdMasterServerDesc {
    TextMessage Error{};
    std::optional<ZR_Core::AccountDesc> AccountInfo; ///< set if there is no error
    std::optional<ZR_Core::AccountExtra> AccountExtra;
    WIRE_RECORD(CmdRegisterAccountAnswerDesc)
};
struct CmdRegisterAccountAnswer : CmdEventHandler<CmdRegisterAccountAnswerDesc> {};

/// Sends the confirmation mail again.
struct CmdResendEmailDesc : CmdMasterServerDesc {
    base::Bytes Password{0}; ///< by default, one byte of 0
    WIRE_RECORD(CmdResendEmailDesc)
};

/// Also accepted by the village host.
struct CmdForgotPasswordDesc : CmdMasterServerDesc {
    std::string Mail;
    WIRE_RECORD(CmdForgotPasswordDesc)
};
struct CmdForgotPasswordAnswerDesc : CmdDesc {
    TextMessage Error{};
    std::string Mail;
    WIRE_RECORD(CmdForgotPasswordAnswerDesc)
};
struct CmdForgotPasswordAnswer : CmdEventHandler<CmdForgotPasswordAnswerDesc> {};

// ---- Village host

struct CmdLinkMailDesc : CmdDesc {
    std::string Mail;
    base::Bytes NewPassword;
    WIRE_RECORD(CmdLinkMailDesc)
};
struct CmdLinkMailAnswerDesc : CmdDesc {
    TextMessage Error{};
    std::string Mail;
    WIRE_RECORD(CmdLinkMailAnswerDesc)
};

// If there is an error, nothing has been linked. The FacebookID or GameCenterID in an answer is always the current
// link, or empty.

struct CmdLinkFacebookDesc : CmdDesc {
    std::string FacebookID;
    std::string Token;
    WIRE_RECORD(CmdLinkFacebookDesc)
};
struct CmdLinkFacebookAnswerDesc : CmdDesc {
    TextMessage Error{};
    std::string FacebookID;
    WIRE_RECORD(CmdLinkFacebookAnswerDesc)
};
struct CmdLinkFacebookAnswer : CmdEventHandler<CmdLinkFacebookAnswerDesc> {};

struct CmdLinkGameCenterDesc : CmdDesc {
    ZR_Core::GameCenterData GameCenterData;
    WIRE_RECORD(CmdLinkGameCenterDesc)
};
struct CmdLinkGameCenterAnswerDesc : CmdDesc {
    TextMessage Error{};
    std::string GameCenterID;
    WIRE_RECORD(CmdLinkGameCenterAnswerDesc)
};
struct CmdLinkGameCenterAnswer : CmdEventHandler<CmdLinkGameCenterAnswerDesc> {};

struct CmdLinkAppleDesc : CmdDesc {
    ZR_Core::AppleCredentialsData AppleCredentials;
    WIRE_RECORD(CmdLinkAppleDesc)
};
struct CmdLinkAppleAnswerDesc : CmdDesc {
    TextMessage Error{};
    ZR_Core::AppleCredentialsData AppleCredentials;
    WIRE_RECORD(CmdLinkAppleAnswerDesc)
};
struct CmdLinkAppleAnswer : CmdEventHandler<CmdLinkAppleAnswerDesc> {};

/// Has no request: the host sends it when the player's new password has removed the link.
struct CmdLinkVKAnswerDesc : CmdDesc {
    TextMessage Error{};
    std::string VKID;
    WIRE_RECORD(CmdLinkVKAnswerDesc)
};
struct CmdLinkVKAnswer : CmdEventHandler<CmdLinkVKAnswerDesc> {};

/// The host requests the profile that the client stores on its device. The local servers never do.
struct CmdGetProfileDesc : CmdDesc {
    WIRE_RECORD(CmdGetProfileDesc)
};
struct CmdGetProfileAnswerDesc : CmdDesc {
    base::Bytes BinaryProfile;
    WIRE_RECORD(CmdGetProfileAnswerDesc)
};

}
