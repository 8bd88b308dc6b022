#pragma once

#include "screens/shared/items/Wearables.h"

/// The player's rings, and those in the store. Higher titles unlock more of them.
struct Rings {
    static std::vector<Wearable> GetOwnedRings();
    static std::vector<Wearable> GetStoreRings();
};
