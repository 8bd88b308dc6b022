#pragma once

#include "app/effects/FlyTextEffects.h"

/// The score in the battle's header. The player's gains fly there from the messages in the feed. Each function returns
/// a flight, to which the message adds its effects, or nullopt if the score doesn't show this kind of gain.
struct IScoreOwner {
    virtual ~IScoreOwner() = default;
    using Flight = FlyTextEffects::Flight;
    virtual std::optional<Flight> ValorFlight() const = 0;
    virtual std::optional<Flight> DrakkarFlight() const = 0; ///< for a ship that the player has burned
};
