#pragma once

#include "village/session/VillageSessionDesc.h"

// Designers sometimes remove balance entries of things that players have. Villages are loaded without these things, so
// that no other code has to check whether an item has a recipe. The host keeps them, and the player gets them back when
// their entries return.

/// Removes everything from the village whose entry is missing from the balance, and returns it.
VillageSessionDesc RemoveUnknownEntries(VillageSessionDesc& village);
void RestoreUnknownEntries(VillageSessionDesc& village, const VillageSessionDesc& lost);
