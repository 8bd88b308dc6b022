#pragma once

#include "ui/boards/ZRMessageBoardPanel.h"

/// The message that is sent with the link to a replay. The caller creates it, passes it to the ShareReplay board as its
/// only argument and reads it when the player has confirmed.
struct ShareReplayMessageBoardSettings final : ZRMessageBoardPanelSettings {
    std::string ShareMessage;
    RECORD(ShareReplayMessageBoardSettings)
};
