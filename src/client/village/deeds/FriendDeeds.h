#pragma once

#include "client/village/deeds/Deed.h"
#include "protocol/metagame/FriendCommands.h"

namespace ZR_MultiplayerCore {
struct CmdGetPlayerStatisticInfoAnswerDesc;
struct CmdUpdatePlayerStatisticAnswerDesc;
}

// Friends, the black list, and what players can see of each other.
namespace Deeds {

// ---- Search. Whoever wants to know follows the answers: CmdFindFriendsByNameAnswer and the like.

void GetFriendsByName(std::string symbols);
void GetFriendsByLastBattle();
void GetFriendInfoByIDs(BXList<int32_t> accountIDs, ZR_MultiplayerCore::FriendListType listType);

// ---- Friendship

bool CanAddFriend(int32_t accountID);
bool CanAddFriend(bool canBeInvited, int32_t accountID);
bool CanAddFriend(const ExtendedPlayerInfo& player);
/// Accepts when he has asked first.
void InviteFriend(int32_t accountID);
void AddFriendFromClient(int32_t accountID);
void RejectFriend(int32_t accountID);
void RemoveFriendFromClient(int32_t accountID, const std::string& playerName);
void UpdateVKInviteFriendsCount(); ///< one more

// ---- The black list

void AddToBlackList(int32_t accountID);
void RemoveFromBlackList(int32_t accountID);

// ---- What they show

void GetPlayerInfo(int32_t accountID);
Task<base::Ref<ZR_MultiplayerCore::CmdGetPlayerStatisticInfoAnswerDesc>>
GetPlayerStatisticInfo(int32_t accountID, base::CancellationToken token);
Task<base::Ref<ZR_MultiplayerCore::CmdUpdatePlayerStatisticAnswerDesc>>
UpdatePlayerStatistic(int32_t playerID, base::CancellationToken token);
/// None before the first.
const base::Ref<ZR_MultiplayerCore::CmdUpdatePlayerStatisticAnswerDesc>& LastPlayerStatisticAnswer();

}
