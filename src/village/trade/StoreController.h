#pragma once

#include "game/data/records/VillageRecords.h"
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
};
