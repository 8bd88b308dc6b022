#pragma once

#include "game/data/kinds/Metagame.h"

/// Whether players raise such a building. The others stay as they are.
bool HasLevels(VillageBuildingType type);
