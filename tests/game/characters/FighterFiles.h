#pragma once

#include "game/characters/animation/CharacterArrows.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/data/util/ContentFiles.h"

/// The files of the game's fighters, as the build made them. What was read is forgotten with this object.
struct FighterFiles {
    explicit FighterFiles(std::vector<std::filesystem::path> folders = {"content/resources",
                                                                        "content/generated/resources"})
        : Content(std::move(folders)) {
        BX::Core::SingletonManual<ICharacterArrowManager>::SetInstance(&Arrows);
    }
    ~FighterFiles() {
        CharacterLocomotionManager::FreeInstance();
        AnimInfoStorage::FreeInstance();
        BX::Core::SingletonManual<ICharacterArrowManager>::SetInstance(nullptr);
    }

    const ZR_Core::ContentFiles Content;
    CharacterArrowContainer Arrows;
};
