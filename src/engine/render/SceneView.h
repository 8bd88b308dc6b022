#pragma once

#include "engine/assets/Texture.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/Matrix.h"

#include <span>

namespace engine {

/// What a camera's picture of solid things depends on. Valid until the next one is drawn.
struct SceneView {
    Matrix WorldToPicture;
    Vector3f Eye;
    /// The direction to the middle of the picture, and from there to its right and upper edge.
    Vector3f Forward, Right, Up;
    float Aspect = 1; // the picture's width as a share of its height
    bool HasSky = false;
    Color SkyTint;
    bool HasFog = true;
    bool HasOutlines = true;
    std::optional<Vector3f> Watched; // what hides it turns thin

    base::Ref<const engine::Atmosphere> Atmosphere;
    Vector3f ToSun; // of length 1
    engine::Color Sun;
    struct Fire {
        Vector3f Place;
        float Range;
        engine::Color Color;
        bool IsForced; // it comes before nearer ones
    };
    std::span<const Fire> Fires; // the nearest, eight at the most
    /// A map of what the sun sees: its shadows.
    struct SunMap {
        Matrix View;  // from the world
        float Margin; // how far off a surface it is asked, in metres; more where it is less exact
    };
    std::span<const SunMap> SunMaps;       // the first is the most exact and the smallest; four at the most
    float Time = 0;                        // in seconds, for waves
    base::Ref<const Texture> Surroundings; // of the nearest ReflectionProbe
    float SurroundingsShare = 0;
    Vector3f Wind;         // how far leaves bend, in metres
    float GrassWaving = 0; // the share of that for grass
};

}
