#pragma once

#include "client/presentation/village/IDisabledBuildings.h"
#include "client/presentation/village/VillageBuildingInteriorRenderer.h"
#include "client/presentation/village/VillageBuildingRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "ui/manager/UIServices.h"

/// A screen that uses the interior of its building.
struct IInteriorListener {
    virtual ~IInteriorListener() = default;
    virtual VillageBuildingType InteriorBuilding() const = 0;
    virtual void OnInteriorShown(VillageBuildingInteriorRenderer& interior) = 0;
    virtual void OnInteriorHide(VillageBuildingInteriorRenderer& interior) = 0;
};

/// Renders each building of the village in its current state, and lets the player enter one at a time.
class VillageBuildingsRenderer final : public base::Object,
                                       public ZR_Client::UI::IVillageBuildings,
                                       public IDisabledBuildings {
public:
    explicit VillageBuildingsRenderer(::VillageRenderer& village) : m_village(village) {}

    void Init();
    void DeInit();
    void Tick();

    // ---- Exteriors

    ActionNative<VillageBuildingRenderer&> EventBuildingExteriorRegistered;
    ActionNative<VillageBuildingRenderer&> EventBuildingExteriorWillBeDeregistered; ///< it is still complete
    ActionNative<VillageBuildingRenderer&> EventBuildingExteriorDeregistered;

    /// The exteriors of all buildings except the arsenal. When a building changes, its exterior is replaced.
    const BXDictionary<VillageBuildingType, engine::Handle<VillageBuildingRenderer>>& ExteriorRenderers() const {
        return m_exteriors;
    }
    engine::Handle<VillageBuildingRenderer> GetBuildingExterior(VillageBuildingType type) const;
    /// Calls `add` for each current exterior and for each that is added later, and `willBeRemoved` and `removed` when
    /// one is removed.
    void StartCollectionBuildingExteriorRenderer(const Handler<VillageBuildingRenderer&>& add,
                                                 const Handler<VillageBuildingRenderer&>& willBeRemoved,
                                                 const Handler<VillageBuildingRenderer&>& removed);
    /// Ends the subscription, and calls `willBeRemoved` and `removed` for each current exterior.
    void StopCollectionBuildingExteriorRenderer(const Handler<VillageBuildingRenderer&>& add,
                                                const Handler<VillageBuildingRenderer&>& willBeRemoved,
                                                const Handler<VillageBuildingRenderer&>& removed);
    /// Buildings that the tutorial has locked for now.
    BXList<VillageBuildingType> DisableBuildingTypes;
    bool IsDisabled(VillageBuildingType building) const override { return DisableBuildingTypes.Contains(building); }

    // ---- Interiors

    // Raised when the player has entered or left a building.
    ActionNative<VillageBuildingRenderer&> EventBuildingShown, EventBuildingHided;

    base::Ref<engine::Request> LoadVillageBuilding(VillageBuildingType type) override;
    /// Throws KeyNotFoundException for a building without an exterior. If the interior can't be shown, throws and
    /// leaves the player outside.
    void ShowVillageBuilding(VillageBuildingType type) override;
    void HideActiveBuilding(bool switchToMainCamera) override;
    /// The exterior of the building that the player is in, or null.
    engine::Handle<VillageBuildingRenderer> ActiveExterior() const { return GetBuildingExterior(m_enteredBuilding); }
    const engine::Handle<VillageBuildingInteriorRenderer>& ActiveInterior() const noexcept { return m_interior; }
    bool IsEntered(const VillageBuilding& building) const { return m_enteredBuilding == building.BuildingType(); }

    // If the interior of its building is shown, the listener is notified immediately.
    void AddInteriorListener(IInteriorListener& listener);
    void RemoveInteriorListener(IInteriorListener& listener);

private:
    void OnBuildingRegistered(VillageBuilding& building);
    void OnBuildingDeregistered(VillageBuilding& building);
    void OnBuildingUpgradeFinished(VillageBuilding& building, bool isUpgraded);
    void OnLevelChanged(int32_t villageLevel);
    void OnTutorialScreenPlayed(int32_t packageID, int32_t screenID);
    void OnTaskRewardTaken(int32_t taskID);

    VillageBuildingRenderer& CreateExteriorRenderer(VillageBuilding& building);
    void DestroyExteriorRenderer(VillageBuildingType type);
    void RespawnBuilding(VillageBuilding& building);

    void ShowInterior(VillageBuilding& building);
    void PlaceCamera(const engine::Camera& camera) const;
    template <class F> void ForEachListener(F action);

    ::VillageRenderer& m_village;
    base::Ref<VillageController> m_controller;
    engine::Handle<engine::SceneObject> m_holder; // the parent of all exteriors and interiors
    BXDictionary<VillageBuildingType, engine::Handle<VillageBuildingRenderer>> m_exteriors;
    int32_t m_greatHallLevel = 0;                               // its model's number; depends on the village's level
    VillageBuildingType m_enteredBuilding{};                    // Undefined while the player is outside
    engine::Handle<VillageBuildingInteriorRenderer> m_interior; // of the entered building
    BXList<IInteriorListener*> m_interiorListeners;
    ViewSubscriptions m_subscriptions;
    std::optional<BX::Core::Registered<ZR_Client::UI::IVillageBuildings, IDisabledBuildings>> m_registered;
};
