#pragma once

#include "client/village/actions/PlayerAction.h"
#include "protocol/metagame/FriendCommands.h"

namespace ZR_MultiplayerCore {
struct CmdGetPlayerStatisticInfoAnswerDesc;
struct CmdUpdatePlayerStatisticAnswerDesc;
}

// Friends, the blacklist, and the information that players can see about each other.
namespace PlayerActions {

// ---- Search. The results arrive as events, such as CmdFindFriendsByNameAnswer::EventExecute.

void GetFriendsByName(std::string searchText);
void GetFriendsByLastBattle();
void GetFriendInfoByIDs(BXList<int32_t> accountIDs, ZR_MultiplayerCore::FriendListType listType);

// ---- Friendship

/// False for friends, for players who have already been invited, and for those on the blacklist.
bool CanAddFriend(int32_t accountID);
/// `canBeInvited` comes from the player's ExtendedPlayerInfo.
bool CanAddFriend(bool canBeInvited, int32_t accountID);
bool CanAddFriend(const ExtendedPlayerInfo& player);
/// If the other player has already sent an invitation, it is accepted.
void InviteFriend(int32_t accountID);
/// Accepts an invitation.
void AddFriendFromClient(int32_t accountID);
void RejectFriend(int32_t accountID);
void RemoveFriendFromClient(int32_t accountID, const std::string& playerName);
void UpdateVKInviteFriendsCount(); ///< counts one more invited friend from VK, a social network

// ---- The blacklist

void AddToBlackList(int32_t accountID);
void RemoveFromBlackList(int32_t accountID);

// ---- Information about players

/// The answer arrives as CmdGetPlayerInfoAnswer::EventExecute.
void GetPlayerInfo(int32_t accountID);
Task<base::Ref<ZR_MultiplayerCore::CmdGetPlayerStatisticInfoAnswerDesc>>
GetPlayerStatisticInfo(int32_t accountID, base::CancellationToken token);
/// Loads the player's global rank.
Task<base::Ref<ZR_MultiplayerCore::CmdUpdatePlayerStatisticAnswerDesc>>
UpdatePlayerStatistic(int32_t playerID, base::CancellationToken token);
/// The last answer to UpdatePlayerStatistic, or null.
const base::Ref<ZR_MultiplayerCore::CmdUpdatePlayerStatisticAnswerDesc>& LastPlayerStatisticAnswer();

}
