#pragma once

#include "game/balance/BalanceManager.h"
#include "game/data/kinds/Village.h"
#include "village/Forward.h"

/// What things cost this player.
class StoreController : public base::Object {
public:
    void Init(::VillageController& controller) {}
    void DeInit() {}

    // ---- Still to come: nothing is cheaper yet

    int32_t GetStoreDescCost(PersonalOfferType type, int32_t cost, bool withOffers) const { return cost; }
    int32_t GetCharacterCostWithDiscount(PremiumCharacterType type, int32_t baseCost) const { return baseCost; }
    bool GetCharacterOfferPercentTry(PremiumCharacterType type, int32_t& offerPercent) const {
        return offerPercent = 0, false;
    }
    const SackStoreDesc& GetDesc(CraftingResourceType resource, SackStoreType size) const {
        const auto& store = ZR_Core::Managers::BalanceManager::Instance().GeneralSettings->StoreSettings;
        const auto& sacks = resource == CraftingResourceType::Material ? store.MaterialSacks : store.RuneSacks;
        return *sacks.Find([size](const SackStoreDesc& sack) { return sack.Type == size; });
    }
};
