#pragma once

#include "village/session/VillageSessionDesc.h"

// Designers sometimes remove balance entries of things that players have. Villages are loaded without these things, so
// that no other code has to check for missing entries. The host keeps the things, and the player gets them back when
// their entries return.

/// Removes all things without an entry in the balance from the village, and returns them.
VillageSessionDesc RemoveUnknownEntries(VillageSessionDesc& village);
void RestoreUnknownEntries(VillageSessionDesc& village, const VillageSessionDesc& lost);
