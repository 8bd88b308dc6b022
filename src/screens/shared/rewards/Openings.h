#pragma once

#include <cstdint>
#include <string>

/// What opens to the player with a higher level of his village, in words.
struct Openings {
    /// "Your village reaches level 2. New arena: Lindisfarne."
    static std::string OfLevel(int32_t level, int32_t before);
    /// What the level opens that so much more fame brings. Empty when it brings none.
    static std::string OfFame(int32_t fame);
};
