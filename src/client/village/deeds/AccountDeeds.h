#pragma once

#include "client/village/deeds/Deed.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "protocol/metagame/Account.h"

// The player's name, looks and habits, and how he logs in. The host's answers come with VillageEvents.
namespace Deeds {

void ChangePassword(std::string_view oldPassword, std::string newPassword, std::string_view confirmation);
void LinkMail(std::string mail, std::string password);
void ForgotPassword(std::string mail);
void DeleteAccount(ZR_MultiplayerCore::AccountDeletionReason reason);

void ChangeName(std::string newName);
void ChangeAvatar(AvatarType type, std::string avatarUrl = "");
void ChangeInputType(InputType type);
void ChangeCameraInputType(CameraInputType type);

}
