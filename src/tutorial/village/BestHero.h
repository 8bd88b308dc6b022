#pragma once

#include "game/data/records/CharacterRecords.h"

/// The strongest of the player, with whom lessons about a hero are held. Throws ArgumentOutOfRangeException when he has
/// nobody.
ZR_Core::CharacterDesc& BestHero();
