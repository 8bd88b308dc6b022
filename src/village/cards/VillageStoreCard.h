#pragma once

#include "game/data/balance/CardBalance.h"

/// A card that the trader offers to this player, with a limited number of copies. Each copy costs more than the
/// previous one.
class VillageStoreCard : public base::Object {
public:
    /// With the maximum number of copies for this quality.
    VillageStoreCard(int32_t settingsID, CardQuality quality);
    explicit VillageStoreCard(const ZR_Core::StoreCard& desc);

    int32_t ID() const { return m_id; } ///< made from type and quality; the store has one card of each combination
    int32_t SettingsID() const { return m_desc.SettingsID; }
    CardQuality Quality() const { return m_desc.Quality; }
    CardType Type() const { return m_settings->Type(); }
    const ZR_Core::CardQualitySettings& QualitySettings() const { return *m_settings->Qualities[Quality()]; }
    int32_t PremiumCost() const { return m_premiumCost; }
    int32_t SilverCost() const { return m_silverCost; }
    int32_t Count() const { return m_desc.Count; } ///< still for sale
    bool IsEmpty() const { return Count() == 0; }
    const ZR_Core::StoreCard& Desc() const { return m_desc; }

    /// Removes one copy. After the last one, the price stays as it is.
    void BuyCard();
    /// Updates the ID and the prices.
    void CalculateParameters();

private:
    ZR_Core::StoreCard m_desc;
    base::Ref<const ZR_Core::CardSettingsDesc> m_settings;
    int32_t m_id = 0;
    int32_t m_premiumCost = 0;
    int32_t m_silverCost = 0;
};
