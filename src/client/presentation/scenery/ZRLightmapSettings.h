#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"
#include "engine/render/Lightmaps.h"

/// The sunlight of a scene as it was worked out beforehand, in one of its qualities.
class ZRLightmapSettings final : public engine::Asset {
public:
    static constexpr const char* LightmapsFolder = "graphics/lightmaps/";

    /// See engine::Lightmap.
    struct LightmapData {
        base::Ref<engine::Texture> LightmapColor, LightmapDir;
        Vector2f Corner;
        float Side = 0;
        RECORD(LightmapData)
    };
    BXList<LightmapData> Lightmaps;

    /// "graphics/lightmaps/arena_1_low"
    static std::string GetPath(std::string_view levelName, LightmapQuality quality);
    /// The lightmaps of the scene that is loaded; null when there is none.
    static base::Ref<ZRLightmapSettings> Load(LightmapQuality quality);
    /// Throws, and changes nothing, when the scene has none of that quality.
    static void LoadAndApply(LightmapQuality quality, bool isBattleScene);
    RECORD(ZRLightmapSettings)
};
