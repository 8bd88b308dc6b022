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

void PriceBehaviour::SetInfo(int32_t price, ResourceType resourceType, bool useEnoughResourceColor) {
    if (!_price) return;
    _price->SetText(Utils::StringUtils::FormatNumberByDigitNumber(price, 3));
    if (_resourceImage) SetSprite(_resourceImage, AssetPathProvider::MoneyIcon(resourceType));
    if (!useEnoughResourceColor) return;
    const auto& colors = UIManager::Instance().ColorSettings();
    const auto& village = ::Village();
    const bool canPay = village.HasEnoughtResourceOrEquivalentPremium(resourceType, price);
    _price->SetStyleColor(canPay ? colors.GetEnoughMoney() : colors.GetNoEnoughMoney());
}

void StoreDescCostBehaviour::OnInit() {
    if (!HasVillage()) return; // the board of an offer can be open without a village
    auto& village = ::Village();
    m_subscriptions.Add(village.EventGoldChanged, Method<&StoreDescCostBehaviour::OnMoneyChanged>(this));
    m_subscriptions.Add(village.EventSilverChanged, Method<&StoreDescCostBehaviour::OnMoneyChanged>(this));
    m_subscriptions.Add(village.PersonalOffersController->EventOfferDeregistered,
                        Method<&StoreDescCostBehaviour::OnOfferDeregistered>(this));
}

void StoreDescCostBehaviour::SetDesc(int32_t cost, ResourceType resourceType, ZR_Core::PersonalOfferType offer,
                                     Handler<> onWithdrawn) {
    m_cost = cost;
    m_resourceType = resourceType;
    m_offer = offer;
    m_onWithdrawn = std::move(onWithdrawn);
    RefreshState();
}

void StoreDescCostBehaviour::RefreshState() { SetInfo(m_cost, m_resourceType, /*useEnoughResourceColor*/ true); }

void StoreDescCostBehaviour::OnOfferDeregistered(ZR_Core::PersonalOfferProgressDesc* offer, bool) {
    if (offer && offer->OfferType == m_offer) std::exchange(m_onWithdrawn, nullptr).SafeInvoke();
}

}
