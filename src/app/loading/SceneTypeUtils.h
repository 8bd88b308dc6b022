#pragma once

#include "core/collections/BXList.h"
#include "game/data/kinds/Metagame.h"

#include <optional>
#include <string>

/// The levels of the game, each of which is a scene: the player's village and the arenas.
ENUM(SceneType, int32_t, PlayerVillage, Trollheim, Lindisfarne, Paris, Breendalen, Nemeton, TestingRoom, Ting)

struct SceneTypeUtils {
    /// Throws if the value is invalid.
    static bool IsBattleScene(SceneType sceneType);
    /// Returns all arenas.
    static BXList<SceneType> BattleSceneTypes();
    /// True if the scene is only for developers. The arena Ting isn't the building with this name.
    static bool IsDevelopmentScene(SceneType sceneType) {
        return sceneType == SceneType::TestingRoom || sceneType == SceneType::Ting;
    }
    static bool IsDisabled(SceneType sceneType) { return IsDevelopmentScene(sceneType); }

    // The names of a scene's three versions: the designers' source, the client's and the host's. Now only the client's
    // exists, and hosts use it, too. These functions throw if the value is invalid.

    static std::string SourceSceneName(SceneType sceneType);
    static std::string OptimizedSceneName(SceneType sceneType) { return SourceSceneName(sceneType) + "_optimized"; }
    static std::string HostSceneName(SceneType sceneType) { return SourceSceneName(sceneType) + "_Host"; }
    static std::optional<SceneType> TryGetSceneTypeBySourceSceneName(std::string_view name);
    static std::optional<SceneType> TryGetSceneTypeByOptimizedSceneName(std::string_view name);
    static std::optional<SceneType> TryGetSceneTypeByHostSceneName(std::string_view name);
    /// Finds the type for a name that ToSceneName returned.
    static std::optional<SceneType> TryGetSceneTypeByName(std::string_view name) {
        return TryGetSceneTypeByOptimizedSceneName(name);
    }

    /// Throws if the value is a set of arenas.
    static SceneType ToSceneType(ArenaType arenaType);
    /// Returns the name of the scene and its archive, such as "player_village_optimized".
    static std::string ToSceneName(SceneType sceneType) { return OptimizedSceneName(sceneType); }
    static std::string ToSceneName(ArenaType arenaType) { return ToSceneName(ToSceneType(arenaType)); }
};
