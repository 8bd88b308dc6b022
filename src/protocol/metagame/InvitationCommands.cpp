/*
 * Describes the wire fields of the messages that report and count a player's invited Facebook and
 * VK friends.
 */
#include "protocol/metagame/InvitationCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdInvitedSocialFriendsDesc, Base<CmdDesc>, InvitesFacebook, InvitesVK)
DESCRIBE_WIRE(CmdInvitedSocialFriendsAnswerDesc, Base<CmdDesc>, InvitesCount)
DESCRIBE_WIRE(CmdUpdateVKInviteFriendsCountDesc, Base<CmdDesc>, Count, UpdateTime)

}
