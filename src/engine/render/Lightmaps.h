#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Texture.h"

namespace engine {

/// Which parts of a place the sun reaches, worked out beforehand and seen from above: from the corner with the lowest x
/// and z over a square. It serves where the shadows of Quality end.
struct Lightmap {
    /// Blue: the share of sunlight on what is seen from above.
    base::Ref<Texture> Color;
    /// The same, and beside it, as shares of Height above Lowest, red: up to which height a place lies in shadow.
    /// Green: how high the thing lies that is seen from above. None: what is below that thing has its light.
    base::Ref<Texture> Direction;
    Vector2f Corner;
    float Side = 0; // in metres

    static constexpr float Lowest = -2, Height = 24;
};

/// The lightmaps of the scene; the first one counts.
struct Lightmaps {
    static BXList<Lightmap>& Current() {
        static BXList<Lightmap>& current = *new BXList<Lightmap>;
        return current;
    }
};

}
