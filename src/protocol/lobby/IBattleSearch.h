#pragma once

#include "core/utils/Singleton.h"

/// The player's way into a battle with others, as far as news of his battle group end it. Registered in
/// SingletonManual<IBattleSearch>.
struct IBattleSearch {
    virtual ~IBattleSearch() = default;
    virtual bool IsSearchingForBattle() const = 0;
    virtual void StopSearchForBattle() = 0;
    /// True while the player searches, or waits for his group to get ready.
    virtual bool IsAnyControllerInProcess() const = 0;
    virtual void LeaveAnyBattleQueue() = 0;
    /// Waits for his group once more.
    virtual void StartBattleLobby() = 0;
    /// His group doesn't wait for its members any more.
    virtual void StopBattleGroupReadyControllerTry() = 0;
};
