#pragma once

#include "client/village/deeds/Deed.h"
#include "core/events/Handler.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/StoreBalance.h"
#include "game/data/records/EquipmentRecords.h"

enum class ExchangeResult : int32_t;

// What the trader and the shipwright sell, and money and goods for others.
namespace Deeds {

// ---- Sacks

void BuyResourcesSacks(CraftingResourceType resource, SackStoreType sack);
/// What was in them comes with VillageEvents::EventMaterialsUnpacked or EventRunesUnpacked.
void UnpackResourcesSacks(CraftingResourceType resource, int32_t count);

// ---- Figureheads and rings, which are bought once and then worn

void BuyDrakkarHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head);
void SetupDrakkarHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head);
/// Rings are sold by titles.
void BuyRing(VIPStatus title, const VIPRingDesc& ring);
/// Each title has one that costs nothing.
void TakeRingsOfTitles();
/// The default one is none.
void SetupRing(const VIPRingDesc& ring);

// ---- Equipment. The offers of the trader are in the KnorrEquipmentControllerClient.

Task<> BuyEquipment(const KnorrStoreSectionSlotDesc<EquipmentItemDesc>& offer);
/// Other equipment at once, for money.
Task<> RefreshEquipment();
/// The player looks at what there is.
void ViewAssortment();

// ---- Money for money, goods for goods

/// Calls back when it is there. `sourceID` tells what it is for.
void ConvertResource(ResourceConversionPair pair, int32_t targetResourceAmount, std::string sourceID,
                     Handler<> callback);
/// One of the fixed amounts of silver that are sold for gold. The host says what it costs.
Task<> BuySilver(int32_t amount);
/// Materials and runes for others.
Task<ExchangeResult> Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to);

// ---- Offers for him alone get cheaper when he has seen them

void SendPersonalOfferViewed(PersonalOfferType type);
void SetInstantOfferViewed(PersonalOfferType type);

}
