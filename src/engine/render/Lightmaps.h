#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Texture.h"

namespace engine {

/// The precomputed sunlight in a square area, seen from above. Used beyond the distance of the shadow maps, or
/// everywhere if there are none.
struct Lightmap {
    /// Blue: the fraction of sunlight on the topmost surface.
    base::Ref<Texture> Color;
    /// Optional. Holds heights, despite its name. Red: the height up to which a position is in shadow. Green: the
    /// height of the topmost surface. Both are fractions of Height above Lowest. Blue: as in Color. Without this
    /// texture, everything below the topmost surface gets the light of that surface.
    base::Ref<Texture> Direction;
    Vector2f Corner; // the lowest x and z of the area
    float Side = 0;  // in metres

    static constexpr float Lowest = -2, Height = 24;
};

/// The lightmaps of the scene. Only the first one is used.
struct Lightmaps {
    static BXList<Lightmap>& Current() {
        static BXList<Lightmap>& current = *new BXList<Lightmap>;
        return current;
    }
};

}
