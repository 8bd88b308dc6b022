#pragma once

#include "async/Task.h"
#include "core/utils/Singleton.h"
#include "game/data/metagame/BattleResults.h"

#include <optional>

namespace ZR_Client {

/// Where the player is, as the connections see it. Registered in SingletonManual<IClientWorkflow>.
struct IClientWorkflow {
    virtual ~IClientWorkflow() = default;
    /// The connection to the village's host may go without a word to the player.
    virtual bool CanHiddenDisconnectFromHost() const = 0;
    virtual Duskel::Async::FireAndForget BeginLoadVillage(bool afterBattle) = 0;
    /// Whether a battle on this device or a replay can begin. Who waits for a battle with others is told why not.
    virtual bool MayBegin() const { return true; }

    /// From the village, as the player has chosen. Training takes exactly one arena; the others are those that he has
    /// chosen last. Where there are raids, a battle with others needs one.
    virtual void StartBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode,
                             std::optional<int32_t> raidProgressId = {}) {}

    // A battle with others.

    /// Starts a battle with his group, if he has one, or else alone, as he has chosen last.
    virtual void StartBattleLobby() {}
    virtual void StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) {}
    /// The host has let the player in.
    virtual void LoadMultiplayerBattle(ArenaType arena) {}
    /// The battle is complete, and he may see it.
    virtual void GameShow() {}
};

}
