/*
 * Confirms and carries out a purchase: Confirm shows the board, its first button calls Pay, and
 * Pay either buys or asks for the missing money, after which it can run again. The callbacks hold
 * copies of the Purchase, so a temporary one will do.
 */
#include "screens/shared/prices/Purchase.h"

#include "app/texts/Numbers.h"
#include "app/texts/TextProvider.h"
#include "client/village/MissingMoney.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "ui/boards/UIMessageBoard.h"

MessageBoardArgs Purchase::MakeArgs(const TaggedText& goods, const ::Cost& cost) {
    return {goods, TextProvider::GetRewardName(cost.Type), Numbers::FormatGrouped(cost.Count)};
}

void Purchase::Confirm() const {
    const auto yes = [purchase = *this] {
        UIMessageBoard::Instance().HidePanel();
        purchase.Pay();
    };
    UIMessageBoard::Instance().ShowMessage(Board, {.FirstButtonCallback = yes, .Args = Args});
}

void Purchase::Pay() const {
    const auto cost = Cost();
    if (!cost) return;
    // With a price of 120 and 50 in stock, 70 are missing. Zero or less means that the player can
    // pay.
    const int32_t missing = cost->Count - Village().GetResourceCount(cost->Type);
    if (missing <= 0) return Buy();
    Handler<> proceed;
    if (ResumesAfterExchange) proceed = [purchase = *this] { purchase.Pay(); };
    ShowNotEnoughResourceMessage(cost->Type, missing, SourceID, proceed);
}
