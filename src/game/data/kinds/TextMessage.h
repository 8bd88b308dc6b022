#pragma once

#include "base/Enum.h"

namespace ZR_Core::Enums {

/// The servers' responses to account requests. Clients display the message board with the same name.
ENUM(TextMessage, int32_t, None, AccountDeleted = 9, CannotSendEmail, CannotSetDefaultName, WrongPlayerName,
     WrongEmailFormat, EmailAlreadyRegistered, WrongPasswordFormat, PasswordConfirmFailed, EmailNotRegistered,
     WrongPassword, WrongOldPassword, NoSuchPlayerID, FacebookTokenNotVerified, FacebookIdNotEqual,
     FacebookAccoundNotExist, FacebookIDAlreadyUsed, GameCenterNotVerified = 28, GameCenterAccountNotExist,
     GameCenterIDAlreadyUsed, InvalidUpdateVersion, VKTokenNotVerified, VKIdNotEqual, VKAccoundNotExist,
     VKIDAlreadyUsed, AccountAlreadyConnectedToAnotherFacebookID, AccountAlreadyConnectedToAnotherVKID,
     AccountAlreadyConnectedToAnotherGameCenterID, WrongCharacterName, YouAccountBanned, AlreadyDisconnected,
     BattleFound, NoSuchZlID, InvalidZlTimestamp, ZelmoraIdAlreadyUsed, AccountAlreadyConnectedToAnotherZelmoraId,
     AppleUserAlreadyRegisteredWithSameId = 50, AppleUserAccountDoesNotExist, AppleUserAlreadyLinkedAnotherAccount,
     AppleIdentityTokenIsNotValid, AppleIdentityTokenExpired, AppleAuthorizationCodeIsNotValid,
     AppleAuthorizationCodeExpired, TokenIsExpired = 69, TokenIsNotValid, GameCenterDeprecated, VkDeprecated,
     InternalServerError = 500)

}

using namespace ZR_Core::Enums;
