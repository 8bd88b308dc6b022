#pragma once

#include "client/village/Forward.h"

/// Draws the player's attention to his tasks.
class TaskControllerClient : public base::Object {
public:
    void Init(VillageSessionClient& session) {}
    void DeInit() {}
};
