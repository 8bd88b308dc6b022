#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/kinds/Metagame.h"
#include "village/Forward.h"

/// The buildings of a village, one of each type.
class VillageBuildingsController : public base::Object {
public:
    ActionNative<VillageBuilding&> EventBuildingRegistered;
    ActionNative<VillageBuilding&> EventBuildingDeregistered;
    ActionNative<VillageBuilding&> EventBuildingUpgradeStarted;

    void Init(::VillageController& controller, const VillageSessionDesc& desc);
    void Tick();
    void DeInit();
    void Pack(VillageSessionDesc& desc) const;

    /// False on the host while the owner is offline: finished upgrades and items wait for them.
    bool IsFinishingEnabled = true;

    ::VillageController& VllageController() const { return *m_villageController; }
    /// In the order of their registration. During the Init of a building, those after it are still missing.
    const BXDictionary<VillageBuildingType, base::Ref<VillageBuilding>>& Buildings() const { return m_buildings; }

    // Throw KeyNotFoundException before Init.
    VillageBuilding& GetBuilding(VillageBuildingType type) const { return *m_buildings[type]; }
    ::GreatHall& GreatHall() const;
    ::Smithy& Smithy() const;
    ::Shrine& Shrine() const;
    ::Arsenal& Arsenal() const;
    ::Drakkar& Drakkar() const;
    ::Knorr& Knorr() const;
    ::Shipyard& Shipyard() const;
    ::Ting& Ting() const;
    ::Videzevud& Videzevud() const;
    ::ClanHall& ClanHall() const;

    /// Calls `add` for all buildings and for each new one, and `remove` for each one that is removed.
    void StartBuildingCollection(const Handler<VillageBuilding&>& add, const Handler<VillageBuilding&>& remove);
    void StopBuildingCollection(const Handler<VillageBuilding&>& add, const Handler<VillageBuilding&>& remove);

private:
    template <class Building> Building& Get(VillageBuildingType type) const;
    void OnUpgradeStarted(VillageBuilding& building) { EventBuildingUpgradeStarted.SafeInvoke(building); }

    base::Ptr<::VillageController> m_villageController;
    BXDictionary<VillageBuildingType, base::Ref<VillageBuilding>> m_buildings;
};
