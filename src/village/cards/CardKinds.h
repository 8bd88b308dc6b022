#pragma once

#include "village/cards/CardsHelper.h"

/// A type of cards. Where there is a row in CardKinds.cpp, the game has such cards.
struct CardKind {
    CardType Type;
    CardsHelper::Args (*GetArgs)(const ZR_Core::CardQualitySettings& settings);
    void (*GenerateBonus)(const ZR_Core::CardQualitySettings& settings, CardQuality quality,
                          ZR_Core::CardBonusData& bonus);
    /// Takes the card from the player, and does what it does. Before that it throws ArgumentException for a bonus or a
    /// choice of another type of cards, and KeyNotFoundException for a hero that the player hasn't.
    void (*Apply)(CardsControllerBase& cards, const base::Ref<ZR_Core::InventoryCardBase>& card,
                  const ZR_Core::CardBonusData* bonus, const ZR_Core::CardDataForApply* choice);
};
/// Null for a type that has no row.
const CardKind* FindCardKind(CardType type);
