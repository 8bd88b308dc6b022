#pragma once

#include "core/events/Event.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// A building with its level and its upgrades. Buildings that do more than that derive from it.
class VillageBuilding : public base::Object {
public:
    explicit VillageBuilding(VillageBuildingType type);
    ~VillageBuilding() override;

    ActionNative<VillageBuilding&> EventUpgradeStarted;
    ActionNative<VillageBuilding&, bool> EventUpgradeFinished; ///< false if the player has cancelled it

    int32_t Level() const { return m_level; }
    VillageBuildingType BuildingType() const { return m_type; }
    ::VillageController& VillageController() const { return *m_villageController; }
    ::InventoryJunk& InventoryJunk() const;

    virtual void Init(const VillageBuildingDesc& desc, ::VillageController& controller);
    virtual void DeInit();
    virtual void Pack(VillageBuildingDesc& desc) const;
    virtual void Tick();

    /// The running upgrade, or null.
    const base::Ref<::UpgradeProcess>& UpgradeProcess() const { return m_upgradeProcess; }
    bool IsUpgrading() const { return bool(m_upgradeProcess); }
    /// The reason why the next upgrade can't start now, or None. Used by the screens, the player's actions and the
    /// host.
    INNER_ENUM(UpgradeObstacle, int32_t, None, UpgradeRunning, HighestLevel, ProductionRunning, Money)
    virtual UpgradeObstacle FindUpgradeObstacle() const;
    virtual bool IsUpgradeAvailable() const { return FindUpgradeObstacle() == UpgradeObstacle::None; }
    /// Pays the full price.
    void StartUpgrade();
    virtual void ReduceUpgradeTime(int32_t seconds);
    /// With `changeResources`, refunds a part of the price.
    void CancelUpgrade(bool changeResources);
    void FinishUpgradeProcess();
    /// Called when the upgrade was cancelled here, but the host had already finished it.
    void FinishCancelledUpgrade();

protected:
    /// True if work is completed as soon as its time is over. The host waits until the owner is online, so that
    /// they see it happen.
    bool IsFinishingEnabled() const;
    /// Called when the level has risen, before listeners are notified.
    virtual void OnUpgradeProcessFinished(::UpgradeProcess&) {}

private:
    VillageBuildingType m_type;
    int32_t m_level = 0;
    base::Ref<::UpgradeProcess> m_upgradeProcess;
    base::Ptr<::VillageController> m_villageController;
};
