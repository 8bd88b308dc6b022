#pragma once

#include "async/Task.h"
#include "core/utils/Singleton.h"
#include "game/data/kinds/Metagame.h"

namespace ZR_Client {

/// Where the player is, as the connections see it. Registered in SingletonManual<IClientWorkflow>.
struct IClientWorkflow {
    virtual ~IClientWorkflow() = default;
    /// The connection to the village's host may go without a word to the player.
    virtual bool CanHiddenDisconnectFromHost() const = 0;
    virtual Duskel::Async::FireAndForget BeginLoadVillage(bool afterBattle) = 0;

    // A battle on a host.

    /// The host has let the player in.
    virtual void LoadMultiplayerBattle(ArenaType arena) {}
    /// The battle is complete, and he may see it.
    virtual void GameShow() {}
};

}
