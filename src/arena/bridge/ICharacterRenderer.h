#pragma once

#include "core/collections/BXList.h"

#include <string>

/// Implemented by the component that renders a character, on the root object of the character's template.
struct ICharacterRenderer {
    /// Paths of the resources to preload.
    struct Resources {
        BXList<std::string> Meshes, Materials;
    };
    virtual ~ICharacterRenderer() = default;
    virtual Resources GetResourcesForPreload() const = 0;
};
