#include "app/loading/SceneTypeUtils.h"

#include "base/Errors.h"

/// An arena and its scene have the same name.
SceneType SceneTypeUtils::ToSceneType(ArenaType arenaType) {
    if (const auto sceneType = base::TryParseEnum<SceneType>(base::EnumName(arenaType))) return *sceneType;
    throw base::Exception("Invalid arena type : " + base::EnumText(arenaType));
}

std::string SceneTypeUtils::ToSceneName(SceneType sceneType) {
    const std::string_view typeName = base::EnumName(sceneType);
    if (typeName.empty()) throw base::Exception("Unknown scene type. " + base::EnumText(sceneType));
    std::string name;
    for (const char letter : typeName) {
        const bool isCapital = letter >= 'A' && letter <= 'Z';
        if (isCapital && !name.empty()) name += '_';
        name += isCapital ? char(letter - 'A' + 'a') : letter;
    }
    return name + "_optimized";
}
