#pragma once

#include "core/collections/BXList.h"

#include <string>

/// On the root of a character's renderer.
struct ICharacterRenderer {
    /// Paths of the resources to preload.
    struct Resources {
        BXList<std::string> Meshes, Materials;
    };
    virtual ~ICharacterRenderer() = default;
    virtual Resources GetResourcesForPreload() const = 0;
};
