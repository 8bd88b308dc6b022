#pragma once

#include "village/session/VillageSessionDesc.h"

// Designers take things out of the balance that players have. A village begins without them, so that nobody in it has
// to ask whether an item has a recipe. The host keeps them, and the player has them again with their entries.

/// Takes out of the village what the balance lacks, and returns it.
VillageSessionDesc SetAsideLostThings(VillageSessionDesc& village);
void PutBackLostThings(VillageSessionDesc& village, const VillageSessionDesc& lost);
