/*
 * Keeps the figurehead of the ship and passes the ship's upgrade events on through the shipyard.
 * The ship stores its figurehead both as a type, which is saved, and as a balance record, which is
 * looked up on loading. The shipyard holds no pointer to the ship: it subscribes when the ship is
 * registered and unsubscribes when it is deregistered.
 */
#include "village/buildings/SmallBuildings.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"

using ZR_Core::Managers::BalanceManager;

void Drakkar::Init(const VillageBuildingDesc& desc, ::VillageController& controller) {
    VillageBuilding::Init(desc, controller);
    // The type is kept apart from the record, so Pack can still write it when the balance has no
    // such figurehead.
    m_currentHeadType = static_cast<const DrakkarDesc&>(desc).CurrentHeadType;
    m_currentHead = FindRecord(BalanceManager::Instance().DrakkarHeads,
                               [this](const auto& head) { return head.Type == m_currentHeadType; });
}

void Drakkar::Pack(VillageBuildingDesc& desc) const {
    VillageBuilding::Pack(desc);
    static_cast<DrakkarDesc&>(desc).CurrentHeadType = m_currentHeadType;
}

// `head` must not be null. Both fields are set before the event, so listeners already see the new
// figurehead.
void Drakkar::SetCurrentHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    m_currentHead = head;
    m_currentHeadType = head->Type;
    EventDrakkarHeadSetup.SafeInvoke(*head);
}

void Shipyard::Init(const VillageBuildingDesc& desc, ::VillageController& controller) {
    VillageBuilding::Init(desc, controller);
    controller.VillageBuildingsController->StartBuildingCollection(Method<&Shipyard::OnBuildingRegistered>(this),
                                                                   Method<&Shipyard::OnBuildingDeregistered>(this));
}

void Shipyard::DeInit() {
    // Comes before the base DeInit because it still needs VillageController().
    VillageController().VillageBuildingsController->StopBuildingCollection(
        Method<&Shipyard::OnBuildingRegistered>(this), Method<&Shipyard::OnBuildingDeregistered>(this));
    VillageBuilding::DeInit();
}

void Shipyard::OnBuildingRegistered(VillageBuilding& building) {
    if (building.BuildingType() != VillageBuildingType::Drakkar) return;
    building.EventUpgradeStarted += Method<&Shipyard::OnDrakkarUpgradeStarted>(this);
    building.EventUpgradeFinished += Method<&Shipyard::OnDrakkarUpgradeFinished>(this);
}

// Must mirror OnBuildingRegistered, or the ship would keep calling this shipyard.
void Shipyard::OnBuildingDeregistered(VillageBuilding& building) {
    if (building.BuildingType() != VillageBuildingType::Drakkar) return;
    building.EventUpgradeStarted -= Method<&Shipyard::OnDrakkarUpgradeStarted>(this);
    building.EventUpgradeFinished -= Method<&Shipyard::OnDrakkarUpgradeFinished>(this);
}
