#pragma once

#include "game/data/kinds/Metagame.h"

#include <string>
#include <vector>

/// The arenas that a higher village level unlocks, and the texts that announce the level.
struct LevelUnlocks {
    static std::vector<ArenaType> GetUnlockedArenas(int32_t level, int32_t previousLevel);
    /// "Your village reaches level 2. New arena: Lindisfarne."
    static std::string GetLevelText(int32_t level, int32_t previousLevel);
    /// Returns the text for the level that the player reaches with `fame` more, or an empty text if the level stays the
    /// same.
    static std::string GetFameText(int32_t fame);
};
