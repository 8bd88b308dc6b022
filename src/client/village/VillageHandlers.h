#pragma once

#include "protocol/core/CmdEventHandler.h"
#include "protocol/metagame/Account.h"

// Handlers for messages that the village host sends on its own. The handlers for its answers to the player's actions
// are next to those, in client/village/actions/.

namespace ZR_MultiplayerCore {

/// Registers the handlers for messages about the village. Messages that other code waits for have a class next to the
/// message or here.
struct VillageHandlers {
    static void Register();
};

struct CmdAllEpisodesOpened : CmdEventHandler<CmdAllEpisodesOpenedDesc> {};
/// From the master server.
struct CmdChangeEmailAnswer : CmdEventHandler<CmdChangeEmailAnswerDesc> {
    void Execute() override;
};

}
