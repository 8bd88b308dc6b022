#pragma once

#include "client/village/deeds/Deed.h"
#include "game/data/kinds/Metagame.h"

namespace ZR_Core {
struct PremiumAccountPurchaseDesc;
}

// Raising buildings, and what the Videzevud gives.
namespace Deeds {

void BuildingStartUpgrade(VillageBuilding& building);
/// Input is blocked until the host has said what it costs.
void FinishUpgradeProcessInstantly(VillageBuilding& building);
/// The host says what comes back.
void CancelBuildingUpgrade(VillageBuilding& building);
/// The building is ready sooner, for an advert that he has watched.
void HastenUpgrade(VillageBuildingType building);

void PurchasePremiumAccountTime(const PremiumAccountPurchaseDesc& offer);
/// One of the day. The host says what was in it.
Task<> CollectChest(int32_t level);

}
