#pragma once

#include "async/Task.h"

/// Plays adverts. Registered as SingletonManual of this interface.
struct IAdverts {
    virtual ~IAdverts() = default;
    /// True if the player has earned the reward.
    virtual Duskel::Async::Task<bool> ShowAdAsync() = 0;
    /// Mutes the adverts, not the game.
    virtual void SetApplicationMuted(bool isMuted) = 0;

    /// True while an advert is playing; no other may start until it ends.
    static inline bool IsPlaying = false;
};
