#pragma once

#include <cstdint>

/// How strong the heroes on the player's ship are together, with what they wear.
int32_t PartyMetascore();
