#pragma once

#include "village/TestBattle.h"

/// Returns a battle with the player's current heroes, which is randomly won or lost, with everything that it would
/// bring.
TestBattle DrawBattle(const VillageSessionBase& village);
