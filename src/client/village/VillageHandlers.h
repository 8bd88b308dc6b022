#pragma once

#include "protocol/core/CmdEventHandler.h"
#include "protocol/metagame/Account.h"

// Handlers for messages that the village host sends on its own. The handlers for its answers to the player's actions
// are next to those, in client/village/actions/.

namespace ZR_MultiplayerCore {

/// Registers the handlers for messages about the village. If other code subscribes to a message, the handler's class is
/// here or next to the message.
struct VillageHandlers {
    static void Register();
};

struct CmdAllEpisodesOpened : CmdEventHandler<CmdAllEpisodesOpenedDesc> {};
/// Saves the new address in the profile. The message comes from the master server.
struct CmdChangeEmailAnswer : CmdEventHandler<CmdChangeEmailAnswerDesc> {
    void Execute() override;
};

}
