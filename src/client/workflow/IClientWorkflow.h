#pragma once

#include "async/Task.h"
#include "core/utils/Singleton.h"
#include "game/data/metagame/Battles.h"

namespace ZR_Client {

/// Where the player is, as the connections see it. Registered in SingletonManual<IClientWorkflow>.
struct IClientWorkflow {
    virtual ~IClientWorkflow() = default;
    /// The connection to the village's host may go without a word to the player.
    virtual bool CanHiddenDisconnectFromHost() const = 0;
    virtual Duskel::Async::FireAndForget BeginLoadVillage(bool afterBattle) = 0;

    // A battle with others.

    /// With his group, if he has one, or else alone, as he has chosen last.
    virtual void StartBattleLobby() {}
    virtual void StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) {}
    /// The host has let the player in.
    virtual void LoadMultiplayerBattle(ArenaType arena) {}
    /// The battle is complete, and he may see it.
    virtual void GameShow() {}
};

}
