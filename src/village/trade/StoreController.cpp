#include "village/trade/StoreController.h"

#include "base/Rounding.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/session/Calendar.h"
#include "village/session/GameTime.h"
#include "village/trade/PersonalOffersController.h"

using ZR_Core::Managers::BalanceManager;

void StoreController::Init(::VillageController& controller) {
    m_controller = &controller;
    const StoreSettingsDesc& settings = Rules().StoreSettings;
    for (const auto& [resource, sacks] : {std::pair(CraftingResourceType::Material, &settings.MaterialSacks),
                                          std::pair(CraftingResourceType::Rune, &settings.RuneSacks)}) {
        auto& bySize = m_sackDescs.Add(resource, {});
        for (const SackStoreDesc& sack : *sacks) bySize.Add(sack.Type, sack);
    }
}

void StoreController::DeInit() {
    m_sackDescs.Clear();
    m_controller = nullptr;
}

int32_t StoreController::GetCostWithDiscountPercent(int32_t baseCost, int32_t percent) {
    const float fraction = static_cast<float>(percent) * -0.01f + 1;
    const int32_t cost = base::TowardZero(fraction * static_cast<float>(baseCost));
    return cost % 5 == 0 ? cost : cost - cost % 5 + 5;
}

int32_t StoreController::GetStoreDescCost(PersonalOfferType type, int32_t cost, int32_t& offerPercent,
                                          bool withOffers) const {
    offerPercent = 0;
    const bool hasOffer =
        type != PersonalOfferType::None && withOffers &&
        m_controller->PersonalOffersController->IsPersonalOfferExists(type, /*isViewedByPlayer*/ true);
    return hasOffer ? GetStoreDescOfferCost(type, cost, offerPercent) : cost;
}

int32_t StoreController::GetStoreDescOfferCost(PersonalOfferType type, int32_t cost, int32_t& offerPercent) {
    offerPercent = BalanceManager::Instance().PersonalOffers[type]->OfferCostPercent; // the discount, despite its name
    return GetCostWithDiscountPercent(cost, offerPercent);
}

int32_t StoreController::GetCharacterCostWithDiscount(PremiumCharacterType type, int32_t baseCost) const {
    int32_t offerPercent;
    return GetCharacterOfferPercentTry(type, offerPercent) ? GetCostWithDiscountPercent(baseCost, offerPercent)
                                                           : baseCost;
}

bool StoreController::GetCharacterOfferPercentTry(PremiumCharacterType type, int32_t& offerPercent) const {
    const base::DateTime now = GameTime();
    for (const auto& discount : BalanceManager::Instance().CharactersDiscounts) {
        const int32_t* percent = discount->Characters.Find(type);
        if (!percent) continue;
        const auto time = GetRepeatedPeriod({discount->StartDate, discount->EndDate}, discount->RepeatDays, now);
        if (time.Start <= now && now < time.Finish) return offerPercent = *percent, true;
    }
    return offerPercent = 0, false;
}
