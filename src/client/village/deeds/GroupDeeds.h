#pragma once

#include "client/village/deeds/Deed.h"

namespace ZR_Client::UI::Common {
class SelectedStorage;
}

// The group with which the player goes into battles.
namespace Deeds {

void CreateNewBattleGroup();
void LeaveBattleGroup();
bool IsGroupAdmin();
/// How many would go into battle with the player now, himself included. Nobody waits for who has closed his game.
int32_t CompanionsHere();
bool IsCompanionAway(int32_t account);
/// Where it fights, and how.
void SendCmdChangeArenaTypeBattleGroup(ZR_Client::UI::Common::SelectedStorage& selection);
/// The player isn't ready any more.
void LeaveFromBattleGroupQueue(int32_t accountID, int32_t battleGroupID);

// Only for the one who leads it. Who has left it already is no error.
Task<> ExpelBattleGroupMember(int32_t accountID, base::CancellationToken token);
Task<> SetBattleGroupAdmin(int32_t accountID, base::CancellationToken token);

// Invitations that he sends, and those that he gets.
void InviteToBattleGroup(int32_t accountID, std::string playerName);
void CancelInviteInBattleGroup(int32_t invitedAccountID);
void AcceptInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID);
void RejectInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID);

}
