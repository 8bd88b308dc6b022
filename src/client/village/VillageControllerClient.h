#pragma once

#include "village/buildings/VillageController.h"

/// The village as its player sees it.
class VillageControllerClient : public VillageController {
public:
    using VillageController::VillageController;

    bool BlessingStarted = false; ///< and he hasn't been told yet: whoever tells him sets it back
    void StartFreeBlessing(int32_t blessingHours) override {
        VillageController::StartFreeBlessing(blessingHours);
        BlessingStarted = true;
    }
};
