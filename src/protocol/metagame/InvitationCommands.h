#pragma once

#include "base/DateTime.h"
#include "base/Decimal.h"
#include "core/collections/BXList.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Friends from social networks that a player has invited to the game.

namespace ZR_MultiplayerCore {

struct CmdInvitedSocialFriendsDesc : CmdDesc {
    BXList<base::Decimal> InvitesFacebook; ///< user IDs
    BXList<base::Decimal> InvitesVK;
    WIRE_RECORD(CmdInvitedSocialFriendsDesc)
};
struct CmdInvitedSocialFriendsAnswerDesc : CmdDesc {
    int32_t InvitesCount = 0; ///< in total
    WIRE_RECORD(CmdInvitedSocialFriendsAnswerDesc)
};
struct CmdInvitedSocialFriendsAnswer : CmdEventHandler<CmdInvitedSocialFriendsAnswerDesc> {};

struct CmdUpdateVKInviteFriendsCountDesc : CmdDesc {
    int32_t Count = 0; ///< friends from VK that the player has invited so far
    base::DateTime UpdateTime;
    WIRE_RECORD(CmdUpdateVKInviteFriendsCountDesc)
};

}
