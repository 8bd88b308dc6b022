#pragma once

#include "screens/shared/subpanels/Subpanels.h"

/// What ArsenalCharacterStatsTab needs from its panel.
struct IDiceSubpanel : IArsenalCharacterSubpanel {
    virtual bool IsOtherPlayer() const = 0;
    /// The heroes of the player whose character is shown. Null for the local player.
    virtual base::Ref<PlayerHeroes> OtherPlayerHeroes() const = 0;
};
