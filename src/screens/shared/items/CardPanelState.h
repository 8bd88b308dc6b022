#pragma once

#include "base/Enum.h"

/// The mode of the ShowCards board. The board's first argument is a CardAction, which is called when the player
/// collects, buys or uses a card. The second argument is the mode, and the others depend on it:
///
///     CardsUnpack, CardsRecived   a list of CardDesc that the player has received, with or without unpacking them
///     CardStoreInfo               a card that is for sale
///     CardInventoryInfo           a card of the player, whether it is shown at the trader, and the ID of the hero who
///                                 would use it, if there is one
///     CardContextItemInfo         settings and quality of a card that the player doesn't have, and whether it is shown
///                                 at the trader; the first argument is null
///
/// Nothing uses CardsRecived at the moment.
ENUM(CardPanelState, int32_t, CardsUnpack, CardsRecived, CardStoreInfo, CardInventoryInfo, CardContextItemInfo)
