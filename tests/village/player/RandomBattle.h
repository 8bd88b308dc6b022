#pragma once

#include "village/TestBattle.h"

/// A battle of the player with those heroes whom he has, won or lost by chance, with all that it would bring him.
TestBattle DrawBattle(const VillageSessionBase& village);
