#pragma once

#include "core/collections/BXList.h"

#include <string>

/// A component of the root object of a character's renderer.
struct ICharacterRenderer {
    /// Paths of the resources to preload.
    struct Resources {
        BXList<std::string> Meshes, Materials;
    };
    virtual ~ICharacterRenderer() = default;
    virtual Resources GetResourcesForPreload() const = 0;
};
