/*
 * Lists the fields of the chat commands for loading and sending messages, sharing replays and
 * moderating.
 */
#include "protocol/metagame/ChatCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

// The only request here that is described as a JsonObject. Its answer uses the binary format, so
// the two directions are encoded differently.
DESCRIBE(CmdLoadChannelChatDesc, Base<CmdJsonRequestDesc<>>, JsonObject, ChannelID, PlayerID, ChannelType)
DESCRIBE_WIRE(CmdLoadChannelChatAnswerDesc, Base<CmdResponseDesc>, Messages)
DESCRIBE_WIRE(CmdSendChannelChatMessageDesc, Base<CmdDesc>, ChannelID, Text)

DESCRIBE_WIRE(CmdShareReplayChannelChatDesc, Base<CmdDesc>, BattleID, Message, ChannelID)
DESCRIBE_WIRE(CmdShareReplayRegionChatRequestDesc, Base<CmdRequestDesc<>>, BattleID, Message)
DESCRIBE_WIRE(CmdShareReplayRegionChatAnswerDesc, Base<CmdResponseDesc>, ReplayRegionChatTimeout)

DESCRIBE_WIRE(CmdBanMessageDesc, Base<CmdDesc>, MessageId)
DESCRIBE_WIRE(CmdBanPlayerDesc, Base<CmdDesc>, AccountID, BanEndDate)
DESCRIBE_WIRE(CmdCautionPlayerDesc, Base<CmdDesc>, AccountID, PlayerName)

}
