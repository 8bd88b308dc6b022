/*
 * Applies the quality settings to the arena that is loaded: lightmaps, terrain, wind, shadows,
 * water, materials and fog. It keeps no state of its own, but finds the parts in the scene each
 * time, so Init and DeInit both have to run while the arena is loaded. Decorations and flags are
 * optional, whereas water is required. DeInit resets the fog and lightmaps, and shuts down the
 * water, decorations and flags.
 */
#include "client/presentation/objects/location/BattleLocationRenderer.h"

#include "client/presentation/objects/ships/FlagColorController.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/presentation/scenery/Water.h"
#include "client/presentation/scenery/ZRLightmapSettings.h"
#include "client/presentation/village/VillageDecorations.h"
#include "core/diagnostics/Guards.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/Terrain.h"
#include "engine/scene/Scene.h"

/// Throws if the arena has no water.
static Water& FindSceneWater() {
    const auto water = engine::Scene::FindFirst<Water>();
    // Has to come before the dereference, which needs a component that exists.
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(water.Get(), "water");
    return *water;
}

static void ApplyTerrainQuality(engine::Terrain& terrain, const BattleLocationQuality& quality) {
    terrain.TreeDistance = quality.TreeDistance;
    terrain.TreeBillboardDistance = quality.TreeBillboardDistance;
    terrain.DetailDistance = quality.DetailDistance;
    terrain.PixelError = quality.PixelError;
    terrain.HasDetails = !quality.DisableGrass;
    // Otherwise the terrain keeps the amount that the arena gave it.
    if (quality.DisableGrassWaving) terrain.WavingGrassAmount = 0;
}

static void SetFog(float start, float end) {
    engine::Quality::Current().FogStart = start;
    engine::Quality::Current().FogEnd = end;
}

static void ApplyShadows(const ShadowSettings& shadows) {
    engine::Quality::Current().ShadowDistance = float(shadows.BattleShadowDistance);
    // A distance of 0 means no shadows, so each light has its own shadows turned off too. With a
    // distance of 40, say, the lights keep their settings.
    if (shadows.BattleShadowDistance != 0) return;
    for (const auto& light : engine::Scene::FindAll<engine::Light>()) light->Shadows = engine::ShadowQuality::Off;
}

void BattleLocationRenderer::Init() {
    const QualityManager& manager = QualityManager::Instance();
    const BattleLocationQuality& quality = manager.LocationQuality;
    ZRLightmapSettings::LoadAndApply(manager.Settings().Lightmap, /*isBattleScene*/ true);
    for (const auto& terrain : engine::Scene::FindAll<engine::Terrain>()) ApplyTerrainQuality(*terrain, quality);
    if (quality.DisableWind)
        for (const auto& wind : engine::Scene::FindAll<engine::WindZone>()) wind->GetObject().SetActive(false);
    ApplyShadows(manager.Settings().Shadows);
    FindSceneWater().Init(WaterMode::Simple);
    // Birds and boats. So far, only the village has them.
    if (const auto effects = engine::Scene::FindFirst<VillageDecorationEffectController>()) effects->Init();
    if (const auto flags = engine::Scene::FindFirst<FlagColorController>()) flags->Init();
    for (const auto& material : engine::Scene::FindAll<IDynamicMaterial>())
        material->SetMaterialByShaderQuality(manager.Settings().Shaders);
    SetFog(quality.FogStartDistance, quality.FogEndDistance);
}

void BattleLocationRenderer::DeInit() {
    // The fog distances belong to the current quality settings, not to the arena, so they are
    // reset here.
    SetFog(0, 0);
    engine::Lightmaps::Current().Clear();
    // Throws if the water is already gone, and the decorations and flags below would then not be
    // shut down.
    FindSceneWater().DeInit();
    if (const auto effects = engine::Scene::FindFirst<VillageDecorationEffectController>()) effects->DeInit();
    if (const auto flags = engine::Scene::FindFirst<FlagColorController>()) flags->DeInit();
}
