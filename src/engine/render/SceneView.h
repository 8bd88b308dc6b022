#pragma once

#include "engine/assets/Texture.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/Matrix.h"

#include <span>

namespace engine {

/// Everything that a camera's picture of the 3D scene depends on. Valid until the next picture is drawn.
struct SceneView {
    Matrix WorldToPicture;
    Vector3f Eye;
    /// The direction to the centre of the picture, and from there to its right and upper edges.
    Vector3f Forward, Right, Up;
    float Aspect = 1; // width divided by height
    bool HasSky = false;
    Color SkyTint;
    bool HasFog = true;
    bool HasOutlines = true;
    std::optional<Vector3f> FocusPoint; // objects that hide it fade

    base::Ref<const engine::Atmosphere> Atmosphere;
    Vector3f ToSun; // normalised
    engine::Color Sun;
    struct Fire {
        Vector3f Position;
        float Range;
        engine::Color Color;
        bool IsForced; // takes precedence over nearer ones
    };
    std::span<const Fire> Fires; // the nearest, at most eight
    /// A shadow map of the sun.
    struct ShadowMap {
        Matrix View;  // from world space
        float Margin; // the distance from a surface at which it is sampled, in metres; larger for less precise maps
    };
    std::span<const ShadowMap> ShadowMaps;      // from the smallest and most precise one on; at most four
    float Time = 0;                             // in seconds, for waves
    base::Ref<const Texture> ReflectionTexture; // from the nearest ReflectionProbe
    float ReflectionIntensity = 0;
    Vector3f Wind;         // how far leaves bend, in metres
    float GrassWaving = 0; // the fraction of the wind that applies to grass
};

}
