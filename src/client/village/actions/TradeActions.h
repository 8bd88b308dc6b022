#pragma once

#include "client/village/actions/PlayerAction.h"
#include "core/events/Handler.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/StoreBalance.h"
#include "game/data/records/EquipmentRecords.h"

enum class ExchangeResult : int32_t;

// Purchases from the trader and the shipwright, and the exchange of money and resources.
namespace PlayerActions {

// ---- Sacks

void BuyResourcesSacks(CraftingResourceType resource, SackStoreType sack);
/// When the host answers, VillageEvents::EventMaterialsUnpacked or EventRunesUnpacked reports the contents.
void UnpackResourcesSacks(CraftingResourceType resource, int32_t count);

// ---- Figureheads and rings, which are bought once and can then be worn

void BuyDrakkarHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head);
void SetupDrakkarHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head);
/// `title` is the title that a player needs for this ring.
void BuyRing(VIPStatus title, const VIPRingDesc& ring);
/// Takes the free ring of each title that the player has reached.
void ClaimTitleRings();
/// VIPRingType::Default means no ring.
void SetupRing(const VIPRingDesc& ring);

// ---- Equipment. The trader's offers are in the KnorrEquipmentControllerClient.

Task<> BuyEquipment(const KnorrStoreSectionSlotDesc<EquipmentItemDesc>& offer);
/// Pays for other equipment to be offered immediately.
Task<> RefreshEquipment();
/// Raises VillageEvents::EventShowAssortment: the player has looked at the equipment for sale.
void ViewAssortment();

// ---- Exchange

/// The callback is called when the player has the resource. `sourceID` names the purpose.
void ConvertResource(ResourceConversionPair pair, int32_t targetResourceAmount, std::string sourceID,
                     Handler<> callback);
/// Buys one of the fixed amounts of silver that are sold for gold. The host sets the price.
Task<> BuySilver(int32_t amount);
/// Exchanges materials and runes for others.
Task<ExchangeResult> Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to);

// ---- Personal offers. They only lower prices once the player has seen them

void SendPersonalOfferViewed(PersonalOfferType type);
/// Only records that the player has seen an instant offer. No price depends on that.
void SetInstantOfferViewed(PersonalOfferType type);

}
