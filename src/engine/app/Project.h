#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"
#include "core/collections/BXList.h"

#include <string>

namespace engine {

/// What designers and code agree on for the whole game: "project.json" in the content.
struct Project {
    BXList<std::string> Layers; // by number
    BXList<std::string> Tags;
    BXList<std::string> SortingLayers;
    BXList<std::string> GeneratedTemplates;
    BXDictionary<std::string, std::string> Collisions; // by layer, for those that don't collide with all

    /// Read at the first use. Throws when the file is missing or broken.
    static const Project& Current();
    RECORD(Project)
};

}
