#pragma once

#include "game/data/metagame/ChatMessages.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The chat channels of the player's region, battle group and clan. The host sends new messages as ChatMessageContainer.

namespace ZR_MultiplayerCore {

// ---- Messages

struct CmdLoadChannelChatAnswerDesc : CmdResponseDesc {
    BXList<ZR::MetagameService::Chats::ChatMessageDto> Messages;
    WIRE_RECORD(CmdLoadChannelChatAnswerDesc)
};
struct CmdLoadChannelChatDesc : CmdJsonRequestDesc<CmdLoadChannelChatAnswerDesc> {
    int32_t ChannelID = 0;
    int32_t PlayerID = 0;
    ZR::MetagameService::Chats::ChannelType ChannelType{};
    RECORD(CmdLoadChannelChatDesc)
};
struct CmdLoadChannelChatAnswer : CmdEventHandler<CmdLoadChannelChatAnswerDesc> {};

struct CmdSendChannelChatMessageDesc : CmdDesc {
    int32_t ChannelID = 0;
    std::string Text;
    WIRE_RECORD(CmdSendChannelChatMessageDesc)
};

// ---- Links to replays

struct CmdShareReplayChannelChatDesc : CmdDesc {
    int32_t BattleID = -1;
    std::string Message;
    int32_t ChannelID = -1;
    WIRE_RECORD(CmdShareReplayChannelChatDesc)
};
struct CmdShareReplayRegionChatAnswerDesc : CmdResponseDesc {
    /// Only shows whether the replay was shared: if not, this time is in the past. The client itself calculates how
    /// long the player has to wait.
    base::DateTime ReplayRegionChatTimeout;
    WIRE_RECORD(CmdShareReplayRegionChatAnswerDesc)
};
/// Shares a replay with the whole region. Afterwards, the player has to wait before sharing another one.
struct CmdShareReplayRegionChatRequestDesc : CmdRequestDesc<CmdShareReplayRegionChatAnswerDesc> {
    int32_t BattleID = 0;
    std::string Message;
    WIRE_RECORD(CmdShareReplayRegionChatRequestDesc)
};

// ---- For moderators

struct CmdBanMessageDesc : CmdDesc {
    int32_t MessageId = 0;
    WIRE_RECORD(CmdBanMessageDesc)
};
struct CmdBanPlayerDesc : CmdDesc {
    int32_t AccountID = 0;
    base::DateTime BanEndDate;
    WIRE_RECORD(CmdBanPlayerDesc)
};
struct CmdCautionPlayerDesc : CmdDesc {
    int32_t AccountID = 0;
    std::string PlayerName;
    WIRE_RECORD(CmdCautionPlayerDesc)
};

}
