#pragma once

#include "base/Enum.h"

/// The pages of the chat window.
ENUM(ChatChannelType, int32_t, Undefined, Region, BattleGroup = 3, ChatRules, BlackList, Clan, FriendList)
