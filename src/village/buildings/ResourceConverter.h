#pragma once

#include "game/data/kinds/Items.h"
#include "village/Forward.h"

#include <string>

/// Converts gold into silver. The client calls ConvertResource only after the host has allowed it.
class ResourceConverter : public base::Object {
public:
    void Init(::VillageController& villageController) { m_villageController = &villageController; }
    void DeInit() { m_villageController = nullptr; }

    /// True if the player can pay the price that the balance sets for this amount.
    bool CanConvert(ResourceConversionPair conversionPair, int32_t targetResourceAmount) const;
    /// True if this is one of the fixed amounts for sale, and the player can pay for it.
    bool CanBuyOffer(ResourceConversionPair conversionPair, int32_t targetResourceAmount) const;
    /// Converts at the price that the balance sets, and returns that price. `sourceId` names the purpose.
    int32_t ConvertResource(ResourceConversionPair conversionPair, const std::string& sourceId,
                            int32_t targetResourceAmount);
    /// Converts at the price `sourceResourceAmount`, such as that of an offer.
    void ConvertResource(ResourceConversionPair conversionPair, const std::string& sourceId,
                         int32_t targetResourceAmount, int32_t sourceResourceAmount);

private:
    base::Ptr<::VillageController> m_villageController;
};
