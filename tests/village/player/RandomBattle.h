#pragma once

#include "village/TestBattle.h"

/// Makes up a finished battle of the player's current heroes. The winner, the rewards and the statistics are random.
TestBattle MakeRandomBattle(const VillageSessionBase& village);
