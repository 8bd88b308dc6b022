#pragma once

#include "game/characters/animation/CharacterArrows.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/data/util/ContentFiles.h"

/// Lets a test load characters from content files. The data that is cached from them is discarded with this object.
struct CharacterContent {
    explicit CharacterContent(std::vector<std::filesystem::path> folders = {"content/resources",
                                                                            "content/generated/resources"})
        : Content(std::move(folders)) {
        BX::Core::SingletonManual<ICharacterArrowManager>::SetInstance(&Arrows);
    }
    ~CharacterContent() {
        CharacterLocomotionManager::FreeInstance();
        AnimInfoStorage::FreeInstance();
        BX::Core::SingletonManual<ICharacterArrowManager>::SetInstance(nullptr);
    }

    const ZR_Core::ContentFiles Content;
    CharacterArrowContainer Arrows;
};
