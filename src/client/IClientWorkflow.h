#pragma once

#include "async/Task.h"
#include "core/utils/Singleton.h"
#include "game/data/metagame/BattleResults.h"

#include <optional>

namespace ZR_Client {

/// The client's workflow, as the connections need it. Registered in SingletonManual<IClientWorkflow>.
struct IClientWorkflow {
    virtual ~IClientWorkflow() = default;
    /// True if the connection to the village host may end without a message to the player.
    virtual bool CanHiddenDisconnectFromHost() const = 0;
    virtual Duskel::Async::FireAndForget BeginLoadVillage(bool afterBattle) = 0;
    /// Whether a local battle or a replay can start. If the player is waiting for a battle with others, a message says
    /// why not.
    virtual bool CanStartBattle() const { return true; }

    /// Starts the battle that the player has chosen in the village. Training needs exactly one arena. Battles with
    /// others ignore `arenaTypes`, because the selection is already stored. For them, `raidProgressId` is the selected
    /// raid, and must be set if the player has unlocked raids.
    virtual void StartBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode,
                             std::optional<int32_t> raidProgressId = {}) {}

    // Battles with others.

    /// Searches for a battle with the arenas and the mode that the player's group has selected, once all members are
    /// ready. Players without a group search alone, with their own selection.
    virtual void StartBattleLobby() {}
    /// Starts the search immediately, without waiting for the player's group.
    virtual void StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) {}
    /// Called when the host has admitted the player.
    virtual void LoadMultiplayerBattle(ArenaType arena) {}
    /// Called when the battle is completely loaded and can be shown.
    virtual void GameShow() {}
};

}
