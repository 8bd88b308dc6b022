/*
 * Holds the table of named levels and the one set of current values. SetLevel copies a level over
 * the current values, so changes to these never reach the table.
 */
#include "engine/render/Quality.h"

#include "base/Errors.h"

namespace engine {

static const std::vector<Quality>& Levels() {
    // Each level names only what differs from the defaults in Quality, so "Good" is the defaults
    // themselves.
    static const std::vector<Quality> levels{
        {.Name = "Fastest",
         .TargetFrameRate = 30,
         .TextureLimit = 1,
         .PixelLightCount = 2,
         .Shadows = ShadowQuality::Off,
         .Samples = 1,
         .HasGlow = false},
        {.Name = "Simple",
         .PixelLightCount = 4,
         .Shadows = ShadowQuality::Hard,
         .ShadowResolution = 1,
         .ShadowCascades = 1,
         .ShadowDistance = 40,
         .Samples = 1},
        {.Name = "Good"},
        {.Name = "Beautiful", .ShadowResolution = 3, .ShadowCascades = 4, .ShadowDistance = 150, .Samples = 8},
    };
    return levels;
}

static int32_t s_level = 2;

Quality& Quality::Current() {
    static Quality& quality = *new Quality(Levels()[s_level]);
    return quality;
}

int32_t Quality::LevelCount() { return int32_t(Levels().size()); }
int32_t Quality::Level() { return s_level; }
void Quality::SetLevel(int32_t level) {
    if (level < 0 || level >= LevelCount()) throw base::ArgumentOutOfRangeException("level");
    // Assigns to the existing object, so references from Current stay valid and see the new
    // values.
    Current() = Levels()[s_level = level];
}

}
