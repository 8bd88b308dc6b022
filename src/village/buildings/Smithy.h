#pragma once

#include "village/buildings/VillageBuilding.h"

/// Smiths forge items from materials and silver.
class Smithy : public VillageBuilding {
public:
    Smithy() : VillageBuilding(VillageBuildingType::Smithy) {}

    ActionNative<const EquipmentItemDesc&> EventItemCreated;

    /// Finished items that wait for room.
    int32_t NotFinishedBecauseOfSlots() const;
    void ReduseProcessTime(int32_t processIndex, int32_t seconds);
};
