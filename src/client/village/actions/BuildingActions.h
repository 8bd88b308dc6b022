#pragma once

#include "client/village/actions/PlayerAction.h"
#include "game/data/kinds/Metagame.h"

namespace ZR_Core {
struct PremiumAccountPurchaseDesc;
}

// Building upgrades, and the premium time and chests of the Videzevud.
namespace PlayerActions {

void BuildingStartUpgrade(VillageBuilding& building);
/// Input is blocked until the host has sent the price.
void FinishUpgradeProcessInstantly(VillageBuilding& building);
/// The host's answer has the refund.
void CancelBuildingUpgrade(VillageBuilding& building);
/// The upgrade is completed sooner because the player has watched an advert.
void SpeedUpUpgrade(VillageBuildingType building);

void PurchasePremiumAccountTime(const PremiumAccountPurchaseDesc& offer);
/// Opens one of the day's chests. The host's answer has the contents.
Task<> CollectChest(int32_t level);

}
