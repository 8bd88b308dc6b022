#pragma once

#include "app/texts/StringExt.h"
#include "base/Enum.h"

/// The options that context menus offer for a player. Designers define their order, and each screen leaves out those
/// that aren't available.
ENUM(ContextItemType, int32_t, AddFriend, RemoveFriend, AddInBattleGroup, SendMail, AddAdressess, RemoveAdressess,
     ShowStatistick, BanPlayer, CautionPlayer, BanMessage, AddToBlackList = 100, RemoveFromBlackList,
     InviteToBattleGroup, BattleHistory = 200, IncreaseClanMemberRank = 300, DecreaseClanMemberRank,
     RemovePlayerFromClan, TransferClanLeader, InviteToClan, OpenProfile = 400, LeaveGroup, CreateGroup, KickFromGroup,
     AssignGroupAdmin, CancelBattleGroupInvite)

/// The text of the option. Its ID says "content" where "context" is meant.
inline std::string GetContentItemName(ContextItemType type) {
    return StringExt::Translate("lbl_content_" + base::EnumText(type));
}
