#pragma once

#include "app/effects/FlyTextEffects.h"

/// The score of a battle, for the messages of the feed: what the player has gained flies from a message to the score.
/// Each function returns the target and speed of such a flight, or nullopt while the score doesn't show this gain. The
/// message adds its own effects.
struct IScoreOwner {
    virtual ~IScoreOwner() = default;
    using Flight = FlyTextEffects::Flight;
    virtual std::optional<Flight> ValorFlight() const = 0;
    virtual std::optional<Flight> DrakkarFlight() const = 0; ///< for a ship that the player has burned
};
