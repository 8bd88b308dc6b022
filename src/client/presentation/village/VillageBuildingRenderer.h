#pragma once

#include "client/presentation/outlines/OutlineAnimationController.h"
#include "core/events/ViewSubscriptions.h"
#include "village/buildings/VillageBuilding.h"

class VillageBuildingsRenderer;
class VillageRenderer;

/// The exterior of a building in the village, on the root of its template. Each look of the building has its own
/// template. Components from screens/village/, on the same object or below, make the building react to the player.
class VillageBuildingRenderer : public engine::Component, public IOutlineAnimated {
public:
    virtual void Init(VillageRenderer& village, VillageBuildingsRenderer& buildings, ::VillageBuilding& building);
    virtual void DeInit();

    // Only valid between Init and DeInit.

    ::VillageBuilding& VillageBuilding() const { return *m_villageBuilding; }
    ::VillageRenderer& VillageRenderer() const { return *m_villageRenderer; }
    ::VillageBuildingsRenderer& VillageBuildingsRenderer() const { return *m_buildingsRenderer; }

    /// The position of the building's bubble, and of effects on the building.
    const engine::Handle<engine::SceneObject>& BubbleSpawnPoint() const noexcept { return m_bubbleSpawnPoint; }
    const engine::Handle<engine::SceneObject>& EffectSpawnPoint() const noexcept { return m_effectSpawnPoint; }
    const BXList<engine::Handle<engine::Renderer>>& Renderers() const noexcept { return m_renderers; }
    Controllers& OutlineControllers() override { return m_outlineControllers; }
    bool NotBlink() const override { return true; } ///< an outline that is already playing isn't restarted
    RECORD(VillageBuildingRenderer)

protected:
    ViewSubscriptions m_subscriptions; // cleared by DeInit

private:
    engine::Handle<engine::SceneObject> m_bubbleSpawnPoint, m_effectSpawnPoint;
    engine::Handle<engine::SceneObject> m_works; // shown during an upgrade; null if the building can't be upgraded
    BXList<engine::Handle<engine::Renderer>> m_renderers;

    base::Ref<::VillageBuilding> m_villageBuilding;
    base::Ptr<::VillageRenderer> m_villageRenderer;
    base::Ptr<::VillageBuildingsRenderer> m_buildingsRenderer;
    Controllers m_outlineControllers;
};
