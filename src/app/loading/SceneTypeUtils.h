#pragma once

#include "core/collections/BXList.h"
#include "game/data/kinds/Metagame.h"

#include <optional>
#include <string>

/// Each level of the game is a scene: the player's village, or an arena.
ENUM(SceneType, int32_t, PlayerVillage, Trollheim, Lindisfarne, Paris, Breendalen, Nemeton, TestingRoom, Ting)

struct SceneTypeUtils {
    /// Throws for a number that is no scene.
    static bool IsBattleScene(SceneType sceneType);
    /// All arenas.
    static BXList<SceneType> BattleSceneTypes();
    /// Whether only developers see the scene, and players can't go there.
    static bool IsDevelopmentScene(SceneType sceneType) {
        return sceneType == SceneType::TestingRoom || sceneType == SceneType::Ting;
    }
    static bool IsDisabled(SceneType sceneType) { return IsDevelopmentScene(sceneType); }

    // Each scene has three forms: as designers make it, as the client loads it, and as hosts do. Throw for a number
    // that is no scene.

    static std::string SourceSceneName(SceneType sceneType);
    static std::string OptimizedSceneName(SceneType sceneType) { return SourceSceneName(sceneType) + "_optimized"; }
    static std::string HostSceneName(SceneType sceneType) { return SourceSceneName(sceneType) + "_Host"; }
    static std::optional<SceneType> TryGetSceneTypeBySourceSceneName(std::string_view name);
    static std::optional<SceneType> TryGetSceneTypeByOptimizedSceneName(std::string_view name);
    static std::optional<SceneType> TryGetSceneTypeByHostSceneName(std::string_view name);
    /// Finds a type by what ToSceneName gives.
    static std::optional<SceneType> TryGetSceneTypeByName(std::string_view name) {
        return TryGetSceneTypeByOptimizedSceneName(name);
    }

    /// Throws for a set of arenas.
    static SceneType ToSceneType(ArenaType arenaType);
    /// What the scene and its archive are called: "player_village_optimized".
    static std::string ToSceneName(SceneType sceneType) { return OptimizedSceneName(sceneType); }
    static std::string ToSceneName(ArenaType arenaType) { return ToSceneName(ToSceneType(arenaType)); }
};
