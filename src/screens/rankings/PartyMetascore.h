#pragma once

#include <cstdint>

/// Returns the total strength of the characters on the player's ship, including their equipment.
int32_t PartyMetascore();
