#pragma once

#include "app/effects/FlyTextEffects.h"

/// The interface of a battle's score for the feed beside it: the animations that carry the player's gains there. They
/// are not set while the score doesn't show such gains. The sender adds its own effects.
struct IScoreOwner {
    virtual ~IScoreOwner() = default;
    using Flight = FlyTextEffects::Flight;
    virtual std::optional<Flight> ValorFlight() const = 0;
    virtual std::optional<Flight> DrakkarFlight() const = 0;
};
