#include "client/village/deeds/CardDeeds.h"

#include "app/profile/Profile.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/deeds/Answers.h"
#include "protocol/metagame/CardCommands.h"
#include "ui/manager/UIManager.h"
#include "village/cards/CardsHelper.h"

namespace Deeds {

using namespace ZR_MultiplayerCore;

void BuyCard(int32_t storeCardID, CardCostType costMode) {
    if (!PlayersCards().CanBuyCard(storeCardID, costMode) || !PlayersCards().InPurchase.Begin(storeCardID)) return;
    VillageSession().TellAndWait<CmdBuyCardDesc>(Waiting::Usual, [&](auto& message) {
        message.StoreCardID = storeCardID;
        message.CostMode = costMode;
    });
}
struct CmdBuyCardAnswerClient : CmdBuyCardAnswer {
    void Execute() override {
        ZR_Client::UI::UIManager::UnblockUI();
        PlayersCards().InPurchase.End(Desc->StoreCardID);
        if (Desc->Answer != CardBoughtResultType::Allowed) return;
        PlayersCards().BuyCard(Desc->StoreCardID, Desc->CardDesc, Desc->CostMode);
        CmdBuyCardAnswer::Execute();
    }
};

Task<> RefreshCards() {
    auto& cards = PlayersCards();
    return cards.CanRefresh() == RefreshKnorrAssortmentError::NoError ? cards.Refresh({}) : Task<>();
}
void ViewNewCards() {
    Profile::Instance().MiscSettings.NewCardsViewedDay = PlayersCards().NextUpdateCardsStoreTime();
    VillageSession().EventShowCardStore.SafeInvoke();
}

void ApplyCard(const CardDesc& card, base::Ref<CardDataForApply> choice) {
    if (CardsHelper::GetApplyError(VillageSession(), card.Type(), choice.Get()) != ApplyCardError::NoError ||
        !PlayersCards().InUse.Begin(card.Card->ID))
        return;
    VillageSession().TellAndWait<CmdApplyCardDesc>(Waiting::Usual, [&](auto& message) {
        message.CardID = card.Card->ID;
        message.SetCardType(card.Type());
        message.DataForApply = std::move(choice);
    });
}
struct CmdApplyCardAnswerClient : CmdApplyCardAnswer {
    void Execute() override {
        ZR_Client::UI::UIManager::UnblockUI();
        CmdApplyCardAnswer::Execute();
    }
};

// ---- Registration

void Answers::RegisterCards() {
    BX::Network::CmdHandlerContainer::RegisterHandlers<CmdBuyCardAnswerClient, CmdApplyCardAnswerClient>();
}

}
