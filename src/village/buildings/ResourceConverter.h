#pragma once

#include "game/data/kinds/Items.h"
#include "village/Forward.h"

#include <string>

/// Changes gold into silver, once the host has allowed it: nobody asks whether there is enough.
class ResourceConverter : public base::Object {
public:
    void Init(::VillageController& villageController) { m_villageController = &villageController; }
    void DeInit() { m_villageController = nullptr; }

    /// At the price of the balance, which it returns.
    int32_t ConvertResource(ResourceConversionPair conversionPair, const std::string& sourceId,
                            int32_t targetResourceAmount);
    /// At a price that the host has named.
    void ConvertResource(ResourceConversionPair conversionPair, const std::string& sourceId,
                         int32_t targetResourceAmount, int32_t sourceResourceAmount);

private:
    base::Ptr<::VillageController> m_villageController;
};
