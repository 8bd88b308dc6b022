#pragma once

#include "game/balance/BalanceRecords.h"
#include "game/data/balance/VillageBalance.h"
#include "village/buildings/VillageBuilding.h"

// Buildings that have little more than a level.

class Ting : public VillageBuilding {
public:
    Ting() : VillageBuilding(VillageBuildingType::Ting) {}
};

class ClanHall : public VillageBuilding {
public:
    ClanHall() : VillageBuilding(VillageBuildingType::ClanHall) {}
};

/// The player's ship, with its figurehead.
class Drakkar : public VillageBuilding {
public:
    Drakkar() : VillageBuilding(VillageBuildingType::Drakkar) {}

    ActionNative<const DrakkarHeadBalanceDesc&> EventDrakkarHeadSetup;

    void Init(const VillageBuildingDesc& desc, ::VillageController& controller) override;
    void Pack(VillageBuildingDesc& desc) const override;

    /// Null if the balance no longer has it.
    const BalanceRecord<DrakkarHeadBalanceDesc>& CurrentHead() const { return m_currentHead; }
    void SetCurrentHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head);

private:
    BalanceRecord<DrakkarHeadBalanceDesc> m_currentHead;
    DrakkarHeadType m_currentHeadType = DrakkarHeadType::Default;
};

/// The building where the ship is built. Reports the ship's upgrades.
class Shipyard : public VillageBuilding {
public:
    Shipyard() : VillageBuilding(VillageBuildingType::Shipyard) {}

    ActionNative<> EventDrakkarUpgradeStarted;
    ActionNative<> EventDrakkarUpgradeFinished; ///< also raised when the player cancels it

    void Init(const VillageBuildingDesc& desc, ::VillageController& controller) override;
    void DeInit() override;

private:
    void OnBuildingRegistered(VillageBuilding& building);
    void OnBuildingDeregistered(VillageBuilding& building);
    void OnDrakkarUpgradeStarted(VillageBuilding&) { EventDrakkarUpgradeStarted.SafeInvoke(); }
    void OnDrakkarUpgradeFinished(VillageBuilding&, bool) { EventDrakkarUpgradeFinished.SafeInvoke(); }
};
