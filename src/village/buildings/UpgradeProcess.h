/*
 * Declares the process that ties one building to one upgrade record, from which its cost, currency
 * and base duration come. The building is held by reference and must outlive the process.
 */
#pragma once

#include "game/balance/BalanceRecords.h"
#include "game/data/balance/VillageBalance.h"
#include "village/buildings/VillageProcess.h"

/// Upgrades a building to the next level.
class UpgradeProcess : public VillageProcess {
public:
    UpgradeProcess(VillageBuilding& building, BalanceRecord<BuildingUpgradeDesc> upgrade);
    UpgradeProcess(VillageBuilding& building, const UpgradeProcessDesc& desc);

    VillageBuilding& Building;
    // Fixed at construction. A process restored from a saved description looks it up by type and
    // level, which may find nothing.
    const BalanceRecord<BuildingUpgradeDesc> UpgradeDesc;

    void FinishInstantly(bool changeMoney) override;
    void Pack(VillageProcessDesc& desc) const override;

    int32_t Cost() const override { return UpgradeDesc->Cost; }
    ResourceType CostResourceType() const override { return UpgradeDesc->CostResourceType; }
    int32_t BalanceProcessTime() const override;
    ZR_Core::TimeCostType TimeCostType() const override { return ZR_Core::TimeCostType::Upgrade; }
    ZR_Core::ResourceChangeReason ResourceChangeReason() const override;
    std::string SourceID() const override;
    std::string SourceDetails() const override;
};
