/*
 * Sells premium time. The panel hands the offers from the balance to its buttons in order. A click
 * on a button asks for confirmation through Purchase, and Buy then makes the purchase, raises the
 * event on which the panel closes, and shows how much time the player has now.
 */
#include "screens/chests/PremiumStorePanel.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/BuildingActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/prices/Purchase.h"
#include "screens/shared/rewards/RewardLook.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/touch/Control.h"
#include "village/session/GameTime.h"

DESCRIBE(PremiumPurchaseButton, Base<UIBehaviourBase>, m_view, m_cost)
DESCRIBE(PremiumStorePanel, Base<VillagePanel>, m_purchaseButtons)

// ---- Offer

void PremiumPurchaseButton::OnInit() {
    m_subscriptions.Add(Control()->EventClick, Method<&PremiumPurchaseButton::OnClick>(this));
}

void PremiumPurchaseButton::SetDesc(const ZR_Core::PremiumAccountPurchaseDesc& desc) {
    m_desc = desc;
    RewardLook look = RewardLook::OfBlessing(desc.HoursCount);
    // std::exchange returns the old count, so the text moves to the name and the count is left
    // empty.
    look.Name = std::exchange(look.Count, ""); // the duration
    m_view->Show(look);
    m_cost->SetDesc(desc.Cost, ResourceType::Premium);
}

void PremiumPurchaseButton::OnClick() const {
    const Cost cost{ResourceType::Premium, m_desc.Cost};
    Purchase{.Board = UIMessageBoardType::ConfirmPurchasePremium,
             .Args = {cost.Type, cost.Count,
                      ZR_Client::Utils::StringUtils::Duration(base::TimeSpan::FromHours(m_desc.HoursCount))},
             .Cost = [cost] { return cost; },
             .SourceID = "Premium",
             .Buy =
                 [self = engine::Handle(*this)] {
                     // The answer may come after the button is gone, and then nothing is bought.
                     if (self) self->Buy();
                 }}
        .Confirm();
}

void PremiumPurchaseButton::Buy() const {
    PlayerActions::PurchasePremiumAccountTime(m_desc);
    // Raised before the message is shown, so the store is told to close first.
    EventPurchaseConfirmed.SafeInvoke();
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::VidezevudPremiumTimePurchased,
        {.Args = {ZR_Client::Utils::StringUtils::Duration(GetPremiumTimeAfterPurchase())}});
}

base::TimeSpan PremiumPurchaseButton::GetPremiumTimeAfterPurchase() {
    // This is the whole time left, not the length of the latest offer: an end 30 hours from now
    // gives 30 hours.
    return Village().PremiumAccountEndTime() - GameTime();
}

// ---- Store

void PremiumStorePanel::OnInit() {
    const auto& offers = Balance().GeneralSettings->PremiumAccountPurchases;
    auto offer = offers.begin();
    for (const auto& button : m_purchaseButtons) {
        const bool hasOffer = offer != offers.end();
        button->SetVisible(hasOffer);
        // With 3 offers and 5 buttons, the last 2 buttons stay hidden and get no subscription.
        // Offers beyond the number of buttons aren't shown.
        if (!hasOffer) continue;
        button->SetDesc((offer++)->Value);
        m_subscriptions.Add(button->EventPurchaseConfirmed, Method<&PremiumStorePanel::OnCloseButtonClick>(this));
    }
}

void PremiumStorePanel::OnCloseButtonClick() { SubpanelsContainer::Close(); }
