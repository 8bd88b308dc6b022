/*
 * Shows a price with its currency and keeps its colour in step with what the player can pay.
 * SetInfo stores the price for RefreshState, which runs again when gold or silver changes. The
 * variant for offers adds a callback that reports the end of the offer on display.
 */
#include "screens/shared/prices/Prices.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "ui/manager/UIManager.h"
#include "village/trade/PersonalOffersController.h"

namespace ZR_Client::UI::Village {

DESCRIBE(PriceBehaviour, Base<UIBehaviourBase>, _price, _resourceImage)
DESCRIBE(StoreDescCostBehaviour, Base<PriceBehaviour>)

void PriceBehaviour::OnInit() {
    // Without a village there is no money to watch, so the price doesn't follow any changes.
    if (!HasVillage()) return;
    auto& village = ::Village();
    m_subscriptions.Add(village.EventGoldChanged, Method<&PriceBehaviour::OnMoneyChanged>(this));
    m_subscriptions.Add(village.EventSilverChanged, Method<&PriceBehaviour::OnMoneyChanged>(this));
}

void PriceBehaviour::SetInfo(int32_t price, ResourceType resourceType, bool useEnoughResourceColor) {
    // Nothing is stored either: m_useEnoughResourceColor stays false, so a later money event
    // leaves RefreshState before it reaches the null label.
    if (!_price) return;
    m_cost = price;
    m_resourceType = resourceType;
    m_useEnoughResourceColor = useEnoughResourceColor;
    _price->SetText(Utils::StringUtils::FormatNumberByDigitNumber(price, 3));
    if (_resourceImage) SetSprite(_resourceImage, AssetPathProvider::MoneyIcon(resourceType));
    RefreshState();
}

void PriceBehaviour::RefreshState() {
    if (!m_useEnoughResourceColor) return;
    const auto& colors = UIManager::Instance().ColorSettings();
    const bool canPay = ::Village().HasEnoughtResourceOrEquivalentPremium(m_resourceType, m_cost);
    _price->SetStyleColor(canPay ? colors.GetEnoughMoney() : colors.GetNoEnoughMoney());
}

void StoreDescCostBehaviour::OnInit() {
    PriceBehaviour::OnInit();
    if (HasVillage())
        m_subscriptions.Add(::Village().PersonalOffersController->EventOfferDeregistered,
                            Method<&StoreDescCostBehaviour::OnOfferDeregistered>(this));
}

void StoreDescCostBehaviour::SetDesc(int32_t cost, ResourceType resourceType, ZR_Core::PersonalOfferType offer,
                                     Handler<> onWithdrawn) {
    SetInfo(cost, resourceType, /*useEnoughResourceColor*/ true);
    m_offer = offer;
    m_onWithdrawn = std::move(onWithdrawn);
}

void StoreDescCostBehaviour::OnOfferDeregistered(ZR_Core::PersonalOfferProgressDesc* offer, bool) {
    // The handler is taken out of the member before it runs, so a second event can't call it
    // again, and the handler may itself set a new offer.
    if (offer && offer->OfferType == m_offer) std::exchange(m_onWithdrawn, nullptr).SafeInvoke();
}

}
