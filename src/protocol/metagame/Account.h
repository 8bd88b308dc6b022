#pragma once

#include "core/collections/BXList.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "game/data/kinds/TextMessage.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/CommandBases.h"

// Changes of a player's account. Passwords are encrypted for the servers (ZRCryptoUtils, DataType::Password).

namespace ZR_MultiplayerCore {

struct CmdChangeNameDesc : CmdDesc {
    std::string NewName;
    WIRE_RECORD(CmdChangeNameDesc)
};
struct CmdChangeNameAnswerDesc : CmdDesc {
    std::string NewName;
    TextMessage Answer{};
    ResourceType CostResourceType = ResourceType::Premium;
    int32_t Cost = 0;
    WIRE_RECORD(CmdChangeNameAnswerDesc)
};

/// Asks the master server to change the e-mail address.
struct CmdChangeEmailDesc : BX::MasterServer::CmdMasterServerDesc {
    std::string Mail;
    base::Bytes Password;
    WIRE_RECORD(CmdChangeEmailDesc)
};
struct CmdChangeEmailAnswerDesc : BX::MasterServer::CmdMasterServerDesc {
    TextMessage Error{};
    std::string Mail;
    WIRE_RECORD(CmdChangeEmailAnswerDesc)
};

struct CmdChangePasswordDesc : CmdDesc {
    base::Bytes OldPassword;
    base::Bytes NewPassword;
    base::Bytes ConfirmNewPassword;
    WIRE_RECORD(CmdChangePasswordDesc)
};
struct CmdChangePasswordAnswerDesc : CmdDesc {
    TextMessage Answer{};
    WIRE_RECORD(CmdChangePasswordAnswerDesc)
};

ENUM(AccountDeletionReason, int32_t, None, DidntLikeGame, TechnicalDifficulties, WantToFreeEmail)
struct CmdDeleteAccountDesc : CmdJsonDesc {
    ZR_MultiplayerCore::AccountDeletionReason AccountDeletionReason{};
    RECORD(CmdDeleteAccountDesc)
};
ENUM(DeleteAccountDisallowReason, int32_t, None, InBattleGroup, ClanLeader)
struct CmdDeleteAccountAnswerDesc : CmdDesc {
    DeleteAccountDisallowReason DisallowReason{};
    WIRE_RECORD(CmdDeleteAccountAnswerDesc)
};

// ---- Applied immediately by the client, and never answered

struct CmdChangeAvatarDesc : CmdDesc {
    AvatarType Type = FirstAvatar;
    std::string AvatarUrl;
    WIRE_RECORD(CmdChangeAvatarDesc)
};
struct CmdChangeLanguageDesc : CmdDesc {
    std::string Language;
    WIRE_RECORD(CmdChangeLanguageDesc)
};
struct CmdChangeInputTypeDesc : CmdDesc {
    InputType Type = InputType::Default;
    WIRE_RECORD(CmdChangeInputTypeDesc)
};
struct CmdChangeCameraInputTypeDesc : CmdDesc {
    CameraInputType Type = CameraInputType::First;
    WIRE_RECORD(CmdChangeCameraInputTypeDesc)
};
/// The player has seen the change of their VIP status.
struct CmdConfirmChangeVIPStatusDesc : CmdDesc {
    WIRE_RECORD(CmdConfirmChangeVIPStatusDesc)
};

// ---- From the village host

/// The player has unlocked all comic episodes of this character.
struct CmdAllEpisodesOpenedDesc : CmdDesc {
    PremiumCharacterType Type = PremiumCharacterType::Brynhildr;
    WIRE_RECORD(CmdAllEpisodesOpenedDesc)
};

}
