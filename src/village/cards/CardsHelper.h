#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/balance/Cards.h"

struct CardsHelper {
    /// So many of each quality, at most so many of one type.
    static BXList<ZR_Core::AddingCardSettings> GetRandomCards(const BXDictionary<CardQuality, int32_t>& cardsByQuality,
                                                              int32_t maxCountOfOneType);
};
