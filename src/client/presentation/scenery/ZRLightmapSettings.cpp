/*
 * Replaces the lightmaps in use with the precomputed ones of the current scene. LoadAndApply gets
 * them through Load, which builds the path from the scene's name and the quality, so the new scene
 * must already be current when it is called.
 */
#include "client/presentation/scenery/ZRLightmapSettings.h"

#include "base/Describe.h"
#include "client/presentation/quality/QualityManager.h"
#include "core/diagnostics/Guards.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "game/data/util/TypeNames.h"

DESCRIBE(ZRLightmapSettings::LightmapData, LightmapColor, LightmapDir, Corner, Side)
DESCRIBE(ZRLightmapSettings, Base<engine::Asset>, Lightmaps)

std::string ZRLightmapSettings::GetPath(std::string_view levelName, LightmapQuality quality) {
    return LightmapsFolder + std::string(levelName) + "_" +
           ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(quality));
}

base::Ref<ZRLightmapSettings> ZRLightmapSettings::Load(LightmapQuality quality) {
    return engine::Resources::Load<ZRLightmapSettings>(GetPath(engine::Scene::Name(), quality));
}

void ZRLightmapSettings::LoadAndApply(LightmapQuality quality, bool isBattleScene) {
    const auto lightmapSettings = Load(quality);
    // Has to come before Clear, so that a failed load leaves the old lightmaps in place.
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(lightmapSettings.Get(), "lightmapSettings");
    // Outside battles the direction textures are used whatever the settings say. Without them, a
    // lightmap has its colour texture alone.
    const bool isDirectional = !isBattleScene || QualityManager::Instance().Settings().AllowDirectionalLightmapInBattle;
    engine::Lightmaps::Current().Clear();
    for (const LightmapData& data : lightmapSettings->Lightmaps)
        engine::Lightmaps::Current().Add(
            {data.LightmapColor, isDirectional ? data.LightmapDir : nullptr, data.Corner, data.Side});
}
