#pragma once

#include "client/village/actions/PlayerAction.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "protocol/metagame/Account.h"

namespace ZR_Core {
struct AppleCredentialsData;
struct GameCenterData;
}

// The player's name, appearance, settings and logins. The host's answers raise VillageEvents.
namespace PlayerActions {

void ChangePassword(std::string_view oldPassword, std::string newPassword, std::string_view confirmation);
void LinkMail(std::string mail, std::string password);
void ForgotPassword(std::string mail);
// These connect the player's account with an account at another service, to which this device is already signed in.
void LinkFacebook(std::string id, std::string token);
void LinkGameCenter(ZR_Core::GameCenterData player);
void LinkApple(ZR_Core::AppleCredentialsData credentials);

void DeleteAccount(ZR_MultiplayerCore::AccountDeletionReason reason);

void ChangeName(std::string newName);
void ChangeAvatar(AvatarType type, std::string avatarUrl = "");
void ChangeInputType(InputType type);
void ChangeCameraInputType(CameraInputType type);

}
