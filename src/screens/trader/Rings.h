#pragma once

#include "screens/shared/items/Wearables.h"

/// The rings of the village's great: the store has some for each status. The first one of a status costs nothing.
struct Rings {
    static std::vector<Wearable> OfPlayer();
    static std::vector<Wearable> OfStore();
};
