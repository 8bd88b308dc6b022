#include "village/buildings/VillageBuilding.h"

#include "base/Rounding.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"

using ZR_Core::Managers::BalanceManager;

VillageBuilding::VillageBuilding(VillageBuildingType type) : m_type(type) {}
VillageBuilding::~VillageBuilding() = default;

InventoryJunk& VillageBuilding::InventoryJunk() const { return *VillageController().InventoryJunk; }

void VillageBuilding::Init(const VillageBuildingDesc& desc, ::VillageController& controller) {
    m_villageController = &controller;
    m_type = desc.VillageBuildingType;
    m_level = desc.Level();
    if (desc.IsUpgrading) m_upgradeProcess = base::Make<::UpgradeProcess>(*this, desc.UpgradeProcessDesc);
}

void VillageBuilding::DeInit() {
    m_upgradeProcess = nullptr;
    m_villageController = nullptr;
}

void VillageBuilding::Pack(VillageBuildingDesc& desc) const {
    desc.VillageBuildingType = m_type;
    desc.IsUpgrading = IsUpgrading();
    desc.SetLevel(m_level);
    desc.UpgradeProcessDesc = {};
    if (m_upgradeProcess) m_upgradeProcess->Pack(desc.UpgradeProcessDesc);
}

bool VillageBuilding::IsFinishingEnabled() const {
    return VillageController().VillageBuildingsController->IsFinishingEnabled;
}

void VillageBuilding::Tick() {
    if (!m_upgradeProcess || !IsFinishingEnabled()) return;
    m_upgradeProcess->Tick();
    if (m_upgradeProcess && !m_upgradeProcess->IsRunning()) FinishUpgradeProcess();
}

// ---- Upgrades

static BalanceRecord<BuildingUpgradeDesc> UpgradeFrom(const VillageBuilding& building) {
    return BalanceManager::Instance().GetBuildingUpgradeDesc(building.BuildingType(), building.Level());
}

VillageBuilding::UpgradeObstacle VillageBuilding::FindUpgradeObstacle() const {
    if (IsUpgrading()) return UpgradeObstacle::UpgradeRunning;
    const auto upgrade = UpgradeFrom(*this);
    if (!upgrade) return UpgradeObstacle::HighestLevel;
    const bool canPay = VillageController().HasResourceCount(upgrade->CostResourceType, upgrade->Cost);
    return canPay ? UpgradeObstacle::None : UpgradeObstacle::Money;
}

void VillageBuilding::StartUpgrade() {
    const auto upgrade = UpgradeFrom(*this);
    VillageController().ChangeResourceCount(upgrade->CostResourceType, -upgrade->Cost,
                                            ResourceChangeReason::BuildingUpgradeStart,
                                            base::EnumText(upgrade->BuildingType), base::ToText(m_level));
    m_upgradeProcess = base::Make<::UpgradeProcess>(*this, upgrade);
    m_upgradeProcess->Start(GameTime());
    EventUpgradeStarted.SafeInvoke(*this);
}

void VillageBuilding::ReduceUpgradeTime(int32_t seconds) { m_upgradeProcess->ReduceProcessTime(seconds); }

/// The host had finished the upgrade before the player cancelled it.
void VillageBuilding::FinishCancelledUpgrade() {
    m_upgradeProcess = base::Make<::UpgradeProcess>(*this, UpgradeFrom(*this));
    FinishUpgradeProcess();
}

void VillageBuilding::CancelUpgrade(bool changeResources) {
    if (changeResources) {
        const auto upgrade = UpgradeFrom(*this);
        const float fraction = static_cast<float>(Rules().UpgradeCancelReturningResourcesPercent) / 100;
        VillageController().ChangeResourceCount(
            upgrade->CostResourceType, base::Rounded(fraction * static_cast<float>(upgrade->Cost)),
            ResourceChangeReason::BuildingUpgradeCancel, base::EnumText(upgrade->BuildingType));
    }
    m_upgradeProcess = nullptr;
    EventUpgradeFinished.SafeInvoke(*this, /*hasFinished*/ false);
}

void VillageBuilding::FinishUpgradeProcess() {
    const auto process = m_upgradeProcess;
    m_level++;
    OnUpgradeProcessFinished(*process);
    m_upgradeProcess = nullptr;
    EventUpgradeFinished.SafeInvoke(*this, /*hasFinished*/ true);
}
