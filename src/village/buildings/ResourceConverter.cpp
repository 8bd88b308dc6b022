/*
 * Checks and carries out exchanges of one village resource for another. The balance supplies the
 * price, either calculated for an amount or fixed by an offer, and the VillageController holds the
 * resources. The two queries change nothing, and the ConvertResource overloads don't repeat their
 * checks, so callers have to ask first.
 */
#include "village/buildings/ResourceConverter.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"

using ZR_Core::Managers::BalanceManager;

bool ResourceConverter::CanConvert(ResourceConversionPair conversionPair, int32_t targetResourceAmount) const {
    if (targetResourceAmount <= 0) return false;
    const int32_t price =
        BalanceManager::Instance().GetConvertedSourceResourceCount(conversionPair, targetResourceAmount);
    // A price of zero or less counts as not convertible, so an amount can't be had for nothing.
    return price > 0 && m_villageController->HasResourceCount(GetSourceResourceType(conversionPair), price);
}
bool ResourceConverter::CanBuyOffer(ResourceConversionPair conversionPair, int32_t targetResourceAmount) const {
    const auto offer = BalanceManager::Instance().GetDiscreteConversionDesc(conversionPair, targetResourceAmount);
    // An amount without an offer gives false here, before the offer's price is read.
    return offer && targetResourceAmount > 0 &&
           m_villageController->HasResourceCount(GetSourceResourceType(conversionPair), offer->Source);
}

int32_t ResourceConverter::ConvertResource(ResourceConversionPair conversionPair, const std::string& sourceId,
                                           int32_t targetResourceAmount) {
    GetSourceResourceType(conversionPair); // throws for a pair that can't be converted
    const int32_t price =
        BalanceManager::Instance().GetConvertedSourceResourceCount(conversionPair, targetResourceAmount);
    ConvertResource(conversionPair, sourceId, targetResourceAmount, price);
    return price;
}

void ResourceConverter::ConvertResource(ResourceConversionPair conversionPair, const std::string& sourceId,
                                        int32_t targetResourceAmount, int32_t sourceResourceAmount) {
    const ResourceType source = GetSourceResourceType(conversionPair), target = GetTargetResourceType(conversionPair);
    // Source units paid per target unit: 10 for 200 gives 0.05. Without the casts, integer
    // division would give 0. Both changes below pass on this same rate.
    const std::string rate =
        base::ToText(static_cast<float>(sourceResourceAmount) / static_cast<float>(targetResourceAmount));
    m_villageController->ChangeResourceCount(source, -sourceResourceAmount, ResourceChangeReason::Converter, sourceId,
                                             rate);
    m_villageController->ChangeResourceCount(target, targetResourceAmount, ResourceChangeReason::Converter, sourceId,
                                             rate);
}
