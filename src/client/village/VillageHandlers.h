#pragma once

#include "protocol/core/CmdEventHandler.h"
#include "protocol/metagame/Account.h"

namespace ZR_MultiplayerCore {

/// Registers handlers for messages about the player's village and account. Their classes are in VillageHandlers.cpp, in
/// client/village/actions/ and next to the messages.
struct VillageHandlers {
    static void Register();
};

// These two handlers are here because other code subscribes to them.

struct CmdAllEpisodesOpened : CmdEventHandler<CmdAllEpisodesOpenedDesc> {};
/// Saves the new e-mail address in the profile.
struct CmdChangeEmailAnswer : CmdEventHandler<CmdChangeEmailAnswerDesc> {
    void Execute() override;
};

}
