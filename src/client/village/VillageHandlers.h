#pragma once

#include "protocol/core/CmdEventHandler.h"
#include "protocol/metagame/Account.h"

// What the client does when the host of its village says something by himself. His answers to deeds stand with them, in
// client/village/deeds/.

namespace ZR_MultiplayerCore {

/// The client understands messages about the village. Those that others wait for have a class beside their message, or
/// here.
struct VillageHandlers {
    static void Register();
};

struct CmdAllEpisodesOpened : CmdEventHandler<CmdAllEpisodesOpenedDesc> {};
/// From the master server.
struct CmdChangeEmailAnswer : CmdEventHandler<CmdChangeEmailAnswerDesc> {
    void Execute() override;
};

}
