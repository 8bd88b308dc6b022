#pragma once

#include "game/data/kinds/Items.h"
#include "village/Forward.h"

#include <string>

/// Changes gold into silver, once the host has allowed it.
class ResourceConverter : public base::Object {
public:
    void Init(::VillageController& villageController) { m_villageController = &villageController; }
    void DeInit() { m_villageController = nullptr; }

    /// Whether the player can pay for so much, at the price of the balance.
    bool CanConvert(ResourceConversionPair conversionPair, int32_t targetResourceAmount) const;
    /// Whether it is one of the fixed amounts for sale, and the player can pay for it.
    bool CanBuyOffer(ResourceConversionPair conversionPair, int32_t targetResourceAmount) const;
    /// At the price of the balance, which it returns.
    int32_t ConvertResource(ResourceConversionPair conversionPair, const std::string& sourceId,
                            int32_t targetResourceAmount);
    /// At a price that the host has named.
    void ConvertResource(ResourceConversionPair conversionPair, const std::string& sourceId,
                         int32_t targetResourceAmount, int32_t sourceResourceAmount);

private:
    base::Ptr<::VillageController> m_villageController;
};
