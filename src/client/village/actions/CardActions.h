#pragma once

#include "client/village/actions/PlayerAction.h"
#include "game/data/balance/CardBalance.h"

// The trader's cards and those of the player. BuyCard and ApplyCard block input until the host has answered.
namespace PlayerActions {

void BuyCard(int32_t storeCardID, CardCostType costMode);
/// Pays to replace the trader's cards immediately.
Task<> RefreshCards();
/// Called when the player looks at the cards for sale.
void ViewNewCards();
/// True if the player has looked at the cards that are for sale now.
bool HasViewedNewCards();
/// `choice` is what the player has chosen for the card, or null if the card needs no choice.
void ApplyCard(const CardDesc& card, base::Ref<CardDataForApply> choice);

}
