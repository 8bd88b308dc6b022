#pragma once

#include "client/presentation/village/IDisabledBuildings.h"
#include "client/presentation/village/VillageBuildingInteriorRenderer.h"
#include "client/presentation/village/VillageBuildingRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "ui/manager/UIServices.h"

/// A screen that needs the room of its building.
struct IInteriorListener {
    virtual ~IInteriorListener() = default;
    virtual VillageBuildingType InteriorBuilding() const = 0;
    virtual void OnInteriorShown(VillageBuildingInteriorRenderer& interior) = 0;
    virtual void OnInteriorHide(VillageBuildingInteriorRenderer& interior) = 0;
};

/// Shows each building of the village as it looks now, and lets the player into one at a time.
class VillageBuildingsRenderer final : public base::Object,
                                       public ZR_Client::UI::IVillageBuildings,
                                       public IDisabledBuildings {
public:
    explicit VillageBuildingsRenderer(::VillageRenderer& village) : m_village(village) {}

    void Init();
    void DeInit();
    void Tick();

    // ---- From outside

    ActionNative<VillageBuildingRenderer&> EventBuildingExteriorRegistered;
    ActionNative<VillageBuildingRenderer&> EventBuildingExteriorWillBeDeregistered; ///< while it is still whole
    ActionNative<VillageBuildingRenderer&> EventBuildingExteriorDeregistered;

    /// What shows all buildings but the arsenal. One that looks different gets another.
    const BXDictionary<VillageBuildingType, engine::Handle<VillageBuildingRenderer>>& ExteriorRenderers() const {
        return m_exteriors;
    }
    engine::Handle<VillageBuildingRenderer> GetBuildingExterior(VillageBuildingType type) const;
    void StartCollectionBuildingExteriorRenderer(const Handler<VillageBuildingRenderer&>& add,
                                                 const Handler<VillageBuildingRenderer&>& willBeRemoved,
                                                 const Handler<VillageBuildingRenderer&>& removed);
    void StopCollectionBuildingExteriorRenderer(const Handler<VillageBuildingRenderer&>& add,
                                                const Handler<VillageBuildingRenderer&>& willBeRemoved,
                                                const Handler<VillageBuildingRenderer&>& removed);
    /// Buildings that the tutorial has locked for now.
    BXList<VillageBuildingType> DisableBuildingTypes;
    bool IsDisabled(VillageBuildingType building) const override { return DisableBuildingTypes.Contains(building); }

    // ---- From inside

    ActionNative<VillageBuildingRenderer&> EventBuildingShown, EventBuildingHided; ///< the player is in it; was in it

    base::Ref<engine::Request> LoadVillageBuilding(VillageBuildingType type) override;
    /// Throws KeyNotFoundException for one without an exterior. When its room can't be shown, the player stays outside.
    void ShowVillageBuilding(VillageBuildingType type) override;
    void HideActiveBuilding(bool switchToMainCamera) override;
    /// What shows the building that the player is in, or none.
    engine::Handle<VillageBuildingRenderer> ActiveExterior() const { return GetBuildingExterior(m_entered); }
    const engine::Handle<VillageBuildingInteriorRenderer>& ActiveInterior() const noexcept { return m_interior; }
    bool IsEntered(const VillageBuilding& building) const { return m_entered == building.BuildingType(); }

    // They are told at once of a room that is shown.
    void AddInteriorListener(IInteriorListener& listener);
    void RemoveInteriorListener(IInteriorListener& listener);

private:
    void OnBuildingRegistered(VillageBuilding& building);
    void OnBuildingDeregistered(VillageBuilding& building);
    void OnBuildingUpgradeFinished(VillageBuilding& building, bool hasRisen);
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
    engine::Handle<engine::SceneObject> m_holder; // above all that it shows
    BXDictionary<VillageBuildingType, engine::Handle<VillageBuildingRenderer>> m_exteriors;
    int32_t m_greatHallLevel = 0;                               // that is shown
    VillageBuildingType m_entered{};                            // Undefined while the player is outside
    engine::Handle<VillageBuildingInteriorRenderer> m_interior; // of that building
    BXList<IInteriorListener*> m_interiorListeners;
    ViewSubscriptions m_subscriptions;
    std::optional<BX::Core::Registered<ZR_Client::UI::IVillageBuildings, IDisabledBuildings>> m_registered;
};
