#pragma once

#include "base/Enum.h"

/// What the board ShowCards tells of, which is its second argument. The first one is called with a card when the player
/// takes, buys or uses it.
///
///     CardsUnpack, CardsRecived   the list of CardDesc that he has got: unpacked before his eyes, or at once
///     CardStoreInfo               a card that he can buy
///     CardInventoryInfo           one that he has, and whether the trader shows it
///     CardContextItemInfo         the settings and quality of one that he lacks, and the same; there is no callback
ENUM(CardPanelState, int32_t, CardsUnpack, CardsRecived, CardStoreInfo, CardInventoryInfo, CardContextItemInfo)
