#pragma once

#include "game/data/records/CharacterRecords.h"

/// The player's strongest hero, who is used in lessons about heroes. Throws ArgumentOutOfRangeException if the player
/// has none.
ZR_Core::CharacterDesc& BestHero();
