#pragma once

#include "base/Cancellation.h"
#include "client/presentation/village/VillageCharacters.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/render/Camera.h"
#include "village/buildings/VillageBuilding.h"

class VillageBuildingRenderer;
class VillageBuildingsRenderer;
class VillageRenderer;

/// The room of a building, as long as the player is in it. Stands at the root of its template, switches the light and
/// the sounds of the village over to those of the room, and gives its places to the player's heroes.
class VillageBuildingInteriorRenderer : public engine::Component {
public:
    using Heroes = BXDictionary<int32_t, base::Ref<CharacterDesc>>;

    // In this order: Init, Show, Tick once a frame, Hide, DeInit.

    virtual void Init(VillageRenderer& village, VillageBuildingsRenderer& buildings, ::VillageBuilding& building);
    virtual void Show(VillageBuildingRenderer& exterior);
    /// The building looks different now, while the player is in it.
    virtual void OnExteriorReplaced(VillageBuildingRenderer& exterior) {}
    virtual void Tick() {}
    virtual void Hide(VillageBuildingRenderer& exterior);
    virtual void DeInit();

    ::VillageBuilding& VillageBuilding() const { return *m_villageBuilding; }
    /// Where the camera begins.
    const engine::Handle<engine::SceneObject>& StartCameraPoint() const noexcept { return m_startCameraPoint; }
    const BXList<engine::Handle<VillageCharacterSlot>>& CharacterSlots() const noexcept { return m_characterSlots; }
    /// Cancelled when the player leaves.
    base::CancellationToken Token() const { return m_shown.Token(); }
    RECORD(VillageBuildingInteriorRenderer)

protected:
    /// Whether the player's heroes stand in the slots.
    virtual bool ShouldDistributeCharacters() const { return false; }

    ::VillageRenderer& VillageRenderer() const { return *m_villageRenderer; }
    ::VillageBuildingsRenderer& VillageBuildingsRenderer() const { return *m_buildingsRenderer; }

    ViewSubscriptions m_subscriptions;       // until DeInit
    engine::Handle<engine::Camera> m_camera; // that shows the room

private:
    engine::Routine<> ShowHeroes();
    void DistributeCharacters(const Heroes& heroes) const;
    engine::Routine<> PlayTutorial();

    engine::Handle<engine::SceneObject> m_startCameraPoint;
    bool m_stopMainTheme = false, m_stopEmbientSounds = true; // of the village
    BXList<engine::Handle<VillageCharacterSlot>> m_characterSlots;
    BXList<base::Ref<engine::SceneObject>> m_people; // who may stand there: they are loaded with the room
    bool m_disableVillageLightsOnEnter = false;
    bool m_disableFog = false;

    bool m_hadFog = false; // its camera, before the player came
    base::Ref<::VillageBuilding> m_villageBuilding;
    base::Ptr<::VillageRenderer> m_villageRenderer;
    base::Ptr<::VillageBuildingsRenderer> m_buildingsRenderer;
    base::CancellationSource m_shown;
};
