#pragma once

#include "app/effects/EffectInfo.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "client/presentation/village/VillageBuildingsRenderer.h"
#include "client/presentation/village/VillageSettings.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/ITickable.h"

class VillageDecorationEffectController;
class Water;

/// Shows the player's village, from the moment when its scene is loaded until the player leaves it. Others reach it as
/// VillageRenderer::Instance(), which is null elsewhere.
class VillageRenderer final : public base::Object,
                              public BX::Core::ITickable,
                              public BX::Core::SingletonManual<VillageRenderer> {
public:
    VillageRenderer();
    ~VillageRenderer() override;

    /// Throws AssertionException for a scene that isn't a village. Its intro is quieter.
    void Init(bool isVillageIntro);
    /// Also after an Init that has failed.
    void Dispose();

    ::OutlineManager OutlineManager{false};
    const base::Ref<::VillageBuildingsRenderer> VillageBuildingsRenderer;
    ::VillageSettings& VillageSettings() const { return *m_settings; }

    /// Switches the lights of the village, which rooms do without.
    void SetVillageLightsActivity(bool areOn) const;
    /// In a closed room no snow falls.
    void SetOutside(bool isOutside);
    /// One of those that the player's quality settings have.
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
