#pragma once

#include "game/data/kinds/Metagame.h"

/// Implemented by the class that renders the village's buildings, and registered as
/// SingletonManual<IDisabledBuildings>.
struct IDisabledBuildings {
    virtual ~IDisabledBuildings() = default;
    /// True if the tutorial has locked the building: taps on it do nothing, without an explanation.
    virtual bool IsDisabled(VillageBuildingType building) const = 0;
};
