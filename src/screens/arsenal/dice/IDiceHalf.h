#pragma once

#include "screens/shared/halves/Halves.h"

/// What ArsenalCharacterStatsTab needs from its panel.
struct IDiceHalf : IArsenalCharacterSubpanel {
    virtual bool IsOtherPlayer() const = 0;
    /// The heroes of the player whose character is shown. Null for the local player.
    virtual base::Ref<HeroesOfPlayer> OthersHeroes() const = 0;
};
