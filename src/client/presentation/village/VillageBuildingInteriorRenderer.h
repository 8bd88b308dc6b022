#pragma once

#include "base/Cancellation.h"
#include "client/presentation/village/VillageCharacters.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/render/Camera.h"
#include "village/buildings/VillageBuilding.h"

class VillageBuildingRenderer;
class VillageBuildingsRenderer;
class VillageRenderer;

/// The interior of a building, while the player is in it. On the root of its template; replaces the light and the
/// sounds of the village with its own, and assigns its slots to the player's heroes.
class VillageBuildingInteriorRenderer : public engine::Component {
public:
    using Heroes = BXDictionary<int32_t, base::Ref<CharacterDesc>>;

    // Called in this order: Init, Show, Tick once a frame, Hide, DeInit.

    virtual void Init(VillageRenderer& village, VillageBuildingsRenderer& buildings, ::VillageBuilding& building);
    virtual void Show(VillageBuildingRenderer& exterior);
    /// Called when the building's exterior has changed while the player is inside.
    virtual void OnExteriorReplaced(VillageBuildingRenderer& exterior) {}
    virtual void Tick() {}
    virtual void Hide(VillageBuildingRenderer& exterior);
    virtual void DeInit();

    ::VillageBuilding& VillageBuilding() const { return *m_villageBuilding; }
    /// The initial position of the camera.
    const engine::Handle<engine::SceneObject>& StartCameraPoint() const noexcept { return m_startCameraPoint; }
    const BXList<engine::Handle<VillageCharacterSlot>>& CharacterSlots() const noexcept { return m_characterSlots; }
    /// Cancelled when the player leaves.
    base::CancellationToken Token() const { return m_cancellation.Token(); }
    RECORD(VillageBuildingInteriorRenderer)

protected:
    /// True if the player's heroes stand in the slots.
    virtual bool ShouldDistributeCharacters() const { return false; }

    ::VillageRenderer& VillageRenderer() const { return *m_villageRenderer; }
    ::VillageBuildingsRenderer& VillageBuildingsRenderer() const { return *m_buildingsRenderer; }

    ViewSubscriptions m_subscriptions;       // cleared by DeInit
    engine::Handle<engine::Camera> m_camera; // the camera that shows the interior

private:
    engine::Routine<> ShowHeroes();
    void DistributeCharacters(const Heroes& heroes) const;
    engine::Routine<> PlayTutorial();

    engine::Handle<engine::SceneObject> m_startCameraPoint;
    bool m_stopMainTheme = false, m_stopEmbientSounds = true; // of the village
    BXList<engine::Handle<VillageCharacterSlot>> m_characterSlots;
    /// The models of all characters that can stand in the slots. Listed here so that they are loaded with the interior.
    BXList<base::Ref<engine::SceneObject>> m_people;
    bool m_disableVillageLightsOnEnter = false;
    bool m_disableFog = false; // for closed rooms: no snow falls there, either

    bool m_hadFog = false; // whether the camera had fog before the player entered
    base::Ref<::VillageBuilding> m_villageBuilding;
    base::Ptr<::VillageRenderer> m_villageRenderer;
    base::Ptr<::VillageBuildingsRenderer> m_buildingsRenderer;
    base::CancellationSource m_cancellation;
};
