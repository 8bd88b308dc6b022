#pragma once

#include "game/data/kinds/Metagame.h"

#include <string>
#include <vector>

/// The arenas that a player unlocks at a new level, and the texts that announce it as the village's new level.
struct LevelUnlocks {
    static std::vector<ArenaType> GetUnlockedArenas(int32_t level, int32_t previousLevel);
    /// "Your village has reached level 2. New arena: Lindisfarne."
    static std::string GetLevelText(int32_t level, int32_t previousLevel);
    /// The text for the level that the player reaches with `fame` more points. Empty if the level stays the same.
    static std::string GetFameText(int32_t fame);
};
