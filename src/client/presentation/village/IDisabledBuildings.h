#pragma once

#include "game/data/kinds/Metagame.h"

/// Whoever shows the village's buildings registers itself as SingletonManual<IDisabledBuildings>.
struct IDisabledBuildings {
    virtual ~IDisabledBuildings() = default;
    /// The tutorial has locked it: a tap on it does nothing, and nobody says why.
    virtual bool IsDisabled(VillageBuildingType building) const = 0;
};
