#pragma once

#include "client/village/deeds/Deed.h"
#include "game/data/balance/CardBalance.h"

// The cards that the trader has, and those of the player. Input is blocked until the host has answered.
namespace Deeds {

void BuyCard(int32_t storeCardID, CardCostType costMode);
/// Other cards are for sale at once, for money.
Task<> RefreshCards();
/// The player looks at what is for sale.
void ViewNewCards();
/// Some cards need to know what he has chosen for them.
void ApplyCard(const CardDesc& card, base::Ref<CardDataForApply> choice);

}
