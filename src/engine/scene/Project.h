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
    /// What the ground can be, by number.
    struct Area {
        std::string Name;
        float Cost = 1; // how much longer a way counts than it is
        RECORD(Area)
    };
    BXList<Area> NavigationAreas;

    /// Read at the first use. Throws when the file is missing or broken.
    static const Project& Current();
    RECORD(Project)
};

}
