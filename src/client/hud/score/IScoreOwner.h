#pragma once

#include "app/effects/FlyTextEffects.h"

/// What the feed of a battle needs of the score beside it: the ways there, for what the player gains. There is none
/// while the score doesn't show such gains. Who sends something adds its effects.
struct IScoreOwner {
    virtual ~IScoreOwner() = default;
    using Flight = FlyTextEffects::Flight;
    virtual std::optional<Flight> FlightOfValor() const = 0;
    virtual std::optional<Flight> FlightOfDrakkars() const = 0;
};
