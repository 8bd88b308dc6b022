#pragma once

#include "app/effects/FlyTextEffects.h"

/// The score in the battle's header. When a message in the feed shows a gain, a copy of the gain flies to the score.
/// The functions return the target and speed of this animation, or nullopt if the score doesn't show this kind of gain.
struct IScoreOwner {
    virtual ~IScoreOwner() = default;
    using Flight = FlyTextEffects::Flight;
    virtual std::optional<Flight> ValorFlight() const = 0;
    virtual std::optional<Flight> DrakkarFlight() const = 0; ///< for a ship that the player has burned
};
