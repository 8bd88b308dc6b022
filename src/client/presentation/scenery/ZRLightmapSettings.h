#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"
#include "engine/render/Lightmaps.h"

/// The precomputed sunlight of a scene, in one quality.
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
    /// The lightmaps of the current scene; null if there are none.
    static base::Ref<ZRLightmapSettings> Load(LightmapQuality quality);
    /// Throws, and changes nothing, if the scene has no lightmaps of this quality. In battles, LightmapDir is only used
    /// if the quality settings allow it.
    static void LoadAndApply(LightmapQuality quality, bool isBattleScene);
    RECORD(ZRLightmapSettings)
};
