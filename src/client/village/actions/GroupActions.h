#pragma once

#include "client/village/actions/PlayerAction.h"

namespace ZR_Client::UI::Common {
class SelectedStorage;
}

// The group with which the player joins battles.
namespace PlayerActions {

void CreateNewBattleGroup();
void LeaveBattleGroup();
bool IsGroupAdmin();
/// The number of players who would join a battle now, including the player. Members who have closed their game aren't
/// waited for.
int32_t OnlineGroupSize();
bool IsGroupMemberOffline(int32_t account);
/// Sends the arenas and the battle mode of the group.
void SendCmdChangeArenaTypeBattleGroup(ZR_Client::UI::Common::SelectedStorage& selection);
/// Reports that the player is no longer ready. `accountID` is the player's own.
void LeaveFromBattleGroupQueue(int32_t accountID, int32_t battleGroupID);

// Only for the group's leader. These functions do nothing if the member has already left.
Task<> ExpelBattleGroupMember(int32_t accountID, base::CancellationToken token);
Task<> SetBattleGroupAdmin(int32_t accountID, base::CancellationToken token);

// Invitations that the player sends and receives.
void InviteToBattleGroup(int32_t accountID, std::string playerName);
void CancelInviteInBattleGroup(int32_t invitedAccountID);
void AcceptInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID);
void RejectInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID);

}
