#pragma once

#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// The player's raids.
class RaidController : public base::Object {
public:
    RaidProgressListDesc ProgressDesc;

    void Init(VillageSessionBase& villageSession, const RaidProgressListDesc& progressDesc) {
        ProgressDesc = progressDesc;
    }
    void DeInit() { ProgressDesc = {}; }
    void SetCurrentRaidProgress(int32_t raidBalanceID) { ProgressDesc.CurrentRaidProgressDescID = raidBalanceID; }
};
