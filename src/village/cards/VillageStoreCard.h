#pragma once

#include "game/data/balance/CardBalance.h"

/// A card that the trader offers to this player: some copies, of which each costs more than the one before.
class VillageStoreCard : public base::Object {
public:
    /// As many as there are of the quality.
    VillageStoreCard(int32_t settingsID, CardQuality quality);
    explicit VillageStoreCard(const ZR_Core::StoreCard& desc);

    int32_t ID() const { return m_id; } ///< by its type and quality: the store has one of each
    int32_t SettingsID() const { return m_desc.SettingsID; }
    CardQuality Quality() const { return m_desc.Quality; }
    CardType Type() const { return m_settings->Type(); }
    const ZR_Core::CardQualitySettings& QualitySettings() const { return *m_settings->Qualities[Quality()]; }
    int32_t PremiumCost() const { return m_premiumCost; }
    int32_t SilverCost() const { return m_silverCost; }
    int32_t Count() const { return m_desc.Count; } ///< still for sale
    bool IsEmpty() const { return Count() == 0; }
    const ZR_Core::StoreCard& Desc() const { return m_desc; }

    /// One copy less. The price of the last one stays.
    void BuyCard();
    void CalculateParameters();

private:
    ZR_Core::StoreCard m_desc;
    base::Ref<const ZR_Core::CardSettingsDesc> m_settings;
    int32_t m_id = 0;
    int32_t m_premiumCost = 0;
    int32_t m_silverCost = 0;
};
