#pragma once

#include "base/Enum.h"

/// The mode of the ShowCards board, which is the board's second argument. The first argument is a CardAction, which is
/// called when the player collects, buys or uses a card. The arguments after the mode are:
///
///     CardsUnpack, CardsRecived   a list of CardDesc that the player has received, with or without unpacking them
///     CardStoreInfo               a card that is for sale
///     CardInventoryInfo           a card of the player, and whether it is shown at the trader
///     CardContextItemInfo         settings and quality of a card that the player doesn't have, and whether it is shown
///                                 at the trader; there is no callback
///
/// Nothing uses CardsRecived at the moment.
ENUM(CardPanelState, int32_t, CardsUnpack, CardsRecived, CardStoreInfo, CardInventoryInfo, CardContextItemInfo)
