#pragma once

#include "ui/boards/ZRMessageBoardPanel.h"

/// What the player writes with the link to a recorded battle. Whoever asks makes one, hands it to the board ShareReplay
/// as its only argument, and reads it when the player has said yes.
struct ShareReplayMessageBoardSettings final : ZRMessageBoardPanelSettings {
    std::string ShareMessage;
    RECORD(ShareReplayMessageBoardSettings)
};
