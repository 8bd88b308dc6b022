#pragma once

#include "core/collections/BXList.h"

#include <string>

/// At the root of what shows a character.
struct ICharacterRenderer {
    /// Paths of what it will need at once.
    struct Resources {
        BXList<std::string> Meshes, Materials;
    };
    virtual ~ICharacterRenderer() = default;
    virtual Resources GetResourcesForPreload() const = 0;
};
