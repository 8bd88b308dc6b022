#pragma once

#include "game/data/kinds/Items.h"
#include "village/Forward.h"

#include <string>

/// Converts gold into silver. The client calls ConvertResource only after the host has allowed it.
class ResourceConverter : public base::Object {
public:
    void Init(::VillageController& villageController) { m_villageController = &villageController; }
    void DeInit() { m_villageController = nullptr; }

    /// True if the player can pay for this amount at the price of the balance.
    bool CanConvert(ResourceConversionPair conversionPair, int32_t targetResourceAmount) const;
    /// True if this is one of the fixed amounts for sale, and the player can pay for it.
    bool CanBuyOffer(ResourceConversionPair conversionPair, int32_t targetResourceAmount) const;
    /// Converts at the price of the balance, and returns that price.
    int32_t ConvertResource(ResourceConversionPair conversionPair, const std::string& sourceId,
                            int32_t targetResourceAmount);
    /// Converts at a price set by the host.
    void ConvertResource(ResourceConversionPair conversionPair, const std::string& sourceId,
                         int32_t targetResourceAmount, int32_t sourceResourceAmount);

private:
    base::Ptr<::VillageController> m_villageController;
};
