#pragma once

#include "game/data/kinds/Metagame.h"

#include <string>
#include <vector>

/// Everything that a higher village level unlocks.
struct LevelUnlocks {
    static std::vector<ArenaType> GetUnlockedArenas(int32_t level, int32_t previousLevel);
    /// "Your village reaches level 2. New arena: Lindisfarne."
    static std::string GetLevelText(int32_t level, int32_t previousLevel);
    /// Returns what is unlocked by the level that the player reaches with `fame` more. Empty if there is no new level.
    static std::string GetFameText(int32_t fame);
};
