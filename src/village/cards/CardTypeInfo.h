#pragma once

#include "village/cards/CardsHelper.h"

/// Functions for the cards of one type. The table in the source file lists the types that the game has.
struct CardTypeInfo {
    CardType Type;
    /// Returns the values for the card's texts and picture.
    CardsHelper::Args (*GetArgs)(const ZR_Core::CardQualitySettings& settings);
    void (*GenerateBonus)(const ZR_Core::CardQualitySettings& settings, CardQuality quality,
                          ZR_Core::CardBonusData& bonus);
    /// Removes the card from the player and applies its effect. Before that, throws ArgumentException for a bonus or a
    /// choice of another card type, and KeyNotFoundException for a hero that the player doesn't have.
    void (*Apply)(CardsControllerBase& cards, const base::Ref<ZR_Core::InventoryCardBase>& card,
                  const ZR_Core::CardBonusData* bonus, const ZR_Core::CardDataForApply* choice);
};
/// Returns null for a type that the game doesn't have.
const CardTypeInfo* FindCardTypeInfo(CardType type);
