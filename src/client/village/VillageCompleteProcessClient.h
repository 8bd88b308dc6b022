#pragma once

#include "client/village/CompleteProcessPopupType.h"
#include "client/village/Forward.h"
#include "game/data/records/Bonuses.h"

/// What has been completed in the village, and waits to be told in a pop-up.
class VillageCompleteProcessClient : public base::Object {
public:
    void Init(VillageSessionClient& session, VillageControllerClient& village) {}
    void DeInit() {}

    void ShowBonusTaken(const ZR_Core::BonusTransmitterDesc& bonus) {}
    /// Takes back the first one of the type whose argument of that number is the value, and hides those that are shown.
    void RemoveMessageByValue(int32_t value, int32_t argumentNumber, CompleteProcessPopupType type) {}
};
