#pragma once

#include "village/Forward.h"

/// What things cost this player.
class StoreController : public base::Object {
public:
    void Init(::VillageController& controller) {}
    void DeInit() {}
};
