#pragma once

#include "core/events/Event.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// One building: its level, and how it rises. Those that do something derive from it.
///
/// It is there from the Init of the buildings' controller until its DeInit, and knows its village in between.
class VillageBuilding : public base::Object {
public:
    explicit VillageBuilding(VillageBuildingType type);
    ~VillageBuilding() override;

    ActionNative<VillageBuilding&> EventUpgradeStarted;
    ActionNative<VillageBuilding&, bool> EventUpgradeFinished; ///< whether it has risen, or the player has given it up

    int32_t Level() const { return m_level; }
    VillageBuildingType BuildingType() const { return m_type; }
    ::VillageController& VillageController() const { return *m_villageController; }
    ::InventoryJunk& InventoryJunk() const;

    virtual void Init(const VillageBuildingDesc& desc, ::VillageController& controller);
    virtual void DeInit();
    virtual void Pack(VillageBuildingDesc& desc) const;
    virtual void Tick();

    /// The upgrade that is under way, or none.
    const base::Ref<::UpgradeProcess>& UpgradeProcess() const { return m_upgradeProcess; }
    bool IsUpgrading() const { return bool(m_upgradeProcess); }
    /// Why the next level can't be started now, or None. The screen, the player's action and the host all ask this.
    INNER_ENUM(UpgradeObstacle, int32_t, None, UpgradeRunning, HighestLevel, ProductionRunning, Money)
    virtual UpgradeObstacle FindUpgradeObstacle() const;
    virtual bool IsUpgradeAvailable() const { return FindUpgradeObstacle() == UpgradeObstacle::None; }
    /// Pays the whole price.
    void StartUpgrade();
    virtual void ReduceUpgradeTime(int32_t seconds);
    /// With `changeResources`, a part of the price comes back.
    void CancelUpgrade(bool changeResources);
    void FinishUpgradeProcess();
    /// The upgrade was cancelled here, but the host had finished it before.
    void FinishCancelledUpgrade();

protected:
    /// Whether work that is done ends now. At the host it waits for its owner, whose client tells of it.
    bool IsWorkEnding() const;
    /// The level has risen, and nobody has heard of it yet.
    virtual void OnUpgradeProcessFinished(::UpgradeProcess&) {}

private:
    VillageBuildingType m_type;
    int32_t m_level = 0;
    base::Ref<::UpgradeProcess> m_upgradeProcess;
    base::Ptr<::VillageController> m_villageController;
};
