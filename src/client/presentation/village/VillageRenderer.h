#pragma once

#include "app/effects/EffectInfo.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "client/presentation/village/VillageBuildingsRenderer.h"
#include "client/presentation/village/VillageSettings.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/ITickable.h"

class VillageDecorationEffectController;
class Water;

/// Renders the player's village, from when its scene has been loaded until the player leaves it.
/// VillageRenderer::Instance() is null at other times.
class VillageRenderer final : public base::Object,
                              public BX::Core::ITickable,
                              public BX::Core::SingletonManual<VillageRenderer> {
public:
    VillageRenderer();
    ~VillageRenderer() override;

    /// Throws AssertionException if the scene isn't a village. With `isVillageIntro`, fewer sounds are played.
    void Init(bool isVillageIntro);
    /// Can also be called after Init has failed.
    void Dispose();

    ::OutlineManager OutlineManager{/*useOutlineMaterials*/ false};
    const base::Ref<::VillageBuildingsRenderer> VillageBuildingsRenderer;
    ::VillageSettings& VillageSettings() const { return *m_settings; }

    /// Switches the village's lights, which are off while the player is inside some of the buildings.
    void SetVillageLightsActivity(bool areOn) const;
    /// No snow falls while the player is in a closed room.
    void SetOutside(bool isOutside);
    /// Applies one of the shadow distances in the player's quality settings.
    void SetShadowDistance(int32_t ShadowSettings::*distance) const;

private:
    void Tick() override;
    void UpdateSnow() const;
    void SpawnWaves();

    engine::Handle<::VillageSettings> m_settings;
    engine::Handle<Water> m_water;
    engine::Handle<VillageDecorationEffectController> m_decorations;
    base::Ref<EffectInfo::Reference> m_waves;
    bool m_isOutside = true;
    ViewSubscriptions m_subscriptions;
    std::optional<BX::Core::Registered<VillageRenderer>> m_registered;
    std::optional<BX::Core::Registered<::OutlineManager>> m_registeredOutlines;
};
