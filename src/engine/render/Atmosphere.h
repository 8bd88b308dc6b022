#pragma once

#include "core/math/Vector3f.h"
#include "engine/assets/Asset.h"
#include "engine/render/Quality.h"
#include "engine/scene/Color.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

namespace engine {

/// The light and air of a place at a time of day, for all that stands in it. The fourth number of each colour is its
/// strength. A new one is a clear day.
class Atmosphere final : public Asset {
public:
    Vector3f ToSun{0.55f, 0.62f, 0.45f};
    Color Sun{1, 0.902f, 0.753f, 2.55f};
    Color SkyTop{0.306f, 0.576f, 0.769f, 1};
    Color SkyHorizon{0.812f, 0.89f, 0.886f, 1.05f};
    Color Glow{1, 0.843f, 0.604f, 0.55f}; // of the air towards the sun
    Color LightAbove{0.706f, 0.804f, 0.878f, 1.35f};
    Color LightBelow{0.769f, 0.675f, 0.549f, 0.8f};
    Color Fog{0.706f, 0.816f, 0.855f, 0.95f};
    float FogDensity = 0.0026f;
    float FogHeight = 0.05f; // of what lies on the ground
    float Exposure = 1;
    float Saturation = 1.04f;
    float Night = 0;   // 1: stars and northern lights
    float Snow = 0;    // 1: on all that is open to the sky
    float Fire = 0.6f; // how bright fires are
    RECORD(Atmosphere)
};

/// Gives the scene an atmosphere as long as it is there. Of several, the last one counts. Its object looks the way the
/// sunlight goes.
class SceneAtmosphere final : public Component {
public:
    base::Ref<engine::Atmosphere> Atmosphere;
    RECORD(SceneAtmosphere)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
};

ENUM(LightKind, int32_t, Fire, Sun)
/// Light is worked out for each pixel, and for no corner: a fire that may only light corners is dark.
ENUM(LightRenderMode, int32_t, Auto, ForcePixel, ForceVertex)

/// A fire or lamp lights what is near; the eight nearest to the camera count, those that are forced to first. A sun
/// lights everything along its object's z axis, in place of that of the atmosphere.
class Light final : public Component {
public:
    LightKind Kind = LightKind::Fire;
    engine::Color Color{1, 0.67f, 0.37f, 3.2f};  // the fourth number is its strength
    float Range = 9;                             // of a fire
    ShadowQuality Shadows = ShadowQuality::Soft; // of a sun
    LayerMask Layers{~0u};                       // that it lights: it counts for cameras that see one of them
    LightRenderMode RenderMode{};                // of a fire
    RECORD(Light)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
};

/// Blows along its object's z axis: what grows in the scene moves in it.
class WindZone final : public Component {
public:
    float Strength = 0.12f; // how far it bends leaves, in metres
    RECORD(WindZone)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
};

}
