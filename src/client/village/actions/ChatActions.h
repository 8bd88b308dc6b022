#pragma once

#include "base/DateTime.h"
#include "client/village/actions/PlayerAction.h"
#include "game/data/kinds/ChatChannels.h"

// The player's chat messages, and the actions of moderators.
namespace PlayerActions {

/// Sends a message to the chat of the region, the group or the clan.
void SendChatMessage(ChatChannelType channelType, int32_t channelID, std::string text);
/// Shares a battle in the region's chat.
Task<> SharedReplay(std::string message, int32_t battleID);
/// Shares a battle in the chat of the player's group.
void ShareReplayWithGroup(std::string message, int32_t battleID);

void BanPlayerChat(int32_t accountID, base::DateTime banEndDate);
void BanRegionalChatMessage(int32_t messageID);
void CautionPlayerChat(int32_t accountID, std::string playerName);

}
