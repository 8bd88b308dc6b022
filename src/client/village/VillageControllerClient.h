#pragma once

#include "village/buildings/VillageController.h"

class VillageControllerClient : public VillageController {
public:
    using VillageController::VillageController;

    bool BlessingStarted = false; ///< true from the start of a free blessing until the player closes its message
    void StartFreeBlessing(int32_t blessingHours) override {
        VillageController::StartFreeBlessing(blessingHours);
        BlessingStarted = true;
    }
};
