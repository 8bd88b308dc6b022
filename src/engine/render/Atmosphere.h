#pragma once

#include "core/math/Vector3f.h"
#include "engine/assets/Asset.h"
#include "engine/render/Quality.h"
#include "engine/scene/Color.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

namespace engine {

/// The light and air of a location at a time of day. The fourth number of each colour is its intensity. The defaults
/// are a clear day.
class Atmosphere final : public Asset {
public:
    Vector3f ToSun{0.55f, 0.62f, 0.45f};
    Color Sun{1, 0.902f, 0.753f, 2.55f};
    Color SkyTop{0.306f, 0.576f, 0.769f, 1};
    Color SkyHorizon{0.812f, 0.89f, 0.886f, 1.05f};
    Color Glow{1, 0.843f, 0.604f, 0.55f}; // of the air near the sun
    Color LightAbove{0.706f, 0.804f, 0.878f, 1.35f};
    Color LightBelow{0.769f, 0.675f, 0.549f, 0.8f};
    Color Fog{0.706f, 0.816f, 0.855f, 0.95f};
    float FogDensity = 0.0026f;
    float FogHeight = 0.05f; // despite the name, how dense the ground fog is: from 0 to 1
    float Exposure = 1;
    float Saturation = 1.04f;
    float Night = 0;   // 1: stars and northern lights
    float Snow = 0;    // 1: on everything open to the sky
    float Fire = 0.6f; // the brightness of fires
    RECORD(Atmosphere)
};

/// Sets the atmosphere of the scene while it is enabled. If there are several, the most recently enabled one is used.
/// Turns its object in the direction of the sunlight.
class SceneAtmosphere final : public Component {
public:
    base::Ref<engine::Atmosphere> Atmosphere;
    RECORD(SceneAtmosphere)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
};

ENUM(LightKind, int32_t, Fire, Sun)
/// For fires: ForcePixel gives them precedence, see Light, and ForceVertex turns them off.
ENUM(LightRenderMode, int32_t, Auto, ForcePixel, ForceVertex)

/// A fire or lamp lights its surroundings. At most eight of them are drawn: first those with ForcePixel, then those
/// nearest to the camera. A sun lights the whole scene in the direction of its object's z axis, and replaces the sun of
/// the atmosphere.
class Light final : public Component {
public:
    LightKind Kind = LightKind::Fire;
    engine::Color Color{1, 0.67f, 0.37f, 3.2f};  // the fourth number is its intensity
    float Range = 9;                             // fires only
    ShadowQuality Shadows = ShadowQuality::Soft; // suns only
    LayerMask Layers{~0u};                       // used by cameras that see at least one of these
    LightRenderMode RenderMode{};                // fires only
    RECORD(Light)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
};

/// Blows along its object's z axis and moves the plants, flags and sails of the scene.
class WindZone final : public Component {
public:
    float Strength = 0.12f; // how far leaves bend, in metres
    RECORD(WindZone)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
};

}
