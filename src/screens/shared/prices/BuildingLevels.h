#pragma once

#include "game/data/kinds/Metagame.h"

/// True if players can upgrade this type of building.
bool HasLevels(VillageBuildingType type);
