#pragma once

#include "base/Enum.h"

#include <string>

namespace engine {

ENUM(ShadowQuality, int32_t, Off, Hard, Soft)

/// What players trade for speed. Each value counts from the next frame on.
struct Quality {
    std::string Name; // of the level that it began as
    /// Frames a second; 0: as many as the display shows.
    int32_t TargetFrameRate = 0;
    /// Each frame waits until the display has shown so many; 0: it doesn't wait.
    int32_t VerticalSync = 1;
    /// How often large textures are halved.
    int32_t TextureLimit = 0;
    int32_t AnisotropicFiltering = 1; // 0 off, 1 some, 2 all that there is
    int32_t PixelLightCount = 8;      // fires that light what is near
    ShadowQuality Shadows = ShadowQuality::Soft;
    int32_t ShadowResolution = 2; // 0 low to 3 very high
    int32_t ShadowProjection = 0; // 0 close to the camera, 1 stable
    int32_t ShadowCascades = 2;   // maps of the sun, 1 to 4: the more, the sharper are shadows close by
    float ShadowDistance = 90;
    // Where things begin to vanish in the air, and where they have, in metres; 0: only as the atmosphere has it.
    float FogStart = 0, FogEnd = 0;
    int32_t Samples = 4; // of each pixel, for smooth edges; 1: rough ones
    /// Solid things are drawn with no more rows of pixels, and stretched; 0: with as many as are shown.
    int32_t MostRows = 0;
    bool HasGlow = true; // around what is very bright
    bool SoftParticles = false;
    bool RealtimeReflectionProbes = false;
    bool HasMovingProjectors = true; // see Projector

    static Quality& Current();
    bool operator==(const Quality&) const = default;

    // ---- Named levels, the fastest first

    static int32_t LevelCount();
    static int32_t Level();
    /// Its values take the place of the current ones.
    static void SetLevel(int32_t level);
};

/// Makes a picture simple that is only seen within others, as in a mirror: no glow, rough edges. What counts while
/// this object exists is forgotten at its end.
class SimpleQuality {
public:
    SimpleQuality() {
        Quality::Current().Samples = 1;
        Quality::Current().HasGlow = false;
    }
    ~SimpleQuality() { Quality::Current() = m_before; }
    SimpleQuality(const SimpleQuality&) = delete;

private:
    const Quality m_before = Quality::Current();
};

}
