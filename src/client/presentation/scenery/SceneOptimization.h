#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"
#include "engine/render/Terrain.h"
#include "engine/scene/Color.h"
#include "engine/scene/SceneObject.h"

// Settings for tools that prepare scenes. Neither the game nor its templates use them yet.

struct TreeOptimizationConfig {
    base::Ref<engine::SceneObject> Template;
    float Cutout = 0, ShakeTime = 0, ShakeWindspeed = 0, ShakeBending = 0;
    RECORD(TreeOptimizationConfig)
};

struct TerrainOptimizationConfig {
    bool Convert = false, RemoveRootMeshRenderer = false, ReplaceMaterials = false;
    engine::Handle<engine::Terrain> Terrain;
    engine::LayerMask TreesLayer;
    BXList<TreeOptimizationConfig> Trees;
    RECORD(TerrainOptimizationConfig)
};

class SceneOptimizationConfig final : public engine::Component {
public:
    BXList<engine::Handle<engine::SceneObject>> ObjectsForOptimization;
    bool GenerateAtlases = true;
    int32_t MaxAtlasSize = 4096;
    bool CombineObjects = true, GenerateLightMap = true, GenerateOcclusionCullingData = true;
    ::TerrainOptimizationConfig TerrainOptimizationConfig;
    RECORD(SceneOptimizationConfig)
};

class OcclusionCullingConfig final : public engine::Component {
public:
    float SmallestOccluder = 5, SmallestHole = 0.25f, BackfaceThreshold = 100;
    RECORD(OcclusionCullingConfig)
};

/// Marks a terrain whose trees take on its colours.
class TerrainTreesColor final : public engine::Component {
    RECORD(TerrainTreesColor)
};

/// How the lightmaps of a scene are made, with one set for each quality.
class LightMapUtilityConfig final : public engine::Component {
public:
    struct LightmapSettings {
        LightmapQuality Quality = LightmapQuality::Low;
        /// The end of the set's path: "low", "middle" or "high".
        std::string Name() const;
        RECORD(LightmapSettings)
    };
    struct RenderSettings {
        int32_t Source = 0; // of the ambient light
        engine::Color AmbientColor, SkyColor, EquatorColor, GroundColor;
        float AmbientIntensity = 0;
        engine::Color DirectionalLightColor;
        RECORD(RenderSettings)
    };
    struct LightmapQualityParams {
        float Resolution = 1;
        int32_t DirectSamples = 5, IndirectSamples = 10;
        RECORD(LightmapQualityParams)
    };

    bool OptimizeTangentsAndNormals = false;
    BXList<LightmapSettings> Lightmaps;
    RenderSettings SettingsBefore, SettingsAfter;
    engine::Handle<engine::SceneObject> FakeShadowCaster;
    bool UseLowQualityParams = false;
    LightmapQualityParams LowQualityLightmapParams;
    RECORD(LightMapUtilityConfig)
};

namespace Optimization {

/// Objects that are merged into one.
class CombineGroup final : public engine::Component {
public:
    /// The parts that are removed from the objects after merging them.
    INNER_ENUM(CleanType, int32_t, None, AllExceptColliders, All)

    int32_t MaxVertexCount = 0;
    BXList<engine::Handle<engine::SceneObject>> Objects;
    std::string Name = "Combine Group";
    engine::LayerMask Layer;
    CombineGroup::CleanType CleanType = CombineGroup::CleanType::AllExceptColliders;
    bool Switchable = false;
    bool ShadowCastingMode = true; // the objects cast shadows

    /// Replaces `Objects` with the children of the object that has this component.
    void CollectObjects();
    RECORD(CombineGroup)
};

}
