#pragma once

#include "village/buildings/VillageController.h"

/// The village as the player sees it.
class VillageControllerClient : public VillageController {
public:
    using VillageController::VillageController;

    bool BlessingStarted = false; ///< true from its start until the player closes the message about it
    void StartFreeBlessing(int32_t blessingHours) override {
        VillageController::StartFreeBlessing(blessingHours);
        BlessingStarted = true;
    }
};
