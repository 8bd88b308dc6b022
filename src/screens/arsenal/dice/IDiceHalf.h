#pragma once

#include "screens/shared/halves/Halves.h"

/// What the page of dice asks of its half.
struct IDiceHalf : IArsenalCharacterSubpanel {
    virtual bool IsOtherPlayer() const = 0;
    /// What is known of that player's heroes. None for the player's own.
    virtual base::Ref<HeroesOfPlayer> OthersHeroes() const = 0;
};
