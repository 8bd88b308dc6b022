#pragma once

#include "core/utils/Singleton.h"

/// Controls the player's search for a battle, alone or in a group. Registered in SingletonManual<IBattleSearch>.
struct IBattleSearch {
    virtual ~IBattleSearch() = default;
    virtual bool IsSearchingForBattle() const = 0;
    /// True once all players are ready. Then the battle starts, even if the player's group changes.
    virtual bool IsBattleStarting() const = 0;
    /// Ends the search immediately, and changes nothing in the group.
    virtual void StopSearchForBattle() = 0;
    /// True while the player is searching for a battle or waiting for the group to get ready.
    virtual bool IsAnyControllerInProcess() const = 0;
    /// Leaves the lobby's queue or, if the others in the group aren't ready yet, stops being ready.
    virtual void LeaveAnyBattleQueue() = 0;
    /// Starts a search with the selected arenas. In a group, waits first until all members are ready. If the player is
    /// already in a battle, calls LeaveAnyBattleQueue instead, so that the group doesn't wait for them.
    virtual void StartBattleLobby() = 0;
    /// Stops waiting for the members of the group.
    virtual void StopBattleGroupReadyControllerTry() = 0;
};
