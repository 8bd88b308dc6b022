/*
 * Sets up and tears down everything that makes up the village's look and sound: water,
 * decorations, waves, snow, shadows, outlines and buildings. Init finds the scene's components,
 * registers this object, applies the quality settings, and subscribes to ticks last. Tick then
 * drives the buildings and the outlines. Dispose undoes this, using m_registered as the sign that
 * there is something to undo.
 */
#include "client/presentation/village/VillageRenderer.h"

#include "app/effects/EffectManager.h"
#include "app/profile/Profile.h"
#include "app/singletons/TickableManager.h"
#include "base/Unhandled.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/presentation/scenery/Water.h"
#include "client/presentation/scenery/ZRLightmapSettings.h"
#include "client/presentation/village/VillageDecorations.h"
#include "core/diagnostics/Guards.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Scene.h"

using BX::Core::Engine::TickableManager;

VillageRenderer::VillageRenderer() : VillageBuildingsRenderer(base::Make<::VillageBuildingsRenderer>(*this)) {}
VillageRenderer::~VillageRenderer() {
    Dispose(); // has been called already, unless the program is closing
}

// Also finds components on inactive objects. The check makes Init fail here instead of at the
// first use of a null handle.
template <class T> static engine::Handle<T> FindInScene(const char* nameInError) {
    const auto found = engine::Scene::FindFirst<T>(engine::Inactive::Included);
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(found.Get(), nameInError);
    return found;
}

// The three lookups come before m_registered is set. If one of them fails, Dispose returns at once
// and doesn't touch handles that are still null; if a later step fails, Dispose does the full
// cleanup.
void VillageRenderer::Init(bool isVillageIntro) {
    m_water = FindInScene<Water>("Water");
    m_settings = FindInScene<::VillageSettings>("VillageSettings");
    m_decorations = FindInScene<VillageDecorationEffectController>("VillageDecorationEffects");
    m_registered.emplace(*this);
    m_registeredOutlines.emplace(OutlineManager);

    const ZRQualitySettings& quality = QualityManager::Instance().Settings();
    ZRLightmapSettings::LoadAndApply(quality.Lightmap, /*isBattleScene*/ false);
    SetShadowDistance(&ShadowSettings::VillageShadowDistance);
    m_water->Init(quality.WaterQuality);
    m_decorations->Init();
    SpawnWaves();
    OutlineManager.Init();
    VillageBuildingsRenderer->Init();
    m_settings->PlayEmbientSounds(isVillageIntro);

    UpdateSnow();
    m_subscriptions.Add(Profile::Instance().MiscSettings.EventVillageSnowEffectsChanged,
                        [this](bool) { UpdateSnow(); });
    // Comes last, so that no tick reaches the buildings or outlines before they have been
    // initialised.
    TickableManager::Register(*this);
}

// Can be called repeatedly: the first call resets m_registered at its end, and later calls return
// at the check. The reset comes last so that this object stays registered while its parts shut
// down.
void VillageRenderer::Dispose() {
    if (!m_registered) return;
    m_subscriptions.Clear();
    TickableManager::Deregister(*this);
    m_water->DeInit();
    if (EffectManager::Inited()) { // when the program closes, it may already be gone
        EffectManager::Instance().StopAllEffects();
        // Null if Init failed before the waves were spawned.
        if (m_waves) m_waves->Unlink();
    }
    m_settings->StopEmbientSounds();
    VillageBuildingsRenderer->DeInit();
    OutlineManager.DeInit();
    m_decorations->DeInit();
    engine::Lightmaps::Current().Clear();
    m_registeredOutlines.reset();
    m_registered.reset();
}

void VillageRenderer::SpawnWaves() {
    engine::SceneObject& waves = engine::Scene::Create("waves");
    waves.SetPosition({0, 0.01f, 0});
    auto& effects = EffectManager::Instance();
    m_waves = effects.PlayEffect(effects.GetEffectId("effect_village_waves"), waves, nullptr);
}

void VillageRenderer::Tick() {
    base::Unhandled::RunVisual([this] { VillageBuildingsRenderer->Tick(); });
    base::Unhandled::RunVisual([this] { OutlineManager.Tick(); });
}

void VillageRenderer::SetVillageLightsActivity(bool areOn) const {
    for (const auto& light : m_settings->VillageLights()) light->SetActive(areOn);
}
void VillageRenderer::SetOutside(bool isOutside) {
    // The exchange stores the new value and returns the old one. Snow is only updated on a real
    // change, since each update restarts the flakes.
    if (std::exchange(m_isOutside, isOutside) != isOutside) UpdateSnow();
}
/// Starts with the air full of snow.
void VillageRenderer::UpdateSnow() const {
    const auto& snow = m_settings->SnowDummy();
    snow->SetActive(m_isOutside && Profile::Instance().MiscSettings.VillageSnowEffectsEnabled());
    // Each system is run ahead by one lifetime of its flakes, so with a lifetime of 8 seconds it
    // begins as if it had been snowing for 8. The loop visits nested systems itself; including
    // children in the calls would advance those more than once.
    for (const auto& flakes : snow->GetAllInChildren<engine::ParticleSystem>()) {
        flakes->Simulate(flakes->StartLifetime, /*withChildren*/ false);
        flakes->Play(/*withChildren*/ false);
    }
    CameraManagerVillage::RequestRedraw();
}
// The caller picks the setting by a pointer to member, as Init does with VillageShadowDistance.
// The value is read at the time of the call, so a later change of the settings needs another call.
void VillageRenderer::SetShadowDistance(int32_t ShadowSettings::*distance) const {
    engine::Quality::Current().ShadowDistance = float(QualityManager::Instance().Settings().Shadows.*distance);
}
