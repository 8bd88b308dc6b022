#pragma once

#include "game/data/kinds/Metagame.h"

#include <string>
#include <vector>

/// What opens to the player with a higher level of his village.
struct Openings {
    static std::vector<ArenaType> ArenasOfLevel(int32_t level, int32_t before);
    /// "Your village reaches level 2. New arena: Lindisfarne."
    static std::string OfLevel(int32_t level, int32_t before);
    /// What the level opens that so much more fame brings. Empty when it brings none.
    static std::string OfFame(int32_t fame);
};
