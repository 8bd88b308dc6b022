#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Texture.h"

namespace engine {

/// The precomputed sunlight of a location, seen from above. It covers a square that begins at the corner with the
/// lowest x and z, and is used beyond the distance of the shadows in Quality.
struct Lightmap {
    /// Blue: the fraction of sunlight on the topmost surface.
    base::Ref<Texture> Color;
    /// Holds heights, despite its name. Red: the height up to which a position is in shadow. Green: the height of the
    /// topmost surface. Both are fractions of Height above Lowest. Blue: as in Color. If null, everything below the
    /// topmost surface gets the light of that surface.
    base::Ref<Texture> Direction;
    Vector2f Corner;
    float Side = 0; // in metres

    static constexpr float Lowest = -2, Height = 24;
};

/// The lightmaps of the scene; the first one is used.
struct Lightmaps {
    static BXList<Lightmap>& Current() {
        static BXList<Lightmap>& current = *new BXList<Lightmap>;
        return current;
    }
};

}
