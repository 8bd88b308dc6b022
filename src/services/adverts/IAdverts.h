#pragma once

#include "async/Task.h"

/// Plays adverts. Registered as SingletonManual of this interface.
struct IAdverts {
    virtual ~IAdverts() = default;
    /// Whether the player has earned the reward.
    virtual Duskel::Async::Task<bool> ShowAdAsync() = 0;
    virtual void SetApplicationMuted(bool isMuted) = 0;

    /// Whether the player watches one now. Until the end there mustn't be others.
    static inline bool IsPlaying = false;
};
