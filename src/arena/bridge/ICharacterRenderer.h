#pragma once

#include "core/collections/BXList.h"

#include <string>

/// On the root of a character's renderer.
struct ICharacterRenderer {
    /// Paths of the resources that it needs at once.
    struct Resources {
        BXList<std::string> Meshes, Materials;
    };
    virtual ~ICharacterRenderer() = default;
    virtual Resources GetResourcesForPreload() const = 0;
};
