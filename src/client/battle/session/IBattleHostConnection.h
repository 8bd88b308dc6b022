#pragma once

#include "core/events/Event.h"

/// The connection to the host of a battle. It registers itself as SingletonManual<IBattleHostConnection>.
struct IBattleHostConnection {
    ActionNative<> EventDisconnected;

    virtual ~IBattleHostConnection() = default;
    /// The player goes back to his village.
    virtual void StopBattle() = 0;
};
