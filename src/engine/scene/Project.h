#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"
#include "core/collections/BXList.h"

#include <string>

namespace engine {

/// Settings of the whole game that designers and code share: "project.json" in the content.
struct Project {
    BXList<std::string> Layers; // by layer number
    BXList<std::string> Tags;
    BXList<std::string> SortingLayers;
    BXList<std::string> GeneratedTemplates;            // folders in which missing templates are generated
    BXDictionary<std::string, std::string> Collisions; // by layer: the layers that it collides with; default: all
    /// A type of ground.
    struct Area {
        std::string Name;
        float Cost = 1; // the factor by which it lengthens a path
        RECORD(Area)
    };
    BXList<Area> NavigationAreas; // by number

    /// Loaded on first use. Throws if the file is missing or invalid.
    static const Project& Current();
    RECORD(Project)
};

}
