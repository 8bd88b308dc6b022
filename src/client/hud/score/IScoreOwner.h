#pragma once

#include "app/effects/FlyTextEffects.h"

/// What a battle's feed needs from the score beside it: the animations that carry the player's gains there. They are
/// not set while the score doesn't show such gains. The sender adds its own effects.
struct IScoreOwner {
    virtual ~IScoreOwner() = default;
    using Flight = FlyTextEffects::Flight;
    virtual std::optional<Flight> FlightOfValor() const = 0;
    virtual std::optional<Flight> FlightOfDrakkars() const = 0;
};
