#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/balance/StoreBalance.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// The prices for this player. Client and host both use them, so that players see the price that the host charges.
class StoreController : public base::Object {
public:
    void Init(::VillageController& controller);
    void DeInit();

    /// The price less this percentage, rounded up to a multiple of 5.
    static int32_t GetCostWithDiscountPercent(int32_t baseCost, int32_t percent);

    // ---- Personal offers, which lower prices only after the player has seen them

    int32_t GetStoreDescCost(PersonalOfferType type, int32_t cost, bool withOffers) const {
        int32_t offerPercent;
        return GetStoreDescCost(type, cost, offerPercent, withOffers);
    }
    int32_t GetStoreDescCost(PersonalOfferType type, int32_t cost, int32_t& offerPercent, bool withOffers) const;
    /// The price with the offer, whether or not the player has it. Throws KeyNotFoundException for an offer that is
    /// missing from the balance.
    static int32_t GetStoreDescOfferCost(PersonalOfferType type, int32_t cost, int32_t& offerPercent);

    // ---- Premium heroes are cheaper on some days

    int32_t GetCharacterCostWithDiscount(PremiumCharacterType type, int32_t baseCost) const;
    bool GetCharacterOfferPercentTry(PremiumCharacterType type, int32_t& offerPercent) const;
    bool IsCharacterHasDiscount(PremiumCharacterType type) const {
        int32_t offerPercent;
        return GetCharacterOfferPercentTry(type, offerPercent);
    }

    static int32_t GetPremiumAccountCost(const PremiumAccountPurchaseDesc& desc) { return desc.Cost; }

    // ---- Sacks. Throw KeyNotFoundException for a size that isn't sold.

    using ResourceCost = std::pair<ResourceType, int32_t>;
    const SackStoreDesc& GetDesc(CraftingResourceType resource, SackStoreType size) const {
        return m_sackDescs[resource][size];
    }
    ResourceCost GetMaterialSackCost(SackStoreType size) const { return CostOf(CraftingResourceType::Material, size); }
    ResourceCost GetRuneSackCost(SackStoreType size) const { return CostOf(CraftingResourceType::Rune, size); }
    int32_t GetMaterialSackCount(SackStoreType size) const {
        return GetSackCount(CraftingResourceType::Material, size);
    }
    int32_t GetRuneSackCount(SackStoreType size) const { return GetSackCount(CraftingResourceType::Rune, size); }
    int32_t GetSackCount(CraftingResourceType resource, SackStoreType size) const {
        return GetDesc(resource, size).Count;
    }

private:
    ResourceCost CostOf(CraftingResourceType resource, SackStoreType size) const {
        return {GetDesc(resource, size).ResourceType, GetDesc(resource, size).Cost};
    }

    base::Ptr<::VillageController> m_controller;
    BXDictionary<CraftingResourceType, BXDictionary<SackStoreType, SackStoreDesc>> m_sackDescs;
};
