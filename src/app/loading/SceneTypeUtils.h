#pragma once

#include "game/data/kinds/Metagame.h"

#include <string>

/// Each level of the game is a scene: the player's village, or an arena.
ENUM(SceneType, int32_t, PlayerVillage, Trollheim, Lindisfarne, Paris, Breendalen, Nemeton, TestingRoom, Ting)

struct SceneTypeUtils {
    /// Throws for a set of arenas.
    static SceneType ToSceneType(ArenaType arenaType);
    /// What the scene and its archive are called: "player_village_optimized".
    static std::string ToSceneName(SceneType sceneType);
    static std::string ToSceneName(ArenaType arenaType) { return ToSceneName(ToSceneType(arenaType)); }
};
