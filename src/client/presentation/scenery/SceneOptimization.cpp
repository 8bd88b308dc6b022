/*
 * Lists the fields of the scene preparation settings for the description macros, and defines the
 * two functions of these types that are not written in the header. The settings hold plain values,
 * and nothing here acts on them. The one function that changes anything is
 * CombineGroup::CollectObjects, which fills a list from the scene.
 */
#include "client/presentation/scenery/SceneOptimization.h"

#include "base/Describe.h"
#include "game/data/util/TypeNames.h"

using Optimization::CombineGroup;

DESCRIBE(TreeOptimizationConfig, Template, Cutout, ShakeTime, ShakeWindspeed, ShakeBending)
DESCRIBE(TerrainOptimizationConfig, Convert, RemoveRootMeshRenderer, ReplaceMaterials, Terrain, TreesLayer, Trees)
DESCRIBE(SceneOptimizationConfig, Base<engine::Component>, ObjectsForOptimization, GenerateAtlases, MaxAtlasSize,
         CombineObjects, GenerateLightMap, GenerateOcclusionCullingData, TerrainOptimizationConfig)
DESCRIBE(OcclusionCullingConfig, Base<engine::Component>, SmallestOccluder, SmallestHole, BackfaceThreshold)
DESCRIBE(TerrainTreesColor, Base<engine::Component>)
DESCRIBE(LightMapUtilityConfig::LightmapSettings, Quality)
DESCRIBE(LightMapUtilityConfig::RenderSettings, Source, AmbientColor, SkyColor, EquatorColor, GroundColor,
         AmbientIntensity, DirectionalLightColor)
DESCRIBE(LightMapUtilityConfig::LightmapQualityParams, Resolution, DirectSamples, IndirectSamples)
DESCRIBE(LightMapUtilityConfig, Base<engine::Component>, OptimizeTangentsAndNormals, Lightmaps, SettingsBefore,
         SettingsAfter, FakeShadowCaster, UseLowQualityParams, LowQualityLightmapParams)
DESCRIBE(CombineGroup, Base<engine::Component>, MaxVertexCount, Objects, Name, Layer, CleanType, Switchable,
         ShadowCastingMode)

std::string LightMapUtilityConfig::LightmapSettings::Name() const {
    // ZRLightmapSettings::GetPath converts the quality in the same way, so change both together or
    // the names no longer match.
    return ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(Quality));
}

// Clearing first keeps a repeated call from listing a child twice, but also drops entries that
// were added by hand. Children of children are not added.
void CombineGroup::CollectObjects() {
    Objects.Clear();
    for (int32_t i = 0; i < GetObject().ChildCount(); i++) Objects.Add(GetObject().Child(i));
}
