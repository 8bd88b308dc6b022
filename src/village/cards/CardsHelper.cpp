#include "village/cards/CardsHelper.h"

#include "base/Errors.h"

BXList<ZR_Core::AddingCardSettings> CardsHelper::GetRandomCards(const BXDictionary<CardQuality, int32_t>&, int32_t) {
    throw base::NotImplementedException();
}
