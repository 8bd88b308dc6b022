#pragma once

#include "base/Enum.h"

#include <string>

namespace engine {

ENUM(ShadowQuality, int32_t, Off, Hard, Soft)

/// Graphics settings that trade quality for speed. Changes take effect immediately, but TextureLimit and
/// AnisotropicFiltering only for textures that haven't been drawn yet.
struct Quality {
    std::string Name; // of the level that the values started from
    /// In frames per second. 0: the refresh rate of the display.
    int32_t TargetFrameRate = 0;
    /// The number of display refreshes to wait for in each frame. 0: no waiting.
    int32_t VerticalSync = 1;
    /// How many times large textures are halved.
    int32_t TextureLimit = 0;
    int32_t AnisotropicFiltering = 1; // 0 off, 1 low, 2 maximum
    int32_t PixelLightCount = 8;      // the maximum number of fires that give light
    ShadowQuality Shadows = ShadowQuality::Soft;
    int32_t ShadowResolution = 2; // from 0, low, to 3, very high
    int32_t ShadowProjection = 0; // 0 close fit, 1 stable; has no effect: shadows are always stable
    int32_t ShadowCascades = 2;   // shadow maps, 1 to 4; more make near shadows sharper
    float ShadowDistance = 90;
    // The distances where objects begin to fade into the fog and where they have vanished, in metres. 0: only the fog
    // of the atmosphere.
    float FogStart = 0, FogEnd = 0;
    int32_t Samples = 4; // per pixel, for antialiasing; 1: none
    /// The maximum height, in pixels, at which the 3D scene is drawn before it is scaled up. 0: the full resolution.
    int32_t MaxRenderHeight = 0;
    bool HasGlow = true;                                // around very bright areas
    bool HasSunShafts = true, HasPostProcessing = true; // for cameras that have these effects
    bool SoftParticles = false;
    bool RealtimeReflectionProbes = false;
    bool HasMovingProjectors = true; // see Projector

    static Quality& Current();
    bool operator==(const Quality&) const = default;

    // ---- Named levels, from the fastest to the best

    static int32_t LevelCount();
    static int32_t Level();
    /// Replaces all current values with those of the level.
    static void SetLevel(int32_t level);
};

/// Lowers the quality while it exists, for pictures within the picture, such as mirrors: no glow and no antialiasing.
/// Restores the previous quality at its end, so changes made in the meantime are lost.
class SimpleQuality {
public:
    SimpleQuality() {
        Quality::Current().Samples = 1;
        Quality::Current().HasGlow = false;
    }
    ~SimpleQuality() { Quality::Current() = m_previousQuality; }
    SimpleQuality(const SimpleQuality&) = delete;

private:
    const Quality m_previousQuality = Quality::Current();
};

}
