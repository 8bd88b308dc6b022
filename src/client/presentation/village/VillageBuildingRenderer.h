#pragma once

#include "client/presentation/outlines/OutlineAnimationController.h"
#include "core/events/ViewSubscriptions.h"
#include "village/buildings/VillageBuilding.h"

class VillageBuildingsRenderer;
class VillageRenderer;

/// A building as one sees it in the village. Stands at the root of its template, of which there is one for each look of
/// the building. What the player does with a building in the scene is a behaviour of the village's screens on the same
/// object or below.
class VillageBuildingRenderer : public engine::Component, public IOutlineAnimated {
public:
    virtual void Init(VillageRenderer& village, VillageBuildingsRenderer& buildings, ::VillageBuilding& building);
    virtual void DeInit();

    // Between the two.

    ::VillageBuilding& VillageBuilding() const { return *m_villageBuilding; }
    ::VillageRenderer& VillageRenderer() const { return *m_villageRenderer; }
    ::VillageBuildingsRenderer& VillageBuildingsRenderer() const { return *m_buildingsRenderer; }

    /// Where the building's bubble floats, and where effects on the building appear.
    const engine::Handle<engine::SceneObject>& BubbleSpawnPoint() const noexcept { return m_bubbleSpawnPoint; }
    const engine::Handle<engine::SceneObject>& EffectSpawnPoint() const noexcept { return m_effectSpawnPoint; }
    const BXList<engine::Handle<engine::Renderer>>& Renderers() const noexcept { return m_renderers; }
    Controllers& OutlineControllers() override { return m_outlineControllers; }
    bool NotBlink() const override { return true; }
    RECORD(VillageBuildingRenderer)

protected:
    ViewSubscriptions m_subscriptions; // until DeInit

private:
    engine::Handle<engine::SceneObject> m_bubbleSpawnPoint, m_effectSpawnPoint;
    engine::Handle<engine::SceneObject> m_works; // stands there while the building is raised; none where that can't be
    BXList<engine::Handle<engine::Renderer>> m_renderers;

    base::Ref<::VillageBuilding> m_villageBuilding;
    base::Ptr<::VillageRenderer> m_villageRenderer;
    base::Ptr<::VillageBuildingsRenderer> m_buildingsRenderer;
    Controllers m_outlineControllers;
};
