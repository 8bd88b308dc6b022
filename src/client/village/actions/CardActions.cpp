/*
 * Buys, applies and refreshes the player's cards and remembers which store cards were viewed.
 * Buying and applying mark the card as busy, send a command and block input until an answer
 * handler releases it. A bought card enters the local list only when the host has allowed the
 * purchase.
 */
#include "client/village/actions/CardActions.h"

#include "app/profile/Profile.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/Answers.h"
#include "protocol/metagame/CardCommands.h"
#include "ui/manager/UIManager.h"
#include "village/cards/CardsHelper.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;

void BuyCard(int32_t storeCardID, CardCostType costMode) {
    // Begin comes last, so a purchase that isn't possible leaves no mark. While the mark stands, a
    // second order for the same store card ends here.
    if (!PlayerCardList().CanBuyCard(storeCardID, costMode) || !PlayerCardList().InPurchase.Begin(storeCardID)) return;
    VillageSession().SendActionAndWait<CmdBuyCardDesc>(WaitMode::Default, [&](auto& message) {
        message.StoreCardID = storeCardID;
        message.CostMode = costMode;
    });
}
struct CmdBuyCardAnswerClient : CmdBuyCardAnswer {
    void Execute() override {
        ZR_Client::UI::UIManager::UnblockUI();
        // Ends the mark before the result is checked, so that a refused card can be tried again.
        PlayerCardList().InPurchase.End(Desc->StoreCardID);
        if (Desc->Answer != CardBoughtResultType::Allowed) return;
        PlayerCardList().BuyCard(Desc->StoreCardID, Desc->CardDesc, Desc->CostMode);
        CmdBuyCardAnswer::Execute();
    }
};

Task<> RefreshCards() {
    auto& cards = PlayerCardList();
    // If a refresh isn't possible, the caller gets an empty task and no reason.
    return cards.CanRefresh() == RefreshKnorrAssortmentError::NoError ? cards.Refresh(/*token*/ {}) : Task<>();
}
/// The current cards are identified by the time when the store will replace them.
void ViewNewCards() {
    Profile::Instance().MiscSettings.NewCardsViewedDay = PlayerCardList().NextUpdateCardsStoreTime();
    VillageSession().EventShowCardStore.SafeInvoke();
}
/// Compares minutes, because the profile saves the time with less precision.
bool HasViewedNewCards() {
    // The division drops the seconds: 12:34:56 and 12:34:00 count as the same minute.
    const auto toMinutes = [](base::DateTime time) { return time.Ticks() / base::TimeSpan::FromMinutes(1).Ticks(); };
    return toMinutes(Profile::Instance().MiscSettings.NewCardsViewedDay) ==
           toMinutes(PlayerCardList().NextUpdateCardsStoreTime());
}

void ApplyCard(const CardDesc& card, base::Ref<CardDataForApply> choice) {
    // The mark is set only after the card and the choice have passed the check, since only an
    // answer from the host would remove it.
    if (CardsHelper::GetApplyError(VillageSession(), card.Type(), choice.Get()) != ApplyCardError::NoError ||
        !PlayerCardList().InUse.Begin(card.Card->ID))
        return;
    VillageSession().SendActionAndWait<CmdApplyCardDesc>(WaitMode::Default, [&](auto& message) {
        message.CardID = card.Card->ID;
        message.SetCardType(card.Type());
        message.DataForApply = std::move(choice);
    });
}
struct CmdApplyCardAnswerClient : CmdApplyCardAnswer {
    void Execute() override {
        ZR_Client::UI::UIManager::UnblockUI();
        CmdApplyCardAnswer::Execute(); // notifies CardsControllerClient, which calls InUse.End
    }
};

// ---- Registration

void Answers::RegisterCards() {
    BX::Network::CmdHandlerContainer::RegisterHandlers<CmdBuyCardAnswerClient, CmdApplyCardAnswerClient>();
}

}
