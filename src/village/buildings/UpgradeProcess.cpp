/*
 * Runs a building's upgrade as a timed village process. A process starts either from a balance
 * record or from a saved description, and then the balance supplies the record again by building
 * type and level. The process reads its type and level from the building, and finishing it hands
 * control back to that building.
 */
#include "village/buildings/UpgradeProcess.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageBuilding.h"
#include "village/buildings/VillageController.h"

using ZR_Core::Managers::BalanceManager;

UpgradeProcess::UpgradeProcess(VillageBuilding& building, BalanceRecord<BuildingUpgradeDesc> upgrade)
    : VillageProcess(building.VillageController()), Building(building), UpgradeDesc(std::move(upgrade)) {}

UpgradeProcess::UpgradeProcess(VillageBuilding& building, const UpgradeProcessDesc& desc)
    : VillageProcess(building.VillageController(), desc), Building(building),
      UpgradeDesc(BalanceManager::Instance().GetBuildingUpgradeDesc(desc.UpgradeDescBuildingType,
                                                                    desc.UpgradeDescBuildingLevel)) {}

void UpgradeProcess::FinishInstantly(bool changeMoney) {
    // The base class handles the finish and the money flag first, and only then is the building
    // told.
    VillageProcess::FinishInstantly(changeMoney);
    Building.FinishUpgradeProcess();
}

void UpgradeProcess::Pack(VillageProcessDesc& desc) const {
    VillageProcess::Pack(desc);
    // The cast isn't checked, so `desc` must really be an UpgradeProcessDesc.
    auto& upgrade = static_cast<UpgradeProcessDesc&>(desc);
    upgrade.UpgradeDescBuildingType = Building.BuildingType(); // UpgradeDesc may be missing from the balance
    upgrade.UpgradeDescBuildingLevel = Building.Level();
}

int32_t UpgradeProcess::BalanceProcessTime() const {
    // The VIP status is looked up on each call, so a change in VIP points affects the next result.
    return BalanceManager::Instance()
        .GetVIPStatusDescByVIPPoints(VillageController.VIPPoints())
        ->BuildingUpgradeTime(UpgradeDesc->UpgradeTime);
}
ResourceChangeReason UpgradeProcess::ResourceChangeReason() const {
    return ZR_Core::ResourceChangeReason::BuildingUpgradeFinish;
}
std::string UpgradeProcess::SourceID() const { return base::EnumText(Building.BuildingType()); }
std::string UpgradeProcess::SourceDetails() const { return base::ToText(Building.Level()); }
