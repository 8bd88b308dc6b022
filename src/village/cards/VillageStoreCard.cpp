/*
 * Works out the store ID and the current prices of an offer from its settings and the copies left.
 * Construction finds the settings and calculates both; each purchase lowers the count and
 * recalculates while copies remain.
 */
#include "village/cards/VillageStoreCard.h"

#include "base/Rounding.h"
#include "game/balance/BalanceManager.h"

using ZR_Core::Managers::BalanceManager;

VillageStoreCard::VillageStoreCard(int32_t settingsID, CardQuality quality)
    : VillageStoreCard({settingsID, quality, BalanceManager::Instance().GetCardMaxBoughtCount(quality)}) {}

VillageStoreCard::VillageStoreCard(const ZR_Core::StoreCard& desc)
    : m_desc(desc), m_settings(BalanceManager::Instance().GetCardSettings(desc.SettingsID)) {
    if (!m_settings) throw base::KeyNotFoundException("Unknown card settings " + base::ToText(desc.SettingsID));
    CalculateParameters();
}

void VillageStoreCard::BuyCard() {
    // Callers must check IsEmpty first, since a count of -1 wouldn't be seen as empty.
    m_desc.Count--;
    if (!IsEmpty()) CalculateParameters();
}

void VillageStoreCard::CalculateParameters() {
    const auto& balance = BalanceManager::Instance();
    // Type in the upper 16 bits, quality in the lower: type 3 with quality 2 gives 196610.
    m_id = static_cast<int32_t>(Type()) << 16 | (static_cast<int32_t>(Quality()) & 0xFFFF);
    // A stored card may have more copies than a newer balance allows.
    const int32_t bought = std::max(balance.GetCardMaxBoughtCount(Quality()) - Count(), 0);
    // Grows evenly, without compounding: at 0.5 per copy, two bought copies double the base cost.
    const float multiplier = balance.GetCardCostMultiplier(Quality()) * static_cast<float>(bought) + 1;
    const ZR_Core::CardCostDesc& cost = QualitySettings().Cost;
    m_premiumCost = base::Rounded(multiplier * static_cast<float>(cost.PremiumCost));
    m_silverCost = base::Rounded(multiplier * static_cast<float>(cost.SilverCost));
}
