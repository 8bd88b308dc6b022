/*
 * Converts between arenas, scene types and scene names, deriving all names from the enum's own
 * identifiers, so a new level needs no table here.
 */
#include "app/loading/SceneTypeUtils.h"

#include "base/Errors.h"

/// Arenas and their scenes have the same names.
SceneType SceneTypeUtils::ToSceneType(ArenaType arenaType) {
    // A combination of arenas has no single name that could be parsed, so it ends in the
    // exception.
    if (const auto sceneType = base::TryParseEnum<SceneType>(base::EnumName(arenaType))) return *sceneType;
    throw base::Exception("Invalid arena type : " + base::EnumText(arenaType));
}

bool SceneTypeUtils::IsBattleScene(SceneType sceneType) {
    // Without this check, an invalid number would count as a battle scene.
    if (base::EnumName(sceneType).empty()) throw base::Exception("Unknown scene type. " + base::EnumText(sceneType));
    return sceneType != SceneType::PlayerVillage;
}

BXList<SceneType> SceneTypeUtils::BattleSceneTypes() {
    return BX::Core::ToBXList(base::EnumValues<SceneType>()).FindAll(IsBattleScene);
}

std::string SceneTypeUtils::SourceSceneName(SceneType sceneType) {
    const std::string_view typeName = base::EnumName(sceneType);
    if (typeName.empty()) throw base::Exception("Unknown scene type. " + base::EnumText(sceneType));
    std::string name;
    // Puts an underscore before each capital except the first and makes it small: PlayerVillage
    // becomes "player_village".
    for (const char letter : typeName) {
        const bool isCapital = letter >= 'A' && letter <= 'Z';
        if (isCapital && !name.empty()) name += '_';
        name += isCapital ? char(letter - 'A' + 'a') : letter;
    }
    return name;
}

// Builds the name of each type and compares, so the search always agrees with the function that
// makes the names. The match is exact, including case.
static std::optional<SceneType> FindScene(std::string (*nameOf)(SceneType), std::string_view name) {
    for (const SceneType type : base::EnumValues<SceneType>())
        if (nameOf(type) == name) return type;
    return std::nullopt;
}
std::optional<SceneType> SceneTypeUtils::TryGetSceneTypeBySourceSceneName(std::string_view name) {
    return FindScene(SourceSceneName, name);
}
std::optional<SceneType> SceneTypeUtils::TryGetSceneTypeByOptimizedSceneName(std::string_view name) {
    return FindScene(OptimizedSceneName, name);
}
std::optional<SceneType> SceneTypeUtils::TryGetSceneTypeByHostSceneName(std::string_view name) {
    return FindScene(HostSceneName, name);
}
