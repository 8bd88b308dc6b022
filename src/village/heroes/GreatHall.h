#pragma once

#include "village/buildings/VillageBuilding.h"

/// Where heroes are hired.
class GreatHall : public VillageBuilding {
public:
    GreatHall() : VillageBuilding(VillageBuildingType::GreatHall) {}
};
