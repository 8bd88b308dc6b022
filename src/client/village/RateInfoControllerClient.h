#pragma once

#include "client/village/Forward.h"

/// What others think of the player after a battle.
class RateInfoControllerClient : public base::Object {
public:
    void Init(VillageSessionClient& session) {}
    void DeInit() {}
};
