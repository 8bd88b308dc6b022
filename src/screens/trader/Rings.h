#pragma once

#include "screens/shared/items/Wearables.h"

/// The VIP rings: the store has some for each VIP status. The first one of each status is free.
struct Rings {
    static std::vector<Wearable> GetOwnedRings();
    static std::vector<Wearable> GetStoreRings();
};
